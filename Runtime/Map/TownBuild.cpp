#include "Runtime/Map/TownBuild.h"

#include <cmath>

#include "Engine/Format.h"

namespace vantorel {

static const CityTheme PLAIN;

TownBuild::TownBuild(const City& city, const MapSlot& slot, int from, int stars, const MapCoast& coast)
    : city(city),
      slot(slot),
      coast(coast),
      theme(city.def.theme ? *city.def.theme : PLAIN),
      kh(MapRng::Hash(city.def.key)),
      village(city.def.layout == Layout::Village),
      now{.stars = stars, .reach = MapTown::RR[stars]},
      old{.stars = from, .reach = MapTown::RR[from]},
      wrecks(from < stars) {}

std::shared_ptr<const MapTownOut> TownBuild::Run() {
    ListHouses();
    if (now.stars > 0) {
        const MapTown::Path trail = ChooseTrail();
        now.trail = MapTown::Prefix(trail, now.stars);
        old.trail = MapTown::Prefix(trail, old.stars);
    }
    Walk();
    Ground();
    Footprints();
    Gouges();
    Judge(now);
    Judge(old);
    for (size_t i = 0; i < houses.size(); i++)
        if (!houses[i].b->landmark && houses[i].inCrop) out->dmg[now.dmg[i]]++;
    Scorch(scorch, now);
    if (wrecks) Scorch(scorchFrom, old);
    Houses();
    Landmarks();
    Dress();
    RoofItems();
    Trees();
    Fires();

    auto mesh = [](const MapBatch& batch, const std::string& name) {
        return batch.Count() ? batch.ToMesh(name) : nullptr;
    };
    const std::string& key = city.def.key;
    const std::string name = key + "." + (wrecks ? Format("{0}-{1}", old.stars, now.stars) : ToText(now.stars));
    out->stars = now.stars;
    out->solid = solid.ToMesh("map solid " + name);
    out->flat = flat.ToMesh("map ground " + name);
    out->glow = mesh(glow, "map glow " + name);
    out->scorch = mesh(scorch, "map scorch " + name);
    if (wrecks) {
        out->scorchFrom = mesh(scorchFrom, Format("map scorch {0}.{1}", key, old.stars));
        out->wreck = mesh(moving, "map wreck " + name);
        out->endSecs = std::max(out->walkSecs, last) + 0.9f;
    }
    return out;
}

// --- Damage ---------------------------------------------------------------------------------------------------------

void TownBuild::ListHouses() {
    for (const Building* b : city.buildings) {
        if (b->via) continue;
        houseOf[b] = static_cast<int>(houses.size());
        houses.push_back({.b = b, .inCrop = slot.InCrop(b->x, b->z)});
    }
}

// How far a house reaches toward the trail.
static float Reach(const Building& b) { return 0.4f * std::max(b.w, b.d); }

// Of several trails the one that hits about as many houses as each star should.
MapTown::Path TownBuild::ChooseTrail() const {
    MapTown::Path best;
    float least = 1e9f;
    for (int k = 0; k < 8; k++) {
        MapTown::Path trail = MapTown::Trail(city.def.key, slot.crop, k);
        float score = 0;
        for (int stars = 1; stars <= 3; stars++) {
            const MapTown::Path walked = MapTown::Prefix(trail, stars);
            int hits = 0, all = 0;
            for (const House& house : houses) {
                if (house.b->landmark || !house.inCrop) continue;
                all++;
                hits +=
                    MapTown::DistTrail(walked, house.b->x, house.b->z) - Reach(*house.b) < 0.75f * MapTown::RR[stars];
            }
            score += std::abs(static_cast<float>(hits) / static_cast<float>(std::max(all, 1)) - MapTown::WANT[stars]);
        }
        if (score < least) {
            least = score;
            best = std::move(trail);
        }
    }
    return best;
}

void TownBuild::Walk() {
    float length = 0;
    for (size_t i = 0; i < now.trail.size(); i++) {
        if (i > 0) length += glm::distance(now.trail[i], now.trail[i - 1]);
        lengths.push_back(length);
    }
    if (!wrecks) return;
    out->walkSecs = std::clamp(length / 150, 1.4f, 3.0f);
    for (const Vec2& p : now.trail) {
        const Vec2 at = slot.ToW(p.x, p.y);
        out->walk.emplace_back(at.x, 0, at.y);
    }
}

TownBuild::Damage TownBuild::Dmg(const State& state, const Building& b) const {
    if (state.trail.empty()) return Standing;
    float d = 1 - (MapTown::DistTrail(state.trail, b.x, b.z) - Reach(b)) / state.reach;
    d = std::clamp(d, 0.0f, 1.0f) * (MapRng::H01(b.x, b.z, 23) * 0.7f + 0.65f);
    return d > 0.72f ? Levelled : d > 0.45f ? Broken : d > 0.22f ? Chipped : Standing;
}

void TownBuild::Judge(State& state) {
    for (const House& house : houses) state.dmg.push_back(Dmg(state, *house.b));
}

// --- What changes ---------------------------------------------------------------------------------------------------

// When the walk reaches a place: what lies aside follows a little later.
TownBuild::Moment TownBuild::When(float x, float z) {
    const MapTown::Beside place = MapTown::Along(now.trail, lengths, x, z);
    const float t = place.at / std::max(lengths.back(), 1.0f) * out->walkSecs +
                    std::clamp(place.off / now.reach, 0.0f, 1.0f) * 0.3f + MapRng::H01(x, z, 41) * 0.08f;
    last = std::max(last, t);
    return {t, place.away};
}

// What happens to a piece of the moving mesh. 1 and 4 are followed by the way it falls, as a share of a full turn.
constexpr float FALL = 1, RISE = 2, SPREAD = 3;

TownBuild::Sink TownBuild::Mark(float t, const Vec2& pivot) {
    const Vec4 rise(t, pivot, RISE), spread(t, pivot, SPREAD);
    return {&moving, &moving, &moving, rise, spread, rise, true};
}

TownBuild::Sink TownBuild::Leave(float t, const Vec2& pivot, float way) {
    const Vec4 fall(t, pivot, FALL + way);
    return {&moving, &moving, &moving, fall, fall, fall, true};
}

TownBuild::Sink TownBuild::Arrive(float t, const Vec2& pivot) {
    Sink sink = Mark(t, pivot);
    sink.flatTag.x += 0.1f;
    return sink;
}

// --- Sinks ----------------------------------------------------------------------------------------------------------

void TownBuild::Sink::Solid(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry, float rx,
                            float rz) const {
    solid->tag = solidTag;
    solid->Add(shape, at, size, color, ry, rx, rz);
}

void TownBuild::Sink::Solid(const MapShape& shape, const Mat4& matrix, MapColor color) const {
    solid->tag = solidTag;
    solid->Add(shape, matrix, color);
}

void TownBuild::Sink::Flat(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry) const {
    flat->tag = flatTag;
    flat->Add(shape, at, size, color, ry);
}

void TownBuild::Sink::Glow(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor linear) const {
    glow->tag = glowTag;
    glow->Add(shape, at, size, Lit(linear));
}

void TownBuild::Sink::Glow(const MapShape& shape, const Mat4& matrix, MapColor linear) const {
    glow->tag = glowTag;
    glow->Add(shape, matrix, Lit(linear));
}

MapColor TownBuild::Sink::Lit(MapColor linear) const {
    if (!lit) return linear;
    return MapGeo::S(Color(linear.r / 255.0f, linear.g / 255.0f, linear.b / 255.0f), 255);
}

}  // namespace vantorel
