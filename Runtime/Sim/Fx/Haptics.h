// Short pulses in the hand.
#pragma once

namespace vantorel {

struct Haptics {
    // A pulse of strength 0 to 1; dropped when it is too weak or follows the last one too closely.
    static void Impact(float strength);
    static bool On();
    static void Set(bool on);
};

}  // namespace vantorel
