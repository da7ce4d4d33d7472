// An endless city is made of tiles: those around the kaiju live, a new one loads a little every frame, and what lies
// behind it goes and is remembered.
#include <algorithm>
#include <cmath>
#include <optional>
#include <unordered_set>

#include "Engine/Clock.h"
#include "Engine/Memory.h"
#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Tiles/TileWork.h"
#include "Runtime/Sim/Tiles/Tiles.h"
#include "Runtime/Sim/Wreck/Vox.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr int LOAD_R = 1;                        // tiles around the kaiju's own
constexpr float OUT_GRACE = 5;                   // seconds before a tile that is left behind may go
constexpr double LOAD_BUDGET = 0.003;            // seconds of a frame
constexpr std::size_t TILES_AHEAD = 64'000'000;  // bytes of those that will stand beside the first

}  // namespace

// Everything draws from a sequence of the tile's own: the same tile comes out whenever it is loaded, and the game's
// sequence goes on as if nothing had happened.
class TileLoad {
public:
    TileLoad(Sim& sim, int tx, int tz) : sim_(sim), tx_(tx), tz_(tz) {}

    bool Step() {  // false: that was the last one
        if (!tile_) {
            Generate();
            return true;
        }
        const R::Words before = R::State();
        R::State(sequence_);
        const bool more = Work();
        sequence_ = R::State();
        R::State(before);
        return more;
    }

private:
    enum class Phase { Decos, Split, Theme, World, Hash, Seat, Pose };

    void Generate() {
        tile_ = sim_.city.MakeTile(tx_, tz_);
        const R::Words before = R::State();
        R::Seed(static_cast<int>(static_cast<unsigned>(tx_) * 92821u ^ static_cast<unsigned>(tz_) * 68917u ^ 0x5EEDu ^
                                 static_cast<unsigned>(sim_.city.def.seed) * 131u));
        sequence_ = R::State();
        R::State(before);
        for (const RoofPlan& plan : tile_->roofPlan)
            if (plan.kind != RoofPlan::ac) busy_.insert(plan.chunk);
    }

    // The next building, chunk or kind, so many at a time; false when the phase is over.
    bool Next(std::size_t size, std::size_t many = 1) {
        if (at_ >= size) return false;
        from_ = at_;
        at_ = std::min(size, at_ + many);
        return true;
    }
    std::span<Building* const> One() const { return std::span(tile_->buildings).subspan(from_, 1); }

    void Go(Phase phase) {
        phase_ = phase;
        at_ = 0;
    }

    bool Work() {
        CityTile& t = *tile_;
        switch (phase_) {
            case Phase::Decos:
                if (Next(t.buildings.size())) return sim_.decos.DecosFor(One(), decos_, &busy_), true;
                Go(Phase::Split);
                [[fallthrough]];
            case Phase::Split:
                if (Next(t.buildings.size()))
                    return City::SplitBuildings(One(), City::SplitCap, columns_, chunks_), true;
                t.chunks = std::move(chunks_);
                Go(Phase::Theme);
                if (!columns_.empty()) return Move(), true;
                [[fallthrough]];
            case Phase::Theme:
                if (at_ == 0) sim_.decos.ThemeDecosFor({}, t.dress, decos_);
                if (Next(t.buildings.size())) return sim_.decos.ThemeDecosFor(One(), {}, decos_), true;
                Go(Phase::World);
                [[fallthrough]];
            case Phase::World:
                sim_.city.AddTile(tile_);
                sim_.wreck.restsOn.reset();
                sim_.render.AddTile(t);
                Go(Phase::Hash);
                return true;
            case Phase::Hash:
                if (Next(t.chunks.size(), 800)) {
                    for (std::size_t i = from_; i < at_; i++) sim_.wreck.HashAdd(t.chunks[i]);
                    return true;
                }
                Grid();
                Go(Phase::Seat);
                return true;
            case Phase::Seat:
                if (Next(decos_.size())) return Seat(static_cast<int>(from_)), true;
                Go(Phase::Pose);
                [[fallthrough]];
            case Phase::Pose:
                if (Next(t.chunks.size(), 400)) {
                    for (std::size_t i = from_; i < at_; i++)
                        sim_.decos.WriteDecos(t.chunks[i], t.chunks[i]->pos, t.chunks[i]->quat);
                    return true;
                }
                [[fallthrough]];
            default:
                return Finish(), false;
        }
    }

