#include "Tests/Support/Folders.h"

#include <cstdlib>
#include <stdexcept>

#include "Engine/Files.h"
#include "Engine/Store.h"

namespace vantorel::test {

std::filesystem::path SourceFolder() { return VANTOREL_SOURCE_DIR; }

static std::filesystem::path MakeTempFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "vantorel-test-XXXXXX").string();
    if (!mkdtemp(name.data())) throw std::runtime_error("no temporary folder");
    return name;
}

TempFolder::TempFolder() : path(MakeTempFolder()) {}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path, ignored);
}

GameHome::GameHome() { Files::UseHome(path); }

GameHome::~GameHome() {
    Store::Close();
    Files::UseHome({});
}

}  // namespace vantorel::test
