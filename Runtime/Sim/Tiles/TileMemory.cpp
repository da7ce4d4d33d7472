// What the kaiju did to a tile is still there when it comes back.
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Sim/Props/Prop.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Tiles/TileWork.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

// The places at which `test` holds.
template <class List, class Test>
static std::vector<int> Places(const List& list, Test&& test) {
    std::vector<int> places;
    for (std::size_t i = 0; i < list.size(); i++)
        if (test(list[i])) places.push_back(static_cast<int>(i));
    return places;
}

template <class List, class Do>
static void At(List& list, const std::vector<int>& places, Do&& act) {
    for (int i : places)
        if (i < static_cast<int>(list.size())) act(list[i]);
}

TileMemory Remember(const CityTile& t) {
    TileMemory m;
    m.goneChunks = Places(t.chunks, Wreck::Gone);
    for (int i : Places(t.chunks, [](const Chunk* c) { return !Wreck::Gone(c) && !Wreck::InPlace(c); }))
        m.rubble[i] = {t.chunks[i]->pos, t.chunks[i]->quat};
    m.leveled = Places(t.buildings, [](const Building* b) { return b->leveled; });
    m.collapsed = Places(t.buildings, [](const Building* b) { return b->collapsed; });
    m.goneProps = Places(t.props, [](const std::shared_ptr<Prop>& p) { return p->st != PSt::ok; });
    m.downTrees = Places(t.trees, [](const Tree& tree) { return tree.down; });
    return m;
}

// What was paid for once isn't paid for again, and what sat on the missing chunks is missing, too.
void Recall(Sim& sim, CityTile& t, const TileMemory& m) {
    At(t.chunks, m.goneChunks, [&](Chunk* c) {
        for (DecoRec* d : c->decos) d->strict = true;
        sim.wreck.HashRemove(c);
        c->state = CState::Gone;
        c->counted = true;
        sim.wreck.WriteChunk(c);
    });
    for (const auto& [i, pose] : m.rubble) {
        if (i >= static_cast<int>(t.chunks.size())) continue;
        Chunk* c = t.chunks[i];
        sim.wreck.HashRemove(c);
        c->counted = true;
        c->pos = pose.first;
        c->quat = pose.second;
        sim.wreck.WriteChunk(c);
        sim.wreck.HashAdd(c);
    }
    At(t.buildings, m.leveled, [&](Building* b) {
        b->leveled = true;
        sim.wreck.AddRuin(b, true);
    });
    At(t.buildings, m.collapsed, [](Building* b) { b->collapsed = true; });
    At(t.props, m.goneProps, [&](const std::shared_ptr<Prop>& p) {
        p->drive.reset();
        p->st = PSt::gone;
        sim.props.PHashRemove(p.get());
        std::erase(sim.props.drivers, p.get());
        std::erase(sim.props.roofProps, p.get());
        p->s = Vec3(0);
        sim.props.WriteProp(p.get());
    });
    At(t.trees, m.downTrees, [](Tree& tree) { tree.down = true; });
    if (!m.downTrees.empty()) sim.render.RewriteTileTrees(t);
}

}  // namespace vantorel
