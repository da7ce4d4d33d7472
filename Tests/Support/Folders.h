// Folders for tests: where the sources lie, and fresh empty ones that vanish with the object.
#pragma once

#include <filesystem>

namespace vantorel::test {

std::filesystem::path SourceFolder();

class TempFolder {
public:
    TempFolder();
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    const std::filesystem::path path;
};

// Where the game keeps the player's data while this lives. A test has it before its game, which saves as it ends.
struct GameHome : TempFolder {
    GameHome();
    ~GameHome();
};

}  // namespace vantorel::test
