// Runs of other players are believed only where they are plausible: within bounds, in agreement with what their
// document says, and no better than their power allows. Each check answers a word that says what is wrong, or nothing.
#pragma once

#include <string>

#include "Engine/Bytes.h"
#include "Runtime/Online/RunMeta.h"

namespace vantorel {

struct RunCheck {
    struct Checked {
        std::string wrong;  // empty: nothing is
        std::shared_ptr<DuelRec> run;
    };
    // All three are pure, so that a worker can do them.
    static Checked CheckTrack(const RunMeta& meta, ByteView packed);
    static Checked CheckReplay(const RunMeta& meta, const DuelRec* raced, ByteView packed);
    static Checked Check(const RunMeta& meta, ByteView file);

    static std::string Why(const DuelRec& run, int league);
    static float MaxVantorel(int power, int levels);
    static bool KnownHurt(float hurt);
    static bool TextOk(std::string_view text, size_t most);  // length in 16-bit units
};

struct RunQuality {
    static constexpr float MIN_M = 6.5f;  // for the player's own uploads
    static constexpr float MAX_IDLE = 4;  // seconds
    static constexpr float CHECK_MIN_M = 5;
    static constexpr float CHECK_MAX_IDLE = 10;

    static std::string Why(const DuelRec& run, float leastScore, float mostIdle);
    static float LongestIdle(const DuelRec& run);
};

}  // namespace vantorel
