// Street props: their records, and where to find them.
#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Props/PropView.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

// --- Colours --------------------------------------------------------------------------------------------------------

std::string_view PickPaint(const Sim& sim, PKind k) {
    static constexpr std::array<std::string_view, 10> CARS = {"#b8352d", "#2d4f8a", "#e8e4da", "#1e1f22", "#8a8f94",
                                                              "#c9a227", "#3f6b4a", "#6b2f45", "#d9d6cf", "#4c6e8c"};
    static constexpr std::array<std::string_view, 6> BOATS = {"#f2eee6", "#8a5a34", "#2f5f8a",
                                                              "#b8352d", "#e9e2cf", "#6b4a2a"};
    static constexpr std::array<std::string_view, 5> SAILS = {"#d9912f", "#c24a2c", "#e3b53c", "#b8352d", "#d97a2a"};
    static constexpr std::array<std::string_view, 3> BUSES = {"#d9a31c", "#c8452f", "#2f6fa8"};
    const auto& theme = sim.city.def.theme;
    switch (k) {
        case PKind::bus:
            if (theme && !theme->busPaint.empty()) return R::Pick(theme->busPaint);
            return R::Pick(BUSES);
        case PKind::boat:
            return R::Pick(BOATS);
        case PKind::fishing:
            return R::Pick(SAILS);
        default:
            return R::Pick(CARS);
    }
}

// How bright an extra with lamps is. Parked cars are dark, and of a train only the first car has any.
float LampLevel(const Prop& p) {
    if (p.rail) return p.k != PKind::train || p.rail->lead ? 1.0f : 0.0f;
    return p.drive ? 1.0f : 0.0f;
}

void ColourExtra(const PropState::Extra& extra, const Prop& p) {
    static const Color STOP = Col::Hex("#ff3a2a");
    InstData& record = extra.b->data[p.i];
    const float level = extra.lamp ? LampLevel(p) : 1;
    record.SetColor(extra.sig ? STOP : Color(level, level, level), 1);
    if (extra.atlas) record.extra = {0, p.i % 4, 0, 0};
}

// --- Places in the batches ------------------------------------------------------------------------------------------

PropState::PropWork::Shape ShapeOf(const Mesh& mesh) {
    PropState::PropWork::Shape shape;
    const std::span<const Vec3> points = mesh.Positions();
    if (points.empty()) return shape;
    for (int x = -1; x <= 1; x++)
        for (int y = -1; y <= 1; y++)
            for (int z = -1; z <= 1; z++) {
                const Vec3 way(x, y, z);
                const Vec3 corner =
                    *std::ranges::max_element(points, {}, [&](const Vec3& point) { return glm::dot(point, way); });
                if (std::ranges::find(shape.corners, corner) == shape.corners.end()) shape.corners.push_back(corner);
            }
    shape.size = Bounds::Around(points).size;
    return shape;
}

// A prop that has its place: how it looks, and how every run begins for it.
void SetupProp(Sim& sim, Prop& p) {
    const int k = static_cast<int>(p.k);
    p.homePos = p.pos;
    p.homeYaw = p.yaw;
    if (p.drive) p.homeDrive = std::make_unique<CarDrive>(*p.drive);
    if (p.rail) p.homeRail = std::make_unique<Rail>(*p.rail);
    // Drawn for every prop, even a bench that isn't painted: one draw less would change all cities.
    p.paint = Col::Hex(PickPaint(sim, p.k));
    sim.props.propBatch[k]->data[p.i].SetColor(Painted(p.k) ? p.paint : Color(1, 1, 1), 1);
    for (const PropState::Extra& extra : sim.props.extras[k]) ColourExtra(extra, p);
    PropState::PropWork::Shape& shape = sim.props.work->shapes[k];
    if (shape.corners.empty()) shape = ShapeOf(*sim.props.work->pictures[k]->Mesh());
}

// The kind's batches hold and draw that many.
void MakeRoom(Sim& sim, int k, int count) {
    const auto widen = [&](InstanceBatch<InstData>& batch) {
        batch.Grow(count);
        batch.count = std::max(batch.count, count);
    };
    widen(*sim.props.propBatch[k]);
    for (const PropState::Extra& extra : sim.props.extras[k]) widen(*extra.b);
}

