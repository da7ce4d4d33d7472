#include "Tests/Support/DrawOrder.h"

#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "Tests/Support/Folders.h"

using namespace vantorel::test;

TEST(DrawOrder, KnowsWhatTheCompilerMayReorder) {
    struct {
        const char* code;
        bool ordered;
    } const cases[] = {
        {"Vec2 p(R::Value(), R::Value());", false},
        {"float x = R::Value() - R::Value();", false},
        {"Put(R::Chance(p) && on, R::Value());", false},
        {"table[R::Int(3)] = R::Value();", false},
        {"float x = (a ? R::Value() : b) + R::Value();", false},
        {"auto jitter = [&] { return R::Value() - 0.5f; }; Vec2 p(jitter(), jitter());", false},
        {"float Deep() { return Jitter(); } float Jitter() { return R::Value(); } Vec2 p = At(Deep(), R::Value());",
         false},

        {"Vec2 p{R::Value(), R::Value()};", true},
        {"float x = R::Value(), z = R::Value();", true},
        {"if (R::Chance(0.5f) && R::Chance(0.1f)) x = R::Value(); else x = R::Value() * 2;", true},
        {"float x = R::Chance(p) ? R::Range(1, 2) : R::Range(3, 4);", true},
        {"for (int i = R::Int(3); i < n; ++i) { x = R::Value(); y = R::Value(); }", true},
        {"float Jitter(float x) { return x * R::Value(); } y = Jitter(R::Value());", true},
        {"Each(R::Int(3), [&] { x = R::Value(); });", true},
        {"// Vec2 p(R::Value(), R::Value());\nLog(\"R::Value() + R::Value()\");", true},
    };
    for (auto& c : cases) {
        std::string code = std::string("void F() { ") + c.code + " }";
        EXPECT_EQ(FindUnorderedDraws({{"file", code}}).empty(), c.ordered) << c.code;
    }
}

TEST(DrawOrder, IsFixedInTheWholeGame) {
    std::vector<SourceFile> files;
    for (auto& entry : std::filesystem::recursive_directory_iterator(SourceFolder() / "Runtime")) {
        if (entry.path().extension() != ".h" && entry.path().extension() != ".cpp") continue;
        std::stringstream text;
        text << std::ifstream(entry.path()).rdbuf();
        files.push_back({entry.path().lexically_relative(SourceFolder()), text.str()});
    }
    ASSERT_FALSE(files.empty());
    EXPECT_THAT(FindUnorderedDraws(files), testing::IsEmpty());
}
