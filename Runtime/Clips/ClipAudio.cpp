#include "Runtime/Clips/ClipAudio.h"

#include <algorithm>
#include <cmath>

#include "Runtime/Clips/Clip.h"

namespace vantorel {

static constexpr int64_t SECOND = 1000000;

ClipAudio::ClipAudio() : rate(Sound::Rate()), record(std::make_shared<SoundRecord>(2, size_t{SECONDS} * rate)) {
    // What is mixed now is heard from now on.
    Sound::SetListener([record = record, rate = rate](std::span<const float> samples, int channels) {
        record->Write(samples, Clip::NowUs() + static_cast<int64_t>(samples.size()) * SECOND / channels / rate);
    });
}

ClipAudio::~ClipAudio() { Sound::SetListener({}); }

static int16_t ToInt16(float sample) {
    return static_cast<int16_t>(std::clamp(std::nearbyint(sample * 32767), -32768.0f, 32767.0f));
}

// What is about to be overwritten is left out.
static ClipSound ReadRange(const SoundRecord& record, int rate, int64_t from, int64_t to) {
    ClipSound sound{.rate = rate, .channels = record.channels};
    const SoundRecord::End end = record.Last();
    const auto written = static_cast<int64_t>(end.frames);
    const int64_t known = std::min(written, int64_t{ClipAudio::SECONDS} * rate - rate / 10);
    const int64_t first = std::max(written - known, written - (end.time - from) * rate / SECOND);
    const int64_t last = std::min(written, written - (end.time - to) * rate / SECOND);
    if (last - first < rate / 10) return sound;
    const auto samples = record.Read(static_cast<uint64_t>(first), static_cast<uint64_t>(last));
    if (!samples) return sound;
    sound.start = end.time - (written - first) * SECOND / rate;
    sound.samples.resize(samples->size());
    std::transform(samples->begin(), samples->end(), sound.samples.begin(), ToInt16);
    return sound;
}

// On a worker: reading and converting ten seconds takes half a frame.
Task<ClipSoundRef> ClipAudio::Range(int64_t from, int64_t to) const {
    return Tasks::OnWorker([record = record, rate = rate, from, to]() -> ClipSoundRef {
        return std::make_shared<ClipSound>(ReadRange(*record, rate, from, to));
    });
}

}  // namespace vantorel
