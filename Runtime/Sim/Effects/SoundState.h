// What is heard and felt in the hand.
#pragma once

namespace vantorel {

struct SoundState {};

}  // namespace vantorel
