// Sound as a WAV file, for tools and tests: 16 bits a sample, those of one moment side by side.
#pragma once

#include <algorithm>
#include <cmath>
#include <span>
#include <string_view>

#include "Engine/Bytes.h"

namespace vantorel {

inline Bytes WaveFile(std::span<const float> samples, int channels, int rate) {
    Bytes file;
    const auto put = [&](size_t value, int count) {
        for (int i = 0; i < count; i++) file.push_back(static_cast<uint8_t>(value >> (8 * i)));
    };
    const auto text = [&](std::string_view word) { file.insert(file.end(), word.begin(), word.end()); };
    const size_t moment = 2 * static_cast<size_t>(channels), length = 2 * samples.size();
    file.reserve(44 + length);
    text("RIFF");
    put(36 + length, 4);
    text("WAVEfmt ");
    put(16, 4);
    put(1, 2);  // plain numbers
    put(channels, 2);
    put(rate, 4);
    put(rate * moment, 4);
    put(moment, 2);
    put(16, 2);
    text("data");
    put(length, 4);
    for (float sample : samples) put(static_cast<size_t>(std::lrint(32767 * std::clamp(sample, -1.0f, 1.0f))), 2);
    return file;
}

}  // namespace vantorel
