// What the player's desktop does for the game. Both return at once, and false where there is no desktop.
#pragma once

#include <filesystem>
#include <string>

namespace vantorel {

struct Desktop {
    static bool Open(const std::filesystem::path& path);  // with the program that the player uses for it
    static bool Copy(const std::string& text);            // to the clipboard
};

}  // namespace vantorel
