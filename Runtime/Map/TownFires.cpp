// Smoke rises from some ruins of a toy town; with two stars they burn, with three embers glow around them.
#include "Runtime/Map/TownBuild.h"

namespace vantorel {

// Spread over the town, levelled houses first.
std::vector<TownBuild::Spot> TownBuild::Plumes(const State& state, std::vector<Vec4>& into,
                                               std::vector<float>* starts) const {
    constexpr std::array<size_t, 4> MOST = {0, 1, 3, 6};
    constexpr std::array<float, 4> SIZE = {0, 0.45f, 0.6f, 0.75f};
    constexpr float APART = 3.2f;
    MapRng rng(static_cast<uint32_t>(state.stars) + kh * 7);
    std::vector<Spot> chosen;
    for (const std::vector<Spot>* source : {&state.levelled, &state.broken}) {
        std::vector<std::pair<float, const Spot*>> drawn;
        for (const Spot& spot : *source) drawn.emplace_back(rng.Next(), &spot);
        std::ranges::stable_sort(drawn, {}, [](const auto& entry) { return entry.first; });
        for (const auto& entry : drawn) {
            if (chosen.size() >= MOST[state.stars]) break;
            const Spot& spot = *entry.second;
            if (std::ranges::none_of(chosen,
                                     [&](const Spot& other) { return glm::distance(other.p, spot.p) <= APART; }))
                chosen.push_back(spot);
        }
    }
    for (const Spot& spot : chosen) {
        into.push_back({spot.p.x, 0.2f, spot.p.y, SIZE[state.stars] + rng.Next() * 0.3f});
        if (starts) starts->push_back(spot.t < 0 ? 0.2f : spot.t + 0.35f);
    }
    return chosen;
}

void TownBuild::Fire(const Sink& sink, const Vec2& at) {
    sink.Glow(MapShapes::Ico, {at.x, 0.08f, at.y}, {0.42f, 0.34f, 0.42f}, MapGeo::L("#ff7a2a", 255));
    sink.Glow(MapShapes::Ico, {at.x, 0.12f, at.y}, {0.22f, 0.34f, 0.22f}, MapGeo::L("#ffd35a", 255));
}

void TownBuild::Fires() {
    const std::vector<Spot> smoking = Plumes(now, out->plumes, wrecks ? &out->plumeAt : nullptr);
    const std::vector<Spot> before = wrecks ? Plumes(old, out->plumesFrom, nullptr) : smoking;
    auto near = [](const std::vector<Spot>& spots, const Vec2& p, float reach) {
        return std::ranges::any_of(spots, [&](const Spot& spot) { return glm::distance(spot.p, p) <= reach; });
    };
    auto lights = [&](const Spot& spot) { return Mark(spot.t < 0 ? 0.2f : spot.t + 0.3f, spot.p); };

    if (now.stars >= 2)
        for (const Spot& spot : smoking)
            Fire(old.stars >= 2 && near(before, spot.p, 0.1f) ? still : lights(spot), spot.p);
    if (wrecks && old.stars >= 2)
        for (const Spot& spot : before)
            if (!near(smoking, spot.p, 0.1f)) Fire(Leave(out->walkSecs + 0.3f, spot.p, 0), spot.p);

    if (now.stars < 3) return;
    for (size_t i = 0; i < std::min<size_t>(5, now.levelled.size()); i++) {
        const Spot& spot = now.levelled[i];
        if (near(smoking, spot.p, 1.5f)) continue;
        (old.stars >= 3 ? still : lights(spot))
            .Glow(MapShapes::Ico, {spot.p.x + 0.2f, 0.06f, spot.p.y}, {0.3f, 0.24f, 0.3f}, MapGeo::L("#ff8a3a", 255));
    }
}

}  // namespace vantorel
