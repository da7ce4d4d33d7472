// A finished clip as an MP4 file: footage, and its sound as AAC.
#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "Runtime/Clips/ClipEncoder.h"

namespace vantorel {

// A stretch of the mix. Times are of the same clock as the footage's.
struct ClipSound {
    int64_t start = 0;  // microseconds
    int rate = 48000, channels = 2;
    std::vector<int16_t> samples;  // interleaved; none for a silent clip

    double Length() const { return static_cast<double>(samples.size()) / channels / rate; }  // seconds
};
using ClipSoundRef = std::shared_ptr<const ClipSound>;

// Any thread. Another file of that name stays until this one is whole. False when nothing was written.
bool WriteClip(const std::filesystem::path& file, const Footage& footage, const ClipSound& sound);

}  // namespace vantorel
