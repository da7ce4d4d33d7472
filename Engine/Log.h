// One line of text for whoever runs the game. Lines begin with their topic in brackets: "[online] off: …".
#pragma once

#include <string_view>

namespace vantorel {

struct Log {
    static void Info(std::string_view line);
    static void Error(std::string_view line);
};

}  // namespace vantorel