    // Decorations and roof props go onto the columns that their chunks were cut into.
    void Move() {
        sim_.decos.MoveDecos(columns_, decos_);
        for (RoofPlan& plan : tile_->roofPlan) {
            const auto cut = columns_.find(plan.chunk);
            if (cut == columns_.end()) continue;
            Chunk* column = City::ColumnAt(*plan.chunk, cut->second, plan.rel.x, plan.rel.z);
            plan.rel += plan.chunk->home - column->home;
            plan.chunk = column;
        }
    }

    // Which building stands on each square of 2 m.
    void Grid() {
        CityTile& t = *tile_;
        constexpr float CELL = 2, half = City::TILE / 2;
        t.bgNx = 138;
        t.bgNz = t.tz == 0 ? 149 : 138;
        t.bgrid.assign(static_cast<std::size_t>(t.bgNx) * t.bgNz, nullptr);
        const auto cell = [](float at, int most) {
            return std::clamp(static_cast<int>(std::floor(at / CELL)), 0, most - 1);
        };
        const float x0 = t.origin.x - half, z0 = t.origin.z - half;
        for (Building* b : t.buildings) {
            if (b->via || b->landmark) continue;
            const int ix1 = cell(b->x + b->w / 2 - x0, t.bgNx), iz1 = cell(b->z + b->d / 2 - z0, t.bgNz);
            for (int iz = cell(b->z - b->d / 2 - z0, t.bgNz); iz <= iz1; iz++)
                for (int ix = cell(b->x - b->w / 2 - x0, t.bgNx); ix <= ix1; ix++) t.bgrid[iz * t.bgNx + ix] = b;
        }
    }

    void Seat(int kind) {
        const auto& batch = sim_.decos.decoBatch[kind];
        std::vector<int>& free = sim_.tiles.work->decoFree[kind];
        for (const std::shared_ptr<DecoRec>& d : decos_[kind]) {
            if (batch) {
                d->i = batch->count;
                if (!free.empty()) {
                    d->i = free.back();
                    free.pop_back();
                }
                batch->Grow(d->i + 1);
                batch->count = std::max(batch->count, d->i + 1);
            }
            sim_.decos.SeatDeco(d.get());
            tile_->decos.push_back(d);
        }
    }

    void Finish() {
        const std::size_t before = sim_.props.props.size();
        sim_.props.TileProps(*tile_);
        tile_->props.assign(sim_.props.props.begin() + static_cast<std::ptrdiff_t>(before), sim_.props.props.end());
        sim_.props.AppendProps(tile_->props);
        const std::int64_t key = Tiles::TK(tx_, tz_);
        sim_.tiles.liveTiles[key] = tile_;
        TileWork& stage = *sim_.tiles.work;
        if (const auto memory = stage.memory.find(key); memory != stage.memory.end())
            Recall(sim_, *tile_, memory->second);
        stage.farDirty = true;
    }

    Sim& sim_;
    const int tx_, tz_;
    std::shared_ptr<CityTile> tile_;
    R::Words sequence_;
    Phase phase_ = Phase::Decos;
    std::size_t from_ = 0, at_ = 0;
    DecoState::DecoLists decos_;
    std::unordered_set<Chunk*> busy_;
    City::ColumnMap columns_;
    std::vector<Chunk*> chunks_;
};

int Tiles::TileX(float x) { return static_cast<int>(std::floor((x + City::TILE / 2) / City::TILE)); }
int Tiles::TileZ(float z) { return std::min(0, TileX(z)); }  // in front of row 0 lies the sea

Building* Tiles::TileBuildingAt(float x, float z) const {
    const auto found = liveTiles.find(TK(TileX(x), TileZ(z)));
    if (found == liveTiles.end()) return nullptr;
    const CityTile& t = *found->second;
    const int ix = static_cast<int>(std::floor((x - t.origin.x + City::TILE / 2) / 2));
    const int iz = static_cast<int>(std::floor((z - t.origin.z + City::TILE / 2) / 2));
    return ix >= 0 && iz >= 0 && ix < t.bgNx && iz < t.bgNz ? t.bgrid[iz * t.bgNx + ix] : nullptr;
}

