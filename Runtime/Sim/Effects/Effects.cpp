#include "Runtime/App/W.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Effects/PSys.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct EffectState::Burn {};
struct EffectState::BreathFx {};

void Sim::InitFX() {
    dust = std::make_shared<PSys>(1600, false);
    fire = std::make_shared<PSys>(900, true);
}

MaterialRef Sim::UnlitMat(const std::string& name, const Color& col, bool additive, bool vcol, bool inst,
                          const TextureRef& tex, bool fog) {
    MaterialRef mat = Material::Make(Mats::Find("Vantorel/Unlit"), name);
    mat->Set("_Color", col);
    mat->Set("_Src", 5.0f);
    mat->Set("_Dst", additive ? 1.0f : 10.0f);
    if (vcol) mat->Keyword("_VCOLOR");
    if (inst) mat->Keyword("_INST");
    if (tex) {
        mat->Set("_MainTex", tex);
        mat->Keyword("_TEX");
    }
    if (fog) mat->Keyword("_FOG");
    return mat;
}

void Sim::InitScars() {}
void Sim::DrawFX() {}
void Sim::Puff(float, float, float, float, float, float, float, float, const Color&, const PuffOpts&) {}
void Sim::DustPuff(float, float, float, float, float, float, float, float, const std::optional<Color>&, float) {}
void Sim::DustBurst(const Vec3&, float, int, const std::optional<Color>&) {}
void Sim::UpdatePuffs(float) {}
void Sim::ClearPuffs() {}
void Sim::SpawnBits(const Vec3&, int, const Color&, float) {}
void Sim::UpdateBits(float) {}
void Sim::ClearBits() {}
void Sim::SpawnShards(Chunk*, int, const std::optional<Vec3>&, const std::optional<Vec3>&) {}
void Sim::UpdateShards(float) {}
void Sim::ResetShards() {}
void Sim::Ring(const Vec3&, float, const std::optional<Color>&) {}
void Sim::UpdateRings(float) {}
void Sim::Tracer(const Vec3&, const Vec3&, const Color&) {}
void Sim::UpdateTracers(float) {}
void Sim::Sparks(const Vec3&, const Vec3&, int, float, bool, float, float) {}
void Sim::UnitSparks(const Vec3&, bool) {}
void Sim::PropSparks(Prop*, bool) {}
void Sim::BuildingSparks(Chunk*, const Vec3&, const Vec3&, int) {}
bool Sim::Metallic(Fam f) { return Families::Of(f).steel || Families::Of(f).glassy; }
void Sim::UpdateSparks(float) {}
void Sim::ResetSparks() {}
int Sim::AddScar(const Vec3&, const Vec3&, float, bool, bool) { return 0; }
void Sim::ScarAt(const Vec3&) {}
void Sim::CapScar() {}
void Sim::UpdateScars(float dt) { scarClock += dt; }
void Sim::ResetScars() {}
float Sim::SurfaceY(float x, float z) { return W::GroundY(x, z); }
std::shared_ptr<Sim::Burn> Sim::Ignite(const Vec3&, const IgniteOpts&) { return std::make_shared<Burn>(); }
void Sim::IgniteHole(Chunk*, float) {}
void Sim::IgniteAt(const Vec3&) {}
void Sim::FireBurst(const Vec3&, float, int) {}
void Sim::UpdateBurns(float) {}
void Sim::ResetBurns() {}
void Sim::CollapseFireball(Building*) {}
void Sim::UpdateFireballs(float) {}
void Sim::UpdateBreath(float, float&, float&) {}
Vec3 Sim::BreathMuzzle(const Vec3& end) { return end; }
void Sim::BreathShow(const Vec3&, bool, float, float) {}
void Sim::HideBeam(bool) {}
void Sim::UpdateBreathLook(float) {}
void Sim::ApplyBreathColour() {}
void Sim::BreathWarm(BreathFx&, const Vec3&) {}
void Sim::MakeRivalFire(Boss&) {}
void Sim::EndPump() {}
void Sim::Splash(const Vec3&, float, float, bool) {}
float Sim::KaijuGround() { return 0; }
bool Sim::KaijuWet() { return false; }
void Sim::UpdateWater(float) {}
void Sim::UpdateClouds() {}

}  // namespace vantorel
