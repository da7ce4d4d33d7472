// What the duels alone need: the clocks of a recording, and how far a replay has come.
#pragma once

#include <cstddef>
#include <set>
#include <unordered_map>
#include <vector>

#include "Runtime/Duels/DuelRec.h"

namespace vantorel {

struct DuelWork {
    // A recording. Clocks below 0: nothing recorded yet.
    float keyTr = -1, unitKeyTr = -1;  // of the last samples
    float keyDtr = 0, keyDts = 0;      // real and simulated seconds since the last one of the kaiju

    // A replay: the next element of each list.
    std::size_t acts = 0, spawns = 0, kills = 0, chunks = 0, releases = 0, banners = 0, callouts = 0;
    bool died = false;
    bool skipped = false;
    Vec3 aim{0};
    std::unordered_map<int, float> killAt;  // by unit
    std::set<int> counted;                  // chunks
    std::unordered_map<int, std::vector<DuelRec::UnitKey>> tracks;

    // How well the replay agrees with the recording.
    struct {
        int natural = 0, forced = 0;
    } units, blocks;
    int extra = 0;
};

}  // namespace vantorel
