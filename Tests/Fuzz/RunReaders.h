// What reads runs of other players, each behind one function of bytes. A fuzzer feeds them with whatever it likes, and
// the tests with what fuzzers once found worth keeping.
#pragma once

#include <string_view>
#include <utility>

#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Duels/RunPack.h"

namespace vantorel::test {

using ReadBytes = void (*)(ByteView);

// The bodies go in unpacked, since the packed form's checksum stops nearly every change.
inline constexpr std::pair<std::string_view, ReadBytes> RUN_READERS[] = {
    {"file", [](ByteView bytes) { DuelRec::ReadBody(bytes); }},
    {"track", [](ByteView bytes) { RunPack::ReadTrackBody(bytes); }},
    {"replay",
     [](ByteView bytes) {
         // What was read can be packed again.
         if (RunRead read = RunPack::ReadReplayBody(bytes)) RunPack::Replay(*read.run);
     }},
    {"packed", [](ByteView bytes) { RunPack::ReadTrack(bytes); }},
};

}  // namespace vantorel::test
