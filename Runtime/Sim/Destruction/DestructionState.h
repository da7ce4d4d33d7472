// What is broken: bodies, fragments, carved blocks, rubble.
#pragma once

namespace vantorel {

struct DestructionState {};

}  // namespace vantorel
