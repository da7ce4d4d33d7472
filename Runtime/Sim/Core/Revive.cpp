// A run that is lost close to its end can be taken back, once.
#include <algorithm>

#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Sim/Effects/Haptics.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

bool Sim::ReviveOffer() const {
    return G.state == GS::Over && !revived && !city.def.endless && !city.def.duel && Level::CityIndex >= REVIVE_FROM &&
           (PortalOpen || boss || PortalProgress() >= REVIVE_NEAR);
}

void Sim::Revive() {
    if (G.state != GS::Over || revived) return;
    revived = true;
    G.state = GS::Play;
    G.trauma = 0;
    M.alive = true;
    M.breath = M.fell = false;
    M.act = M.queued = Act::None;
    M.flash = M.deadT = 0;
    M.hp = REVIVE_HP;
    M.energy = 100;
    invulnT = REVIVE_SAFE;
    reviveT = 0;
    reviveSide = M.swipeSide <= 0 ? -1.0f : 1.0f;

    const Vec3 at(M.pos.x, M.y, M.pos.z);
    const float reach = 16 + 34 * M.S;
    for (size_t i = units.size(); i-- > 0;) {
        Unit& u = *units[i];
        const bool flies = IsAir(u.type);
        if (u.alive && glm::distance(u.pos, at) < reach * (flies ? 1.4f : 1)) DestroyUnit(u);
    }
    Explode(at + Vec3(0, 2, 0), 0.45f * reach, 22);
    const Vec3 low = at + Vec3(0, 0.6f, 0);
    Ring(low, 1.3f * reach, Col::Hex("#7df0ff"));
    Ring(low, 0.8f * reach);
    DustBurst(low, 11, 24);
    AddShake(1, at);
    Sfx("bigboom", 0.9f, at);
    Sfx("roar", 1);
    Haptics::Impact(1);
    Roar(1, 1.6f);

    Difficulty::Revived(city.def);
    DropDefeat();
    OnRevive();
}

void Sim::UpdateRevive(float dt) {
    invulnT = std::max(0.0f, invulnT - dt);
    if (reviveT < 0) return;
    reviveT += dt;
    if (reviveT >= REVIVE_GETUP) reviveT = -1;
}

void Sim::ResetRevive() {
    revived = false;
    invulnT = 0;
    reviveT = -1;
}

float Sim::ReviveLie() const { return GettingUp() ? 1 - Ease::OutC(std::min(reviveT / REVIVE_GETUP, 1.0f)) : 0; }

}  // namespace vantorel
