// Fonts for the characters that the interface's own lack: Japanese, Korean and Traditional Chinese, from the system.
#pragma once

#include <string>
#include <string_view>

#include "Engine/Task.h"
#include "Engine/Text/FontAsset.h"

namespace vantorel {

struct LocFonts {
    // Gives every font of the interface the fallbacks of a language in place of those of the last. Called when the
    // language is chosen, and again when the interface has loaded its fonts.
    static void Apply(std::string_view code);

    // The system's font of a language, bold under heavy letters; none when it isn't installed or not needed.
    static FontRef Fallback(std::string_view code, bool heavy);

    // Draws characters a few a frame, so that the first texts don't stall.
    static Task<void> Preload(std::string chars);
};

}  // namespace vantorel
