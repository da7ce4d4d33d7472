// The run: its score, its player's input and the camera that follows it.
#pragma once

namespace vantorel {

struct RunState {};

}  // namespace vantorel
