// What moves on the map: a town that is torn down, smoke, dust, and the lights along a road.
#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapLog.h"
#include "Runtime/Map/MapLook.h"
#include "Runtime/Map/MapParts.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

// So wide that dust and road lights aren't culled wherever they are posed, since a swarm's bounds
// don't follow its pieces.
const Bounds EVERYWHERE{Vec3(0), Vec3(5000)};

struct Burst {
    Vec2 at;
    float size, time;
};

// Bursts that are near each other in place and time become one that is a little bigger.
std::vector<Burst> Merged(const std::vector<Vec4>& bursts) {
    std::vector<Burst> sorted, kept;
    for (const Vec4& b : bursts) sorted.push_back({{b.x, b.y}, b.z, b.w});
    // `kept` stays in order of time, too, since a merged burst keeps the time and place of its
    // first.
    std::ranges::stable_sort(sorted, {}, &Burst::time);
    for (const Burst& burst : sorted) {
        // Searches back from the newest and stops at a neighbour or at the first one that is 0.3 s
        // older, before which all are older still. The check below tells the two apart.
        auto near = std::find_if(kept.rbegin(), kept.rend(), [&](const Burst& other) {
            return burst.time - other.time >= 0.3f || glm::distance(burst.at, other.at) <= 1.4f;
        });
        // Sizes 1 and 1.2 become 1.08 * 1.2 = 1.296; however many join, 3 is the limit.
        if (near != kept.rend() && burst.time - near->time < 0.3f)
            near->size = std::min(3.0f, 1.08f * std::max(near->size, burst.size));
        else
            kept.push_back(burst);
    }
    return kept;
}

}  // namespace

// --- A town is torn down --------------------------------------------------------------------------------------------

std::shared_ptr<const MapTownOut> MapWorld::BeginWreck(int pick, int from, int to) {
    // An earlier show has to give its town back before `wreck` is overwritten. This happens even
    // where nothing new begins.
    EndWreck();
    const MapSlot* slot = SlotOf(pick);
    if (from >= to || !slot || !root) return nullptr;
    const int r = Progress::RegionOf(pick);
    Refresh(r);

    const double start = Clock::Real();
    const MapLook::Materials& mat = MapLook::Mat();
    Wrecking now{.r = r, .k = slot->k, .o = BuildTown(pick, from, to)};
    // Copies, since ShowClock changes their colour and the shared material must stay as it is.
    now.scorchIn = std::make_shared<Material>(*mat.scorch);
    now.scorchOut = std::make_shared<Material>(*mat.scorch);
    const MapTownOut& town = *now.o;
    Node& node = ShowTown(r, town, "Wrecking " + slot->def->key, now.scorchIn);
    if (town.wreck) MapParts::Part("Wreck", node, town.wreck, mat.wreck, true);
    if (town.scorchFrom) MapParts::Part("Scorch before", node, town.scorchFrom, now.scorchOut, false);
    now.go = &node;
    if (Node* still = places[r].towns[slot->k].go.Get()) still->SetActive(false);
    // Has to come before SmokeMesh and ShowClock: both look at `wreck`, one for the plumes that
    // fade, the other for the two scorches.
    wreck = std::move(now);
    SmokeMesh(r);

    const std::vector<Burst> clouds = Merged(town.bursts);
    // Wide enough to come out from under a house.
    constexpr int PUFFS = 6;
    constexpr float WIDE = 2;
    // Room for all clouds at once and 48 puffs to spare: 10 clouds make a ring of 108. In a
    // smaller ring, late clouds would overwrite early ones before their time came.
    DustReset(PUFFS * static_cast<int>(clouds.size()) + 48);
    for (const Burst& cloud : clouds) DustCloud({cloud.at.x, 0.15f, cloud.at.y}, WIDE * cloud.size, cloud.time, PUFFS);
    ShowClock(-100);
    MapLog::Say(
        "wrecking {0} {1} -> {2} stars: {3:0} ms, {4} moving vertices, {5} falls ({6} clouds), walk {7:F1} s, "
        "over at {8:F1} s",
        slot->def->key, from, to, (Clock::Real() - start) * 1000, town.wreck ? town.wreck->VertexCount() : 0,
        town.bursts.size(), clouds.size(), town.walkSecs, town.endSecs);
    return wreck->o;
}

void MapWorld::EndWreck() {
    if (!wreck) return;
    // Copied because the reset destroys them. The reset in turn must precede SmokeMesh, which
    // would otherwise build the fading plumes again.
    const int r = wreck->r, k = wreck->k;
    if (wreck->go) wreck->go->DestroyNow();
    wreck.reset();
    if (Node* still = places[r].towns[k].go.Get()) still->SetActive(true);
    SmokeMesh(r);
}

