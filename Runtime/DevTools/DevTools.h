// The tools that run within the real game: a bot plays, and what it costs and how it ends is written down. They start
// from the command line alone; a game without switches has none of them.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/App.h"

namespace vantorel {

class Node;

struct DevTools {
    // Before the game starts: reads the switches and prepares the tool that they ask for, which then plays in a home of
    // its own. A number: the game isn't to start, and that is its exit code.
    static std::optional<int> Begin(std::vector<std::string> switches, AppOptions& options);

    // From here on the player has won every city and knows the game: all is open, nothing is explained or made easier.
    static void OpenAll();

    static Node& Host();  // a new node for a tool, which stays while levels change
    static void Append(const std::filesystem::path& file, std::string_view text);
};

}  // namespace vantorel