// --- At once --------------------------------------------------------------------------------------------------------

static void FinishLoading(Sim& sim) {
    if (const std::shared_ptr<TileLoad> load = std::exchange(sim.tiles.work->loading, nullptr))
        while (load->Step()) {
        }
}

static void LoadNow(Sim& sim, int tx, int tz) {
    if (sim.tiles.liveTiles.contains(Tiles::TK(tx, tz))) return;
    TileLoad load(sim, tx, tz);
    while (load.Step()) {
    }
}

// Makes room in the batches of decorations and props, so that they needn't grow in play.
template <class Room>
static void MakeRoom(Sim& sim, Room&& room) {
    for (const auto& batch : sim.decos.decoBatch)
        if (batch) batch->Grow(room(batch->count));
    for (int k = 0; k < PropState::PROP_KINDS; k++) {
        if (!sim.props.propBatch[k]) sim.props.MakePropKind(k, 64);
        if (!sim.props.propBatch[k]) continue;
        const int size = room(sim.props.propBatch[k]->count);
        sim.props.propBatch[k]->Grow(size);
        for (const PropState::Extra& extra : sim.props.extras[k]) extra.b->Grow(size);
    }
}

static void PlaceFar(Sim& sim, int kx, int kz) {
    TileWork& stage = *sim.tiles.work;
    stage.farX = kx;
    stage.farZ = kz;
    stage.farDirty = false;
    sim.render.UpdateFar(kx, kz, [&](int tx, int tz) { return sim.tiles.liveTiles.contains(Tiles::TK(tx, tz)); });
}

void Tiles::LoadAround(const Vec3& p) {
    FinishLoading(sim);
    const int kx = TileX(p.x), kz = TileZ(p.z);
    for (int tz = kz - LOAD_R; tz <= std::min(0, kz + LOAD_R); tz++)
        for (int tx = kx - LOAD_R; tx <= kx + LOAD_R; tx++) LoadNow(sim, tx, tz);
    MakeRoom(sim, [](int count) { return std::max(3 * count, 64); });
    sim.wreck.hash.cells.reserve(3 * sim.wreck.hash.cells.size());
    KeepMemoryReady(TILES_AHEAD);
}

void Tiles::LoadArena() {
    FinishLoading(sim);
    arenaTiles.clear();
    for (int i = 0; i < sim.city.def.arena; i++) {
        const int tx = sim.city.ArenaTx0() + i;
        LoadNow(sim, tx, 0);
        arenaTiles.push_back(liveTiles.at(TK(tx, 0)));
    }
    MakeRoom(sim, [](int count) { return count + 64; });
    PlaceFar(sim, M3::RoundEven(sim.city.ArenaMidX() / City::TILE), 0);
}

// --- In play --------------------------------------------------------------------------------------------------------

// The cells that it leaves empty go, too: where the kaiju never comes again, they would pile up.
static void LeaveHash(Sim& sim, Chunk* c) {
    const auto cell = sim.wreck.hash.cells.find(c->hk);
    if (cell == sim.wreck.hash.cells.end()) return;
    std::erase(cell->second, c);
    if (cell->second.empty()) sim.wreck.hash.cells.erase(cell);
    c->hk = ChunkHash::NONE;
}