void MapWorld::ShowClock(float t) {
    static const PropertyId wreckT = "_WreckT", color = "_Color";
    showT = t;
    MapLook::Mat().wreck->Set(wreckT, t);
    if (!wreck) return;
    // The two scorches cross over during the walk, and their alphas add up to 1: with a walk of
    // 7.5 s both are at 0.5 when t is 4. The extra half second keeps the range from being empty
    // without a walk.
    const float now = M3::SmoothStep(0, wreck->o->walkSecs + 0.5f, t);
    wreck->scorchIn->Set(color, Vec4(1, 1, 1, now));
    wreck->scorchOut->Set(color, Vec4(1, 1, 1, 1 - now));
}

// --- Smoke ----------------------------------------------------------------------------------------------------------

constexpr int PUFFS = 9;  // in a plume

void MapWorld::SmokeMesh(int r) {
    Place& place = places[r];
    if (!place.root) return;
    const MapIsle& isle = Isles()[r];
    place.plumes.clear();
    auto add = [&](int k, const std::vector<Vec4>& spots, Plume::Fade fade, const std::vector<float>& starts = {}) {
        // Plume 1 of town 2 gets phase 13 whatever the other towns show, so its smoke doesn't jump
        // when the swarm is made anew. With more than six plumes, two towns would share phases.
        constexpr int MOST = 6;  // of a town
        for (size_t i = 0; i < spots.size(); i++)
            place.plumes.push_back({.at = Vec3(spots[i]),
                                    .size = spots[i].w,
                                    .phase = MOST * k + static_cast<int>(i),
                                    .fade = fade,
                                    .start = i < starts.size() ? starts[i] : 0});
    };
    for (const Town& town : place.towns) {
        // The index comes from the address, so the loop must go by reference.
        const int k = static_cast<int>(&town - place.towns.data());
        if (wreck && wreck->r == r && wreck->k == k) {
            add(k, wreck->o->plumesFrom, Plume::Out);
            add(k, wreck->o->plumes, Plume::In, wreck->o->plumeAt);
        } else if (town.o) {
            add(k, town.o->plumes, Plume::Steady);
        }
    }

    place.smoke.reset();
    if (!place.plumes.empty()) {
        const Bounds around{{isle.MidX(), 5, isle.MidZ()}, {isle.width + 20, 20, isle.south - isle.north + 20}};
        place.smoke =
            std::make_unique<MapSwarm>("map smoke " + City::Regions()[r].key, MapShapes::Puff,
                                       PUFFS * static_cast<int>(place.plumes.size()), MapGeo::S("#c4bfb7"), around);
    }
    place.smokePart->mesh = place.smoke ? place.smoke->GetMesh() : nullptr;
}

void MapWorld::AnimateSmoke(int r, float t) {
    Place& place = places[r];
    if (!place.smoke) return;
    const float walk = wreck ? wreck->o->walkSecs : 0;
    int puff = 0;
    for (const Plume& plume : place.plumes) {
        const auto p = static_cast<float>(plume.phase);
        float size = plume.size;
        // With a walk of 10 s, an old plume shrinks from 3.5 s to 10.8 s.
        if (plume.fade == Plume::Out) size *= 1 - M3::SmoothStep(0.35f * walk, walk + 0.8f, showT);
        if (plume.fade == Plume::In) size *= M3::SmoothStep(plume.start, plume.start + 1.2f, showT);
        for (int i = 0; i < PUFFS; i++) {
            // The puffs of a plume are spread evenly over one cycle of about 9 s, and the fraction
            // is how far each has come. Phase 1, t = 10 and i = 3 give 1.803, so h is 0.803.
            const float age = 0.37f * p + 0.11f * t + static_cast<float>(i) / PUFFS;
            const float h = age - std::floor(age);
            const Vec3 drift(-2.2f * h - 0.3f * std::sin(5 * h + p), 6 * size * h, -0.8f * h);
            // The size falls to nothing at h = 1, which hides the jump back to the foot of the
            // plume.
            const float grown = (1 - h * h * h) * size * (1.3f * h + 0.25f) * 0.8f;
            place.smoke->Pose(puff++, plume.at + drift, M3::EulerXYZ(2 * h, p + static_cast<float>(i), 0), Vec3(grown));
        }
    }
    place.smoke->Upload();
}

// --- Dust -----------------------------------------------------------------------------------------------------------

