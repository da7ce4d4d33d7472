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

}  // namespace vantorel::test
