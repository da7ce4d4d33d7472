// What runs along the spine and the tail.
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

void KaijuCtx::Sail() {}
void KaijuCtx::BackRow(const BackPlace&, int) {}
void KaijuCtx::TailPiece(Node&, int, float, float) {}

}  // namespace vantorel