int TakePlace(PropState::PropWork& work, int k, Prop* p) {
    std::vector<Prop*>& places = work.byKind[k];
    std::vector<int>& free = work.freePlaces[k];
    if (free.empty()) {
        places.push_back(p);
        return static_cast<int>(places.size()) - 1;
    }
    const int i = free.back();
    free.pop_back();
    places[i] = p;
    return i;
}

}  // namespace

const PDef& Props::PK(const Prop* p) {
    // clang-format off
    static constexpr PDef TABLE[] = {
        //kind                   value reach  high  bend   crush  shadow label
        {PKind::light,            8000,    1, 4.5f, true,  false, true},
        {PKind::signal,         15'000,    1, 3.6f, true,  false, true},
        {PKind::car,            35'000, 2.1f, 0.8f, false, true,  true},
        {PKind::bus,           450'000, 4.4f, 1.8f, false, true,  true,  L::N("Bus")},
        {PKind::tower,         250'000, 2.6f,    3, false, false, true,  L::N("Water tower")},
        {PKind::ac,             60'000, 1.5f, 0.6f, false, false, false},
        {PKind::board,         400'000,    4,    4, false, false, true,  L::N("Billboard")},
        {PKind::spire,       2'000'000, 1.4f,    6, false, false, true,  L::N("Antenna")},
        {PKind::bench,            3000, 1.3f, 0.6f, false, true,  false},
        {PKind::planter,          6000, 1.7f, 0.8f, false, true,  true},
        {PKind::fountain,    1'500'000,    5,    1, false, true,  true,  L::N("Fountain")},
        {PKind::statue,      3'000'000, 1.6f, 2.5f, false, false, true,  L::N("Statue")},
        {PKind::searchlight, 1'200'000, 2.4f, 1.4f, false, false, true,  L::N("Searchlight")},
        {PKind::train,       4'000'000, 5.5f, 1.9f, false, false, true,  L::N("Train car")},
        {PKind::bridge,        600'000, 5.5f, 1.6f, false, true,  true,  L::N("Bridge")},
        {PKind::pole,             2000, 0.6f,    3, true,  false, true},
        {PKind::gondola,       120'000, 5.5f, 0.6f, false, true,  true,  L::N("Gondola")},
        {PKind::boat,           60'000, 3.4f, 0.8f, false, true,  true},
        {PKind::vaporetto,   1'500'000,   10, 2.2f, false, true,  true,  L::N("Water bus")},
        {PKind::stop,          200'000,    6,    2, false, true,  true,  L::N("Water-bus stop")},
        {PKind::well,          400'000, 1.5f,    1, false, true,  true,  L::N("Wellhead")},
        {PKind::fishing,       250'000, 4.6f, 1.2f, false, true,  true,  L::N("Fishing boat")},
    };
    // clang-format on
    static_assert(std::size(TABLE) == PROP_KINDS, "a row for each PKind");
    static_assert(std::ranges::adjacent_find(TABLE, std::ranges::greater_equal(), &PDef::kind) == std::end(TABLE),
                  "the rows in the order of PKind");
    return TABLE[static_cast<int>(p->k)];
}

// --- Those in motion ------------------------------------------------------------------------------------------------

void FlyingProps::Add(Prop* p) {
    if (left.empty()) {
        places.push_back(p);
    } else {
        places[left.back()] = p;
        left.pop_back();
    }
}

void FlyingProps::Remove(Prop* p) {
    const auto found = std::ranges::find(places, p);
    if (found == places.end()) return;
    *found = nullptr;
    left.push_back(static_cast<int>(found - places.begin()));
    if (left.size() == places.size()) Clear();
}

void FlyingProps::Clear() {
    places.clear();
    left.clear();
}

const std::vector<Prop*>& FlyingProps::Copy() {
    copy.clear();
    std::ranges::copy_if(places, std::back_inserter(copy), [](const Prop* p) { return p; });
    return copy;
}

// --- The spatial hash -----------------------------------------------------------------------------------------------

static int Cell(float v) { return static_cast<int>(std::floor(v / PropState::PropWork::CELL)); }
static std::int64_t CellKey(int x, int z) {
    constexpr int HALF = 1 << 20;
    return static_cast<std::int64_t>(x + HALF) << 21 | (z + HALF);
}

std::int64_t PropState::PropWork::Key(float x, float z) { return CellKey(Cell(x), Cell(z)); }

void PropState::PropWork::Enter(Prop* p) {
    p->hk = Key(p->pos.x, p->pos.z);
    Near(p->hk).push_back(p);
}

void PropState::PropWork::Leave(Prop* p) {
    if (p->hk == Prop::UNHASHED) return;
    std::vector<Prop*>& cell = Near(p->hk);
    if (const auto found = std::ranges::find(cell, p); found != cell.end()) cell.erase(found);
    p->hk = Prop::UNHASHED;
}

void PropState::PropWork::Moved(Prop* p) {
    if (p->hk == Key(p->pos.x, p->pos.z)) return;
    Leave(p);
    Enter(p);
}

void Props::PHashRemove(Prop* p) { work->Leave(p); }

void Props::PropsNear(const Vec3& c, float r, const std::function<void(Prop*)>& fn) {
    constexpr float REACH = 10;  // of the largest kind
    PropWork& work = *this->work;
    SpareLists<Prop*>::Lent near(work.lists);
    const int x1 = Cell(c.x + r + REACH), z1 = Cell(c.z + r + REACH);
    for (int x = Cell(c.x - r - REACH); x <= x1; x++)
        for (int z = Cell(c.z - r - REACH); z <= z1; z++) {
            const std::int64_t key = CellKey(x, z);
            for (Prop* p : work.Near(key)) {
                if (p->hk != key) continue;
                const PDef& def = PK(p);
                const Vec3 off = p->pos + Vec3(0, def.h * p->s.y, 0) - c;
                if (glm::dot(off, off) < (def.r + r) * (def.r + r)) near.push_back(p);
            }
        }
    for (Prop* p : near) fn(p);
}

// --- Coming and going -----------------------------------------------------------------------------------------------

void Props::InitProps() {
    work = std::make_shared<PropWork>();
    for (std::vector<Prop*>& cell : work->cells) cell.reserve(8);
    MakePropMats(sim);
    PlaceProps(sim);
    for (const std::shared_ptr<Prop>& p : props) p->i = TakePlace(*work, static_cast<int>(p->k), p.get());
    for (int k = 0; k < PROP_KINDS; k++) {
        const std::vector<Prop*>& all = work->byKind[k];
        if (all.empty()) continue;
        MakePropKind(k, static_cast<int>(all.size()));
        MakeRoom(sim, k, static_cast<int>(all.size()));
        for (Prop* p : all) SetupProp(sim, *p);
    }
    InitSearchlights(sim);
    ResetProps();
}

void Props::AppendProps(std::span<const std::shared_ptr<Prop>> ps) {
    for (const std::shared_ptr<Prop>& p : ps) {
        const int k = static_cast<int>(p->k);
        if (!propBatch[k]) MakePropKind(k, 64);
        p->i = TakePlace(*work, k, p.get());
        MakeRoom(sim, k, p->i + 1);
        SetupProp(sim, *p);
        ResetProp(sim, *p);
    }
}

void Props::RemoveProps(std::span<const std::shared_ptr<Prop>> ps) {
    constexpr int NOWHERE = -1;
    for (const std::shared_ptr<Prop>& p : ps) {
        const int k = static_cast<int>(p->k);
        work->Leave(p.get());
        work->flying.Remove(p.get());
        propBatch[k]->data[p->i].Hide();
        for (const Extra& extra : extras[k]) extra.b->data[p->i].Hide();
        work->byKind[k][p->i] = nullptr;
        work->freePlaces[k].push_back(p->i);
        if (p->k == PKind::light) work->lampsChanged = true;
        p->i = NOWHERE;
    }
    const auto gone = [](const auto& p) { return p->i == NOWHERE; };
    std::erase_if(props, gone);
    for (std::vector<Prop*>* list : {&drivers, &roofProps, &work->movers, &work->fountains}) std::erase_if(*list, gone);
}

}  // namespace vantorel
