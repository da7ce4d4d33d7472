// A run that is lost close to its end can be taken back, once.
#include <algorithm>

#include "Runtime/App/Col.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Meta/Difficulty.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

bool Goals::ReviveOffer() const {
    return sim.G.state == GS::Over && !revived && !sim.city.def.endless && !sim.city.def.duel &&
           Level::CityIndex >= REVIVE_FROM &&
           (sim.portal.PortalOpen || sim.bosses.boss || sim.portal.PortalProgress() >= REVIVE_NEAR);
}

void Goals::Revive() {
    if (sim.G.state != GS::Over || revived) return;
    revived = true;
    sim.G.state = GS::Play;
    sim.G.trauma = 0;
    sim.M.alive = true;
    sim.M.breath = sim.M.fell = false;
    sim.M.act = sim.M.queued = Act::None;
    sim.M.flash = sim.M.deadT = 0;
    sim.M.hp = REVIVE_HP;
    sim.M.energy = 100;
    invulnT = REVIVE_SAFE;
    reviveT = 0;
    reviveSide = static_cast<float>(sim.M.fallSide);

    const Vec3 at(sim.M.pos.x, sim.M.y, sim.M.pos.z);
    const float reach = 16 + 34 * sim.M.S;
    for (size_t i = sim.army.units.size(); i-- > 0;) {
        Unit& u = *sim.army.units[i];
        const bool flies = Army::IsAir(u.type);
        if (u.alive && glm::distance(u.pos, at) < reach * (flies ? 1.4f : 1)) sim.army.DestroyUnit(u);
    }
    sim.wreck.Explode(at + Vec3(0, 2, 0), 0.45f * reach, 22);
    const Vec3 low = at + Vec3(0, 0.6f, 0);
    sim.fx.Ring(low, 1.3f * reach, Col::Hex("#7df0ff"));
    sim.fx.Ring(low, 0.8f * reach);
    sim.fx.DustBurst(low, 11, 24);
    sim.AddShake(1, at);
    sim.sound.Sfx("bigboom", 0.9f, at);
    sim.sound.Sfx("roar", 1);
    Haptics::Impact(1);
    sim.kaiju.Roar(1, 1.6f);

    Difficulty::Revived(sim.city.def);
    sim.DropDefeat();
    sim.OnRevive();
}

void Goals::UpdateRevive(float dt) {
    invulnT = std::max(0.0f, invulnT - dt);
    if (reviveT < 0) return;
    reviveT += dt;
    if (reviveT >= REVIVE_GETUP) reviveT = -1;
}

void Goals::ResetRevive() {
    revived = false;
    invulnT = 0;
    reviveT = -1;
}

float Goals::ReviveLie() const { return GettingUp() ? 1 - Ease::OutC(std::min(reviveT / REVIVE_GETUP, 1.0f)) : 0; }

}  // namespace vantorel
