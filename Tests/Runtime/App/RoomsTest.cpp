#include <gmock/gmock.h>

#include <fstream>
#include <regex>
#include <sstream>

#include "Tests/Support/Folders.h"

using namespace vantorel::test;

namespace {

struct Room {
    std::string name;
    std::vector<std::string> folders;
};

std::string Read(const std::filesystem::path& file) {
    std::stringstream text;
    text << std::ifstream(file).rdbuf();
    return text.str();
}

// The rooms of the house from the ground up, as the build lists them.
std::vector<Room> Rooms(const std::string& build) {
    const std::regex line(R"(\n\s*vantorel_room\((\w+)\s+([^)]*?)\s+USES)"), word(R"(\S+)");
    std::vector<Room> rooms;
    for (std::sregex_iterator room(build.begin(), build.end(), line), end; room != end; ++room) {
        std::string folders = (*room)[2];
        rooms.push_back({(*room)[1], {}});
        for (std::sregex_iterator folder(folders.begin(), folders.end(), word); folder != end; ++folder)
            rooms.back().folders.push_back(folder->str());
    }
    return rooms;
}

// The place of a file's room; a folder within another room's folder counts for itself.
int RoomOf(const std::string& file, const std::vector<Room>& rooms) {
    int found = -1;
    size_t longest = 0;
    for (size_t i = 0; i < rooms.size(); i++)
        for (const std::string& folder : rooms[i].folders)
            if (file.starts_with(folder + "/") && folder.size() > longest) {
                found = static_cast<int>(i);
                longest = folder.size();
            }
    return found;
}

}  // namespace

TEST(Rooms, IncludeOnlyWhatLiesBelow) {
    const std::filesystem::path root = SourceFolder();
    const std::vector<Room> rooms = Rooms(Read(root / "CMakeLists.txt"));
    ASSERT_GE(rooms.size(), 10u);
    const std::regex include(R"rx(\n#include "([^"]+)")rx");
    std::vector<std::string> wrong;
    int includes = 0;
    for (const char* folder : {"Engine", "Runtime"})
        for (auto& entry : std::filesystem::recursive_directory_iterator(root / folder)) {
            if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
            const std::string file = entry.path().lexically_relative(root), text = "\n" + Read(entry.path());
            const int room = file == "Runtime/App/Main.cpp" ? static_cast<int>(rooms.size()) : RoomOf(file, rooms);
            for (std::sregex_iterator i(text.begin(), text.end(), include), end; i != end; ++i, ++includes)
                if (RoomOf((*i)[1], rooms) > room) wrong.push_back(file + " includes " + (*i)[1].str());
        }
    EXPECT_GT(includes, 500);
    EXPECT_THAT(wrong, testing::IsEmpty()) << "lower rooms can't include higher ones";
}
