#include <gmock/gmock.h>

#include <fstream>
#include <regex>
#include <sstream>

#include "Tests/Support/Folders.h"

using namespace vantorel::test;

namespace {

struct Area {
    std::string name;
    std::vector<std::string> folders;
};

std::string Read(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// The areas from the ground up, as the build lists them.
std::vector<Area> Areas(const std::string& build) {
    const std::regex line(R"(\n\s*vantorel_area\((\w+)\s+([^)]*?)\s+USES)"), word(R"(\S+)");
    std::vector<Area> areas;
    for (std::sregex_iterator area(build.begin(), build.end(), line), end; area != end; ++area) {
        std::string folders = (*area)[2];
        areas.push_back({(*area)[1], {}});
        for (std::sregex_iterator folder(folders.begin(), folders.end(), word); folder != end; ++folder)
            areas.back().folders.push_back(folder->str());
    }
    return areas;
}

// The place of a file's area.
int AreaOf(const std::string& file, const std::vector<Area>& areas) {
    for (size_t i = 0; i < areas.size(); i++)
        for (const std::string& folder : areas[i].folders)
            if (file.starts_with(folder + "/")) return static_cast<int>(i);
    return -1;
}

}  // namespace

TEST(Areas, IncludeOnlyWhatLiesBelow) {
    const std::filesystem::path root = SourceFolder();
    const std::vector<Area> areas = Areas(Read(root / "CMakeLists.txt"));
    ASSERT_GE(areas.size(), 10u);
    const std::regex include(R"rx(\n#include "([^"]+)")rx");
    std::vector<std::string> wrong;
    int includes = 0;
    for (const char* folder : {"Engine", "Runtime"})
        for (auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            const std::string file = entry.path().lexically_relative(root), text = "\n" + Read(entry.path());
            const int area = file == "Runtime/Main.cpp" ? static_cast<int>(areas.size()) : AreaOf(file, areas);
            for (std::sregex_iterator i(text.begin(), text.end(), include), end; i != end; ++i, ++includes)
                if (AreaOf((*i)[1], areas) > area) wrong.push_back(file + " includes " + (*i)[1].str());
        }
    EXPECT_GT(includes, 500);
    EXPECT_THAT(wrong, testing::IsEmpty()) << "lower areas can't include higher ones";
}
