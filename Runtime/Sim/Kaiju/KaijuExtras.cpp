// Horns, frills, masks and what else a skin wears on head, arms, legs and at the tail's end.
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

void KaijuCtx::HeadExtras() {}
void KaijuCtx::ArmExtras(Node&, Node&) {}
void KaijuCtx::LegExtras(Node&) {}
void KaijuCtx::BuildTip(Node&, float) {}

}  // namespace vantorel
