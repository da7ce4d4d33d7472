// Fonts for characters that the interface's own lack: Japanese, Korean and Traditional Chinese, from the system.
#pragma once

#include <string>
#include <string_view>

#include "Engine/Routine.h"

namespace vantorel {

struct LocFonts {
    // Gives every interface font the fallbacks of a language, in place of those of the last.
    static void Apply(std::string_view code);
    // Draws the characters a few a frame, so that the first texts don't stall.
    static Routine Preload(std::string chars);
};

}  // namespace vantorel
