// What is heard in the running game.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Sound.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/R.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/Audio.h"
#include "Runtime/Sim/Sound/MasterBus.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

float Loudest(std::span<const float> sound) {
    float loudest = 0;
    for (float sample : sound) loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

class Sounds : public testing::Test {
protected:
    Sounds() {
        Sound::SetListener([heard = heard](std::span<const float> samples, int) {
            heard->insert(heard->end(), samples.begin(), samples.end());
        });
        game.Frames(5);
        game.Record();
    }
    ~Sounds() override { Sound::SetListener({}); }
    std::vector<float> Hear(float seconds) {
        heard->clear();
        game.Seconds(seconds);
        return *heard;
    }

    std::shared_ptr<std::vector<float>> heard = std::make_shared<std::vector<float>>();
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

// What is played depends on R, and R on what is played: a changed number of draws would change every recorded run.
TEST_F(Sounds, DrawForTheirTakeAndPitchUnlessTheyAreDropped) {
    struct Case {
        const char* name;
        float away, wait;
        int draws;
    };
    Sim& sim = *Sim::I;
    int draws = 0;
    R::Trace = [&](float) { draws++; };
    for (const Case& c : {Case{"boom", 0, 1, 2},
                          {"boom", 0, 0.05f, 0},
                          {"boom", 0, 0.02f, 2},
                          {"boom", 400, 1, 0},
                          {"boom", 0, 0, 2},
                          {"star1", 0, 0, 1},
                          {"stephit", 0, 0, 0},
                          {"beam", 0, 0, 0}}) {
        Clock::Advance(c.wait);
        draws = 0;
        sim.sound.Sfx(c.name, 1, sim.cam.target + Vec3(c.away, 0, 0));
        EXPECT_EQ(draws, c.draws) << c.name << " from " << c.away << " m, after " << c.wait << " s";
    }
    draws = 0;
    sim.sound.InitAudio();
    EXPECT_EQ(draws, 227) << "as many as the recipes drew in the first level";
    R::Trace = nullptr;
}

// Else each new sound cuts another one off, and the player's blows are lost.
TEST_F(Sounds, OfTheWildestBattleLeaveRoomForTheKaijusBlows) {
    auto blow = [] {
        Sim::I->sound.Sfx("stomphit", 1);
        float loudest = 0;
        for (const SoundSource& voice : Sim::I->sound.audio->voices) {
            if (voice.Playing() && voice.Time() == 0 && voice.Clip()->name.find("stomphit") != std::string::npos)
                loudest = std::max(loudest, voice.Volume());
        }
        return loudest;
    };
    const float alone = blow();
    int full = 0;
    for (int i = 1; i <= 600; i++) {
        for (const char* name : {"boom", "crumble", "crunch", "rubble", "glass", "tinkle", "hit", "shot", "rocket"})
            Sim::I->sound.Sfx(name, 1);
        if (i % 60 == 0) {
            Sim::I->sound.Sfx("bigboom", 1);
            EXPECT_GT(blow(), 0.5f * alone);
        }
        game.Frame();
        const auto& voices = Sim::I->sound.audio->voices;
        full += std::all_of(voices.begin(), voices.end(), [](auto& voice) { return voice.Playing(); });
    }
    EXPECT_LT(full, 60);
}

TEST_F(Sounds, OfAShellAreNeverLostAmongBullets) {
    Sim& sim = *Sim::I;
    sim.StartGame(false);
    game.Seconds(3);
    for (int shell = 0; shell < 6; shell++) {
        for (int i = 0; i < 50; i++) {
            sim.kaiju.Hurt(0.1f);
            game.Frame();
        }
        sim.kaiju.Hurt(9);
        const auto& voices = sim.sound.audio->voices;
        EXPECT_TRUE(std::any_of(voices.begin(), voices.end(), [](const SoundSource& voice) {
            return voice.Playing() && voice.Time() == 0 && voice.Clip()->name.starts_with("hit");
        }));
        sim.kaiju.Heal(100);
    }
}

TEST_F(Sounds, StrikeAtTheirMomentAtAnyPitch) {
    for (int i = 0; i < 4; i++) {
        Hear(2);
        Sim::I->sound.SfxAt("railgun", 1.8f, 1);
        const std::vector<float> sound = Hear(2.2f);
        size_t strike = 2;  // where it is steepest
        for (size_t at = 2; at < sound.size(); at++) {
            if (std::abs(sound[at] - sound[at - 2]) > std::abs(sound[strike] - sound[strike - 2])) strike = at;
        }
        EXPECT_NEAR(static_cast<float>(strike) / 96000, 1.8f, 0.02f);
    }
}

TEST_F(Sounds, FallSilentWhenMutedOrPausedAndTheChoiceIsKept) {
    Sim::I->StartGame(false);
    Hear(3);
    Sim::I->sound.Sfx("roar", 1);
    EXPECT_GT(Loudest(Hear(0.5f)), 0.1f);
    Sim::I->SetPaused(true);
    Hear(0.1f);
    EXPECT_EQ(Loudest(Hear(0.5f)), 0);
    Sim::I->SetPaused(false);
    EXPECT_GT(Loudest(Hear(0.5f)), 0.1f) << "the roar goes on";
    Sim::I->sound.SetMute(true);
    Hear(0.1f);
    EXPECT_EQ(Loudest(Hear(0.5f)), 0);
    Level::LoadCity(2, false, true);
    Hear(0.2f);
    EXPECT_TRUE(Sim::I->sound.muted);
    EXPECT_EQ(Loudest(Hear(2)), 0);
    Sim::I->sound.SetMute(false);
    EXPECT_GT(Loudest(Hear(2)), 0.001f) << "the city is heard again";
}

TEST(MasterBus, EvensOutAndNeverReachesFullScale) {
    struct Case {
        float in, out;  // dB
    };
    for (const Case& c : {Case{-40, -37.95f}, {-16, -13.95f}, {-6, -5.29f}, {0, -1.35f}, {30, -0.17f}}) {
        MasterBus bus(48000);
        std::vector<float> sound(96000);
        for (size_t i = 0; i < sound.size(); i++) sound[i] = (i / 100 % 2 ? 1 : -1) * std::pow(10.0f, c.in / 20);
        bus(sound, 2);
        EXPECT_NEAR(20 * std::log10(std::abs(sound.back())), c.out, 0.1f) << c.in;
        EXPECT_LT(Loudest(sound), 0.99f);
    }
}
