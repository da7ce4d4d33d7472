#include <gtest/gtest.h>

#include "Engine/Files.h"
#include "Tests/Fuzz/RunReaders.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

TEST(Corpus, EveryReaderSurvivesWhatFuzzersKept) {
    for (const auto& [name, read] : test::RUN_READERS) {
        std::vector<std::filesystem::path> inputs = Files::In(test::SourceFolder() / "Tests/Fuzz/Corpus" / name);
        EXPECT_FALSE(inputs.empty()) << name;
        for (const std::filesystem::path& input : inputs) read(*Files::Read(input));
    }
}
