#include "Engine/Files.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <string>

#include "Tests/Support/Folders.h"

using namespace vantorel;

TEST(Files, SharedOnesLieWhereTheDesktopKeepsPictures) {
    const test::TempFolder home;
    const char* own = std::getenv("HOME");
    const std::string before = own ? own : "/";
    setenv("HOME", home.path.c_str(), 1);
    for (const char* variable : {"XDG_CONFIG_HOME", "XDG_PICTURES_DIR", "VANTOREL_HOME"}) unsetenv(variable);
    EXPECT_EQ(Files::Share(), home.path / "Pictures/vantorel");
    Files::Write(home.path / ".config/user-dirs.dirs", "# names\nXDG_PICTURES_DIR=\"$HOME/Bilder\"\n");
    EXPECT_EQ(Files::Share(), home.path / "Bilder/vantorel");
    setenv("HOME", before.c_str(), 1);
}
