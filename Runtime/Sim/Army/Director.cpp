// How hard the city fights back.
#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr int TUTORIAL_TOP = 3;
constexpr int TUTORIAL_HELIS = 2;
constexpr int RURAL_TOP = 4;
constexpr float RURAL_DELAY = 35;                                        // more threat for level 3 and above
constexpr std::array<float, 6> RURAL_ARRIVE = {0, 0, 0, 60, 110, 1e9f};  // seconds before each level
constexpr float RURAL_AIR = 0.5f;
constexpr float RURAL_STRIKES = 2.2f;
constexpr float ENDLESS_RAMP = 0.35f;

bool Rural(const Sim& sim) { return sim.city.def.layout == Layout::Village && !sim.city.def.endless; }

void Alarm(Sim& sim, const std::string& level, const std::string& what) {
    sim.Banner(level, what);
    sim.sound.Sfx("siren", 1);
}

void RaiseLevel(Sim& sim, float threat) {
    const CityDef& def = sim.city.def;
    const bool rural = Rural(sim);
    const int top = def.tutorial ? TUTORIAL_TOP : rural ? RURAL_TOP : 5;
    int level = 1;
    for (int l = 1; l <= top; l++) {
        const float at = Army::LEVELS()[l].at + (rural && l > 2 ? RURAL_DELAY : 0);
        if (threat >= at && (!rural || sim.G.t >= RURAL_ARRIVE[l])) level = l;
    }
    if (level <= sim.G.level) return;
    sim.G.level = level;
    Alarm(sim, L::F("DEFCON {0}", 6 - level), L::T(Army::LEVELS()[level].name));
}

void RaisePressure(Sim& sim, float threat) {
    sim.G.pressure = 1 + ENDLESS_RAMP * std::sqrt(std::max(0.0f, threat - Army::LEVELS()[5].at) / 60);
    if (sim.G.pressure < sim.army.pressureShown + 0.5f) return;
    sim.army.pressureShown += 0.5f;
    Alarm(sim, L::F("DEFCON {0}", 1), L::F("Reinforcements ×{0:0.#}", sim.army.pressureShown));
}

// The first kind that is missing.
void Reinforce(Sim& sim, const AlertLevel& level) {
    GState& G = sim.G;
    auto missing = [&](UType type, int n, int most = 99) {
        return sim.army.CountUnits(type) < std::min(sim.army.Want(static_cast<float>(n), type), most);
    };
    if (missing(UType::Heli, level.heli, sim.city.def.tutorial ? TUTORIAL_HELIS : 99))
        sim.army.SpawnUnit(UType::Heli);
    else if (missing(UType::Attack, level.attack))
        sim.army.SpawnUnit(UType::Attack);
    else if (G.transportCd <= 0 && missing(UType::Transport, level.transport) &&
             sim.army.CountUnits(UType::Troop) < 4) {
        sim.army.SpawnUnit(UType::Transport);
        G.transportCd = 26 / sim.army.Mix(UType::Transport);
    } else if (missing(UType::Tank, level.tank))
        sim.army.SpawnUnit(UType::Tank);
    else if (missing(UType::Police, level.police))
        sim.army.SpawnUnit(UType::Police);
}

// One aircraft after each interval, give or take `spread`. Answers whether it came.
bool Strike(Sim& sim, UType type, float interval, float& countdown, float spread, float dt) {
    const float mix = sim.army.Mix(type);
    if (interval <= 0 || mix <= 0) return false;
    countdown -= dt;
    if (countdown > 0) return false;
    const float rural = Rural(sim) && type != UType::Bomber ? RURAL_STRIKES : 1;
    countdown = interval / mix / sim.G.pressure * rural + (2 * spread * R::Value() - spread);
    sim.army.SpawnUnit(type);
    return true;
}

}  // namespace

float Army::Mix(UType type) const { return Def(type).mix[std::clamp(sim.city.def.region, 0, 5)]; }

int Army::Want(float n, UType type) const {
    const float rural = Rural(sim) && Army::IsAir(type) ? RURAL_AIR : 1;
    return M3::RoundEven(Mix(type) * n * sim.G.pressure * rural);
}

int Army::CountUnits(UType type) const {
    return static_cast<int>(
        std::count_if(units.begin(), units.end(), [&](const auto& u) { return u->type == type && u->alive; }));
}

void Army::Announce(UType type) {
    const char* what = nullptr;
    if (type == UType::Attack) what = L::N("Attack helicopters");
    if (type == UType::Transport) what = L::N("Troops deploying");
    if (type == UType::Missile) what = L::N("Interceptors");
    if (type == UType::Bomber) what = L::N("Heavy bomber");
    if (what && announced.insert(type).second && sim.G.state == GS::Play) sim.Banner(L::T("Incoming"), L::T(what));
}

void Army::Director(float dt) {
    sim.G.t += dt;
    const float threat = (sim.G.t + 2.5f * static_cast<float>(sim.G.leveled) + 1.2f * static_cast<float>(sim.G.kills)) *
                             sim.city.def.heat +
                         sim.portal.portalHeat;
    RaiseLevel(sim, threat);
    if (sim.city.def.endless && !sim.city.def.duel) RaisePressure(sim, threat);
    if (sim.bosses.boss && !sim.bosses.boss->dead) return;  // the stage is its own

    const AlertLevel& level = LEVELS()[sim.G.level];
    sim.G.spawnCd -= dt;
    if (sim.G.spawnCd <= 0) {
        sim.G.spawnCd = (sim.G.level < 4 ? 2.2f : 1.3f) / sim.G.pressure;
        Reinforce(sim, level);
    }
    if (level.transport > 0) sim.G.transportCd -= dt;

    float& wingman = work->pendingJet;
    if (Strike(sim, UType::Jet, level.jets, sim.G.jetCd, 2, dt) && !Rural(sim)) wingman = 0.7f;
    Strike(sim, UType::Missile, level.missiles, sim.G.missileCd, 3, dt);
    Strike(sim, UType::Bomber, level.bombers, sim.G.bomberCd, 4, dt);
    if (wingman > 0) {
        wingman -= dt;
        if (wingman <= 0 && sim.G.state == GS::Play) SpawnUnit(UType::Jet);
    }
}

}  // namespace vantorel
