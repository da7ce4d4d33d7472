// Fonts for characters that the interface's own lack: Japanese, Korean and Traditional Chinese, from the system.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "Engine/Routine.h"
#include "Engine/Text/FontAsset.h"

namespace vantorel {

struct LocFonts {
    // The interface's fonts, and the weight of fallback that each takes.
    struct Under {
        std::string_view font, weight;
    };
    static constexpr Under UNDER[] = {
        {"BigShouldersDisplay-Black SDF", "heavy"},    {"BigShouldersDisplay-ExtraBold SDF", "heavy"},
        {"BigShouldersDisplay-SemiBold SDF", "heavy"}, {"Courier10Pitch-Bold SDF", "text"},
        {"LibreFranklin-SemiBold SDF", "text"},        {"LibreFranklin-Medium SDF", "text"},
    };
    // Families to try for a language, in order; none for one that needs no fallback.
    static const std::vector<std::string>& OS(std::string_view code);

    // Gives every interface font the fallbacks of a language, in place of those of the last.
    static void Apply(std::string_view code);
    // The font made for a language and weight, and the system's own; none where the machine lacks it.
    static FontRef Asset(std::string_view code, std::string_view weight);
    static FontRef OsFont(std::string_view code);
    // Every font has the fallbacks that it began with.
    static void Restore();
    // Draws the characters a few a frame, so that the first texts don't stall.
    static Routine Preload(std::string chars);
};

}  // namespace vantorel