// `remember`: it comes back as it was left.
static void UnloadTile(Sim& sim, const std::shared_ptr<CityTile>& tile, bool remember) {
    CityTile& t = *tile;
    const std::int64_t key = Tiles::TK(t.tx, t.tz);
    for (Chunk* c : t.chunks) {
        if (!c->body) continue;
        if (c->vox && c->vox->solid <= 0.3f) {
            sim.wreck.KillChunk(c);
        } else if (Wreck::InPlace(c)) {
            sim.wreck.Freeze(c);
        } else {
            sim.wreck.Settle(c);
        }
    }
    if (remember) sim.tiles.work->memory[key] = Remember(t);

    const std::unordered_set<const Building*> buildings(t.buildings.begin(), t.buildings.end());
    const auto ours = [&](const Chunk* c) { return c && buildings.contains(c->bld); };
    for (Chunk* c : t.chunks) {
        LeaveHash(sim, c);
        if (c->vox) sim.wreck.FreeParts(c);
        c->vox.reset();
    }
    std::erase_if(sim.wreck.voxDirty, ours);
    std::erase_if(sim.wreck.affected, [&](const Building* b) { return buildings.contains(b); });
    std::erase_if(sim.wreck.doomed, [&](const Building* b) { return buildings.contains(b); });
    for (Building* b : t.buildings) sim.wreck.RemoveRuin(b);
    std::erase_if(sim.decos.looseDecos, [&](const DecoState::LooseDeco& loose) { return ours(loose.d->c); });
    for (const std::shared_ptr<DecoRec>& d : t.decos) {
        const int kind = static_cast<int>(d->kind);
        const auto& batch = sim.decos.decoBatch[kind];
        if (!batch) continue;
        batch->data[d->i].Hide();
        batch->Mark(d->i);
        sim.tiles.work->decoFree[kind].push_back(d->i);
    }
    sim.props.RemoveProps(t.props);
    std::erase_if(sim.powers.sources, [&](const std::shared_ptr<PowerState::PowerSource>& s) {
        if (!ours(s->host)) return false;
        if (s->root) s->root->Destroy();
        return true;
    });
    std::erase_if(sim.decos.chimneys, [&](const auto& chimney) { return ours(chimney.second); });

    sim.render.RemoveTile(t);
    sim.city.RemoveTile(tile);
    sim.wreck.restsOn.reset();
    sim.tiles.liveTiles.erase(key);
    sim.tiles.work->farDirty = true;
}

// One tile that was left behind long enough and has come to rest: the farthest.
static void UnloadFarthest(Sim& sim, int kx, int kz) {
    const auto now = static_cast<float>(Clock::Real());
    std::shared_ptr<CityTile> farthest;
    int most = 0;
    for (const auto& [key, t] : sim.tiles.liveTiles) {
        const int distance = std::max(std::abs(t->tx - kx), std::abs(t->tz - kz));
        if (distance <= LOAD_R) {
            t->outSince = -1;
            continue;
        }
        if (t->outSince < 0) t->outSince = now;
        const bool quiet =
            std::none_of(t->buildings.begin(), t->buildings.end(), [](Building* b) { return !!b->doom; });
        if (now - t->outSince < OUT_GRACE || !quiet || distance < most) continue;
        most = distance;
        farthest = t;
    }
    if (farthest) UnloadTile(sim, farthest, true);
}

void Tiles::UpdateStreaming() {
    if (!sim.city.def.endless || sim.city.def.arena > 0) return;
    TileWork& stage = *work;
    if (stage.loading) {
        const double begin = Clock::Real();
        do {
            if (!stage.loading->Step()) return stage.loading.reset();
        } while (Clock::Real() - begin < LOAD_BUDGET);
        return;
    }
    const Vec3 at = sim.M.alive ? sim.M.pos : sim.cam.target;
    const int kx = TileX(at.x), kz = TileZ(at.z);
    if (kx != stage.farX || kz != stage.farZ || stage.farDirty) PlaceFar(sim, kx, kz);

    std::optional<std::pair<int, int>> next;
    float least = 0;
    for (int tz = kz - LOAD_R; tz <= std::min(0, kz + LOAD_R); tz++) {
        for (int tx = kx - LOAD_R; tx <= kx + LOAD_R; tx++) {
            const float away =
                M3::Hypot(static_cast<float>(tx) * City::TILE - at.x, static_cast<float>(tz) * City::TILE - at.z);
            if (liveTiles.contains(TK(tx, tz)) || (next && away >= least)) continue;
            next = {tx, tz};
            least = away;
        }
    }
    if (next) {
        stage.loading = std::make_shared<TileLoad>(sim, next->first, next->second);
    } else {
        UnloadFarthest(sim, kx, kz);
    }
}

void Tiles::ResetEndless() {
    FinishLoading(sim);
    while (!liveTiles.empty()) UnloadTile(sim, std::shared_ptr(liveTiles.begin()->second), false);
    work->memory.clear();
}

}  // namespace vantorel
