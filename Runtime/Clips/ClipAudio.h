// Hears the mix as the player does, for as long as it lives, and remembers the last seconds of it.
#pragma once

#include <cstdint>
#include <memory>

#include "Engine/Sound.h"
#include "Engine/Task.h"
#include "Runtime/Clips/ClipFile.h"

namespace vantorel {

class ClipAudio {
public:
    static constexpr int SECONDS = 16;

    ClipAudio();
    ~ClipAudio();
    ClipAudio(const ClipAudio&) = delete;
    ClipAudio& operator=(const ClipAudio&) = delete;

    // What was heard in that time (on Clip::NowUs), as far as it is still known.
    Task<ClipSoundRef> Range(int64_t from, int64_t to) const;

private:
    int rate;
    std::shared_ptr<SoundRecord> record;
};

}  // namespace vantorel
