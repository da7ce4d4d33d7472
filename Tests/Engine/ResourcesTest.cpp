#include "Engine/Resources.h"

#include <gtest/gtest.h>

#include "Engine/Files.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

TEST(Resources, AreFoundByNameWithAndWithoutEnding) {
    test::TempFolder folder;
    Files::Write(folder.path / "TestKit" / "b_1.txt", "one");
    Files::Write(folder.path / "TestKit" / "a.txt", "two");
    Files::Write(folder.path / "TestKit" / "deep" / "dot.png", Image(2, 1, {9, 8, 7, 255}).Png());
    Resources::AddFolder(folder.path);

    EXPECT_EQ(Resources::Text("TestKit/b_1"), "one");
    EXPECT_EQ(Resources::Text("TestKit/a.txt"), "two");
    EXPECT_FALSE(Resources::Text("TestKit/b"));
    EXPECT_FALSE(Resources::Data("TestKit"));
    EXPECT_EQ(Resources::Picture("TestKit/deep/dot")->At(1, 0)[2], 7);
    EXPECT_EQ(Resources::In("TestKit"),
              (std::vector<std::string>{"TestKit/a.txt", "TestKit/b_1.txt", "TestKit/deep/dot.png"}));
}
