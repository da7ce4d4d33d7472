// What the player's desktop does for the game. The first two return at once, and false where there is no desktop.
#pragma once

#include <filesystem>
#include <string>

namespace vantorel {

struct Desktop {
    static bool Open(const std::filesystem::path& path);  // with the program that the player uses for it
    static bool Copy(const std::string& text);            // to the clipboard
    // Why the program ends: a message box, unless the log is seen in a terminal. Waits until the player has read it.
    static void Say(const std::string& title, const std::string& text);
};

}  // namespace vantorel
