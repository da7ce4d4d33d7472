// Lichen, bands, cracks, circuits, barnacles and diamonds on the hide.
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

void KaijuCtx::Marks() {}

}  // namespace vantorel
