// The rendered sounds: every name that the game asks for is there, and none of them clicks or cracks.
#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <regex>
#include <set>

#include "Engine/Files.h"
#include "Engine/Resources.h"
#include "Engine/Sound.h"
#include "Runtime/City/City.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

namespace {

// All texts in what stands between `Sfx(` and its first comma: sim.Sfx(wet ? "splash" : "stomp", 1, p).
std::set<std::string> AskedFor() {
    const std::regex call(R"(\bSfx(At)?\(([^,;]*"[^,;]*)[,;)])"), text(R"re("(\w+)"( \+)?)re");
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(test::SourceFolder() / "Runtime")) {
        if (entry.path().extension() != ".cpp") continue;
        const std::string source = *Files::ReadText(entry.path());
        for (std::sregex_iterator i(source.begin(), source.end(), call), end; i != end; ++i) {
            const std::string argument = (*i)[2];
            for (std::sregex_iterator k(argument.begin(), argument.end(), text); k != end; ++k)
                names.insert((*k)[1].str() + ((*k)[2].matched ? "1" : ""));  // "podload" + a number
        }
    }
    for (const RegionDef& region : City::Regions())
        for (const char* layout : {"_city", "_rural"}) names.insert("amb_" + std::string(region.key) + layout);
    names.insert({"heli", "alarm", "liftloop"});
    return names;
}

}  // namespace

TEST(SoundFiles, EverySoundThatTheGameAsksForIsThere) {
    std::set<std::string> asked = AskedFor();
    EXPECT_GT(asked.size(), 50u);
    // The first only plays from the set that is made at run time, the others are "rocket", "whoosh" and "hit".
    for (const char* name : {"liftrise", "spinelaunch", "spinewhoosh", "hurt", "refused"}) asked.erase(name);
    for (const std::string& name : asked) EXPECT_FALSE(Resources::File("Sfx/" + name + "_1").empty()) << name;
}

TEST(SoundFiles, NoneIsCutOffAtFullScaleOrClicksAtItsEnds) {
    for (const std::string& name : Resources::In("Sfx")) {
        const SoundClipRef clip = Resources::Sound(name);
        ASSERT_TRUE(clip) << name;
        float loudest = 0;
        double steps = 0;
        for (size_t i = 0; i < clip->samples.size(); i++) {
            loudest = std::max(loudest, std::abs(clip->samples[i]));
            const size_t before = i - clip->channels;
            if (before < i) steps += std::pow(clip->samples[i] - clip->samples[before], 2);
        }
        EXPECT_GT(loudest, 0.02f) << name;
        EXPECT_LT(loudest, 0.95f) << name;
        const size_t last = clip->samples.size() - clip->channels;
        if (clip->channels == 2) {
            // A loop goes on at its beginning as it goes on anywhere.
            const double usual = std::sqrt(steps / static_cast<double>(last));
            for (size_t ear : {0, 1})
                EXPECT_LT(std::abs(clip->samples[ear] - clip->samples[last + ear]), 5 * usual) << name;
        } else {
            EXPECT_LT(std::abs(clip->samples[0]) + std::abs(clip->samples[last]), 0.001f) << name;
        }
    }
}
