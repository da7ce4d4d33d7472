// The sets of fonts that players have: ours, and on machines without npm their relatives from Debian, whose letters are
// wider. Tests of where texts lie run with each that this machine has:
//
//     class Places : public testing::TestWithParam<std::filesystem::path> {
//         test::Fonts fonts{GetParam()};  // before the game
//     INSTANTIATE_TEST_SUITE_P(Fonts, Places, testing::ValuesIn(test::FontFolders()));
#pragma once

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

#include "Runtime/App/InterfaceFonts.h"

namespace vantorel::test {

// What InterfaceFonts::Folder is with each set.
inline std::vector<std::filesystem::path> FontFolders() {
    if (InterfaceFonts::Folder.empty()) return {{}};
    return {InterfaceFonts::Folder, {}};
}

// For the end of a test's name.
inline std::string FontsName(const std::filesystem::path& folder) { return folder.empty() ? "_DebiansFonts" : ""; }

// The game shows these as long as the object lives.
class Fonts {
public:
    explicit Fonts(std::filesystem::path folder) : before(std::exchange(InterfaceFonts::Folder, std::move(folder))) {}
    ~Fonts() { InterfaceFonts::Folder = before; }
    Fonts(const Fonts&) = delete;
    Fonts& operator=(const Fonts&) = delete;

private:
    const std::filesystem::path before;
};

}  // namespace vantorel::test
