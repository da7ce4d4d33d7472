// One line of text for whoever runs the game. Lines begin with their topic in brackets: "[online] off: …".
#pragma once

#include <string>
#include <string_view>

namespace vantorel {

struct Log {
    static void Info(std::string_view line);
    static void Error(std::string_view line);
    // The last error that this thread wrote, without its topic: for who started the game by an icon and sees no log.
    static std::string LastError();
};

}  // namespace vantorel
