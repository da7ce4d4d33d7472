// The small forms in which runs travel between players: the track, enough to show a rival and race against the score,
// and the replay, the whole run. Both are gzip streams of columns of whole numbers.
#pragma once

#include <vector>

#include "Engine/Bytes.h"
#include "Runtime/Duels/DuelRec.h"

namespace vantorel {

struct RunPack {
    static constexpr int TRACK_HZ = 5;  // samples of a track in a second of run time
    static constexpr size_t MAX_GZ = 1 << 20;
    static constexpr size_t MAX_RAW = 4 << 20;

    static Bytes Track(const DuelRec& run);
    static Bytes Replay(const DuelRec& run);

    static RunRead ReadTrack(ByteView packed);
    static RunRead ReadReplay(ByteView packed);

    // The same for what is unpacked already.
    static RunRead ReadTrackBody(ByteView body);
    static RunRead ReadReplayBody(ByteView body);

    static std::vector<DuelRec::Key> TrackKeys(const DuelRec& run);
};

}  // namespace vantorel