void MapWorld::DustReset(int n) {
    n = std::max(n, 64);
    if (!dust || dust->Count() != n) {
        dust = std::make_unique<MapSwarm>("map dust", MapShapes::Puff, n, MapGeo::S("#a39684"), EVERYWHERE);
        if (dustPart) dustPart->mesh = dust->GetMesh();
    }
    // Starts so long ago that AnimateDust takes these puffs for finished ones.
    puffs.assign(static_cast<size_t>(n), {Vec3(0), 0, -NEVER});
    dustN = 0;
    dustLive = true;  // to be cleared away
}

void MapWorld::DustCloud(const Vec3& p, float size, float t0, int n) {
    if (puffs.empty()) DustReset(64);
    for (int i = 0; i < n; i++) {
        const auto k = static_cast<float>(i);
        // Each puff gets a sector of its own and a repeatable place in it: of six, puff 2 lies
        // between 120 and 180 degrees. Puff 0 stays near the middle and is bigger.
        const float angle = M3::TAU * (M3::Hash01(3.1f * p.x + k) + k) / static_cast<float>(n);
        const float away = 0.35f * size * (i == 0 ? 0.2f : 1);
        puffs[static_cast<size_t>(dustN++) % puffs.size()] = {p + away * Vec3(std::cos(angle), 0, std::sin(angle)),
                                                              (i == 0 ? 0.48f : 0.36f) * size, t0 + 0.06f * k};
    }
}

void MapWorld::AnimateDust() {
    bool live = false;
    for (size_t i = 0; i < puffs.size(); i++) {
        const Puff& puff = puffs[i];
        const float a = (showT - puff.start) / 1.3f;
        if (a < 0 || a >= 1) {
            // Once a pass has found no live puff, all are hidden already and needn't be posed
            // again.
            if (dustLive) dust->Hide(static_cast<int>(i));
            continue;
        }
        live = true;
        // Swells fast and vanishes at a = 1; halfway it is 0.875 * (0.875 * 0.8 + 0.4) = 0.96 of
        // the puff's size.
        const float u = 1 - a, k = (1 - a * a * a) * ((1 - u * u * u) * 0.8f + 0.4f) * puff.size;
        dust->Pose(static_cast<int>(i), puff.at + Vec3(0, 1.4f * puff.size * a + 0.7f * k, 0),
                   M3::EulerXYZ(a, static_cast<float>(i), 0), {k, 0.9f * k, k});
    }
    // The pass after the last live puff still has to upload, or that puff would stay in the
    // picture.
    if (live || dustLive) dust->Upload();
    dustLive = live;
}

// --- Lights along a road --------------------------------------------------------------------------------------------

void MapWorld::Route(const std::vector<Vec3>& path, float t0, float secs) {
    routeDots.clear();
    route.reset();
    // A new way forgets the old switch-off time, so `routeOff` has to be set after this call. A
    // path of fewer than two points just removes the lights.
    routeOff = NEVER;
    routeT0 = t0;
    routeSecs = secs;
    if (path.size() >= 2) {
        const float length = MapGeo::Length(path);
        // The number of gaps, with a light at both ends: a length of 10.5 gives 10 gaps and 11
        // lights. At least two gaps also keep AnimateRoute from dividing by zero.
        const int dots = M3::RoundEven(length / 1.05f), count = dots < 3 ? 2 : dots;
        for (int i = 0; i <= count; i++)
            routeDots.push_back(MapGeo::On(path, length * static_cast<float>(i) / static_cast<float>(count)));
        route = std::make_unique<MapSwarm>("map road lights", MapShapes::Ico, count + 1, MapGeo::L("#7ff3ff", 255),
                                           EVERYWHERE);
    }
    if (routePart) routePart->mesh = route ? route->GetMesh() : nullptr;
}

void MapWorld::AnimateRoute() {
    if (!route) return;
    const auto last = static_cast<float>(routeDots.size() - 1);
    for (size_t i = 0; i < routeDots.size(); i++) {
        const auto k = static_cast<float>(i);
        // Four times the seconds since this light's turn, so its swelling takes a quarter of a
        // second. Of 11 lights over 3 s, the middle one comes on 1.5 s after `routeT0`.
        const float b = 4 * (showT - (routeT0 + routeSecs * k / last));
        // Jumps to full size, swells to 1.3 at b = 0.5 and settles back to 1.
        const float on = b <= 0 ? 0 : b <= 1 ? 1 + 0.6f * (1 - b) * std::sin(M3::PI * b) : 1;
        const float off = std::clamp((showT - routeOff - 0.01f * k) / 0.3f, 0.0f, 1.0f);
        route->Pose(static_cast<int>(i), {routeDots[i].x, 0.12f, routeDots[i].z}, Quat(1, 0, 0, 0),
                    Vec3(0.66f, 0.2f, 0.66f) * (on * (1 - off)));
    }
    route->Upload();
}

}  // namespace vantorel
