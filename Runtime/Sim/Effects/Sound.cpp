#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitAudio() {}
void Sim::Sfx(std::string_view name, float vol, const std::optional<Vec3>&) {
    if (OnSound) OnSound(name, vol);
}
void Sim::SfxAt(std::string_view, float, float, const std::optional<Vec3>&) {}
bool Sim::HasSfx(std::string_view) { return false; }
void Sim::UseSet(int set) { SfxSet = set; }
void Sim::SetMute(bool on) { muted = on; }
void Sim::UpdateBeamSound() {}
void Sim::UpdateLoops(float) {}
void Sim::LiftSound(bool, float, float) {}

std::string Sim::AmbKey(const CityDef& d) {
    std::string region = d.theme && !d.theme->key.empty() ? d.theme->key : "metro";
    return "amb_" + region + (d.layout == Layout::Village ? "_rural" : "_city");
}

}  // namespace vantorel
