// The kaiju's body among others, on the skin screens, and the light on its skin.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

void Sim::BuildMBody() {}
void Sim::SetSkin(const SkinDef*) {}
bool Sim::SkinView() const { return false; }
void Sim::SkinView(bool) {}

}  // namespace vantorel
