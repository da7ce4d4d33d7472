// What is heard.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

namespace vantorel {

struct SoundState {
    inline static int SfxSet = 1;            // 0: made from recipes, 1: recorded
    inline static std::string MenuAmbience;  // what the title screen wants to hear, or empty
    // Told of every sound that is asked for, muted or not; whoever records clips fills it in.
    inline static std::function<void(std::string_view name, float vol)> OnSound;

    bool muted = false;

    struct Audio;
    std::shared_ptr<Audio> audio;  // what only the sound knows
};

}  // namespace vantorel
