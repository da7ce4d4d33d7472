// Where the isles, towns, gates and roads lie.
#include <limits>

#include "Runtime/City/City.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

constexpr float SLOT_GAP = 4, ISL_GAP = 70, STAGGER = 9;

// Three capitals show the land around them with its landmarks.
Vec4 Crop(std::string_view key) {
    if (key == "bay") return {-205, 150, -160, 168};
    if (key == "desert") return {-372, 150, -378, 168};
    if (key == "alpine") return {-150, 272, -310, 168};
    return {-150, 150, -160, 168};
}

MapIsle LayIsle(int region, float u0) {
    MapIsle isle{.r = region, .u0 = u0};
    isle.north = std::numeric_limits<float>::max();
    isle.south = std::numeric_limits<float>::lowest();
    float u = u0;
    for (int k = 0; k < City::PER_REGION; k++) {
        MapSlot& slot = isle.slots[k];
        slot.pick = City::Regions()[region].first + k;
        slot.k = k;
        slot.def = &City::Cities()[slot.pick];
        slot.crop = Crop(slot.def->key);
        slot.a = u;
        slot.b = u + (slot.crop.y - slot.crop.x) * MapSlot::S;
        slot.dz = static_cast<float>(k - 2) * STAGGER;
        u = slot.b + SLOT_GAP;

        const float quay = slot.Quay();
        slot.ox = -slot.b - slot.crop.x * MapSlot::S;
        slot.oz = quay - 160 * MapSlot::S;  // the waterline of the city lies on the quay
        const float back = slot.oz + slot.crop.z * MapSlot::S, inland = back - 11;
        const float x = MapIsle::X((slot.a + slot.b) / 2), half = (slot.b - slot.a) / 2;
        slot.box = {x, (quay + back) / 2, half + 1, (quay - back) / 2 + 0.8f};
        isle.coast.land.push_back({x, (quay + inland) / 2, half + MapCoast::ROUND, (quay - inland) / 2 + 0.8f});
        isle.north = std::min(isle.north, back - 10);
        isle.south = std::max(isle.south, quay);
    }
    isle.width = u - SLOT_GAP - u0;
    return isle;
}

const MapSlot* Before(const MapSlot& slot) { return slot.k > 0 ? MapWorld::SlotOf(slot.pick - 1) : nullptr; }

}  // namespace

std::vector<MapIsle>& MapWorld::Isles() {
    static std::vector<MapIsle> isles = [] {
        std::vector<MapIsle> all;
        float u = 0;
        for (int region = 0; region < static_cast<int>(City::Regions().size()); region++) {
            all.push_back(LayIsle(region, u));
            u += all.back().width + ISL_GAP;
        }
        return all;
    }();
    return isles;
}

const MapSlot* MapWorld::SlotOf(int pick) {
    if (pick < 0 || Progress::IsEndless(pick)) return nullptr;
    const int region = Progress::RegionOf(pick);
    return &Isles()[region].slots[pick - City::Regions()[region].first];
}

int MapWorld::StarsFor(int mask) { return mask == 0 ? 0 : std::clamp(Progress::Count(mask), 1, 3); }
int MapWorld::StarsOf(int pick) { return Progress::Beaten(pick) ? std::max(StarsFor(Progress::StarMask(pick)), 1) : 0; }

Vec3 MapWorld::Gate(int pick) {
    const MapSlot* slot = SlotOf(pick);
    if (!slot) return Vec3(0);
    const MapSlot* before = Before(*slot);
    return {MapIsle::X(before ? (before->b + slot->a) / 2 : slot->a - 1.5f), 0, slot->oz};
}

std::vector<Vec3> MapWorld::RoadTo(int pick) {
    const MapSlot* slot = SlotOf(pick);
    if (!slot || slot->k == City::PER_REGION - 1) return {};
    const Vec3 gate = Gate(pick + 1);
    return {{MapIsle::X(slot->b - 2), 0, slot->oz}, {gate.x, 0, slot->oz}, gate};
}

float MapWorld::SeaDepth(const Vec3& p) const {
    return std::clamp(0.6f * Isles()[page].coast.Land(p.x, p.z), 0.0f, 1.6f);
}

}  // namespace vantorel
