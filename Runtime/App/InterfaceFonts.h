// The game's own fonts, by the names under which the interface asks for them.
#pragma once

#include <filesystem>
#include <vector>

#include "Engine/Text/FontAsset.h"

namespace vantorel {

struct InterfaceFonts {
    // Where the set-up has put our fonts. Empty on machines without npm, and in tests that see what those show.
    static std::filesystem::path Folder;

    // Read on the first call and kept. Where a font isn't on this machine its nearest relative bears its name; without
    // any, the list lacks it, and texts show in the machine's usual font. Each is said once.
    static const std::vector<FontRef>& All();
};

}  // namespace vantorel
