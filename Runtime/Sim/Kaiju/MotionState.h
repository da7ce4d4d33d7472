// How the kaiju moves: walk, acts, leap, rage.
#pragma once

namespace vantorel {

struct MotionState {};

}  // namespace vantorel
