#include "Runtime/App/L.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitBoss() {}

void Sim::ResetBoss() { boss.reset(); }

void Sim::ResetLion() {}

void Sim::SpawnBoss(BossKind) {}

void Sim::UpdateBoss(float) {}

Vec3 Sim::BossCenter() const { return Vec3(0); }

bool Sim::BossContains(const Vec3&, float) const { return false; }

int Sim::BossHit(const Vec3&, float, int, float) { return 0; }

void Sim::DamageBoss(float, const Vec3&, float) {}

void Sim::StaggerBoss(float, const std::string&) {}

bool Sim::PortalGateOpen() const { return true; }

std::string Sim::BossName(BossKind kind) {
    static constexpr std::array<const char*, 7> NAMES = {"",
                                                         L::N("military mech"),
                                                         L::N("battleship"),
                                                         L::N("sand colossus"),
                                                         L::N("armoured train"),
                                                         L::N("rival kaiju"),
                                                         L::N("winged lion")};
    return kind == BossKind::None ? std::string() : L::T(NAMES[static_cast<int>(kind)]);
}

bool Sim::Danger(Vec3& away) const {
    away = Vec3(0);
    return false;
}

void Sim::UpdateBossCut(float) {}

void Sim::BossCutSkip() {}

void Sim::BossCutCamera(Vec3&) {}

}  // namespace vantorel
