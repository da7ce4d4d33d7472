#include "Engine/Sound.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <cstring>
#include <numbers>
#include <thread>

#include "Engine/Files.h"
#include "Tests/Support/Folders.h"

using namespace vantorel;

namespace {

// Sine of 0.5 at 440 Hz.
SoundClipRef Tone(float seconds, int rate = 48000, int channels = 1) {
    auto clip = std::make_shared<SoundClip>();
    clip->rate = rate;
    clip->channels = channels;
    for (int i = 0; i < std::lround(seconds * static_cast<float>(rate)); i++) {
        double sample = 0.5 * std::sin(2 * std::numbers::pi * 440 * i / rate);
        clip->samples.insert(clip->samples.end(), channels, static_cast<float>(sample));
    }
    return clip;
}

// What the left ear hears for so long.
std::vector<float> Hear(float seconds) {
    std::vector<float> heard;
    while (heard.size() < static_cast<size_t>(seconds * 48000)) {
        float block[2 * 480];
        Sound::Mix(block);
        for (int i = 0; i < 480; i++) heard.push_back(block[2 * i]);
    }
    return heard;
}

float Loudest(std::span<const float> sound) {
    float loudest = 0;
    for (float sample : sound) loudest = std::max(loudest, std::abs(sample));
    return loudest;
}

// From how often the sound rises through zero.
float Frequency(std::span<const float> sound) {
    int first = -1, last = 0, count = -1;
    for (int i = 1; i < static_cast<int>(sound.size()); i++) {
        if (sound[i - 1] >= 0 || sound[i] < 0) continue;
        if (first < 0) first = i;
        last = i;
        count++;
    }
    return 48000.0f * static_cast<float>(count) / static_cast<float>(last - first);
}

// The largest step between neighbouring samples, as a share of the largest step of the tone itself: a click is above 1.
float Click(std::span<const float> sound) {
    float largest = 0;
    for (size_t i = 1; i < sound.size(); i++) largest = std::max(largest, std::abs(sound[i] - sound[i - 1]));
    return largest / (0.5f * 2 * std::numbers::pi_v<float> * 440 / 48000);
}

struct SoundTest : testing::Test {
    // What a test stopped still fades out.
    void TearDown() override { Hear(0.05f); }
};

}  // namespace

TEST_F(SoundTest, PlaysAClipExactlyAndThenEnds) {
    SoundSource source;
    SoundClipRef clip = Tone(0.1f);
    source.SetClip(clip);
    EXPECT_FALSE(source.Playing());
    source.SetVolume(0.5f);
    source.Play();
    EXPECT_TRUE(source.Playing());
    std::vector<float> heard = Hear(0.05f);
    for (size_t i = 0; i < heard.size(); i++) ASSERT_FLOAT_EQ(heard[i], clip->samples[i] * 0.5f);
    EXPECT_NEAR(source.Time(), 0.05f, 0.001f);
    Hear(0.06f);
    EXPECT_FALSE(source.Playing());
    EXPECT_LT(Loudest(Hear(0.05f)), 1e-3f);
}

TEST_F(SoundTest, PitchAndRateChangeTheTone) {
    SoundSource source;
    source.SetClip(Tone(0.5f, 24000, 2));
    source.Play();
    std::vector<float> plain = Hear(0.1f);
    EXPECT_NEAR(Frequency(plain), 440, 2);
    EXPECT_NEAR(Loudest(plain), 0.5f, 0.01f);
    source.SetPitch(1.5f);
    Hear(0.01f);
    EXPECT_NEAR(Frequency(Hear(0.1f)), 660, 2);
}

TEST_F(SoundTest, LoopsSeeksWaitsAndStopsWithoutAClick) {
    SoundSource source;
    source.SetClip(Tone(0.05f));  // 22 whole waves
    source.SetLoop(true);
    source.Play(0.02f, 0.1f);
    EXPECT_TRUE(source.Playing());
    EXPECT_FLOAT_EQ(source.Time(), 0.02f);
    EXPECT_EQ(Loudest(Hear(0.1f)), 0) << "it waits";
    Hear(0.01f);
    std::vector<float> heard = Hear(0.2f);
    source.Seek(0.0313f);
    EXPECT_FLOAT_EQ(source.Time(), 0.0313f);
    for (float sample : Hear(0.03f)) heard.push_back(sample);
    source.Stop();
    EXPECT_FALSE(source.Playing());
    EXPECT_EQ(source.Time(), 0);
    for (float sample : Hear(0.03f)) heard.push_back(sample);
    EXPECT_LT(Click(heard), 1.5f);
    EXPECT_NEAR(heard.back(), 0, 1e-5f);
}

TEST_F(SoundTest, PauseSilencesAllButWhatPlaysThroughIt) {
    int blocks = 0;
    auto loudest = std::make_shared<float>(0.0f);
    Sound::SetFilter([](std::span<float> samples, int) {
        for (float& sample : samples) sample *= 0.5f;
    });
    Sound::SetListener([loudest, &blocks](std::span<const float> samples, int channels) {
        EXPECT_EQ(channels, 2);
        *loudest = Loudest(samples);
        blocks++;
    });
    SoundSource game, film;
    game.SetClip(Tone(1));
    game.Play();
    Hear(0.1f);
    EXPECT_NEAR(*loudest, 0.25f, 0.01f) << "the listener hears the filtered mix";
    Sound::SetPaused(true);
    Hear(0.1f);
    float time = game.Time();
    blocks = 0;
    Hear(0.1f);
    EXPECT_EQ(blocks, 10);
    EXPECT_EQ(*loudest, 0);
    EXPECT_TRUE(game.Playing());
    EXPECT_EQ(game.Time(), time);
    film.SetPlaysWhilePaused(true);
    film.SetClip(Tone(1));
    film.Play();
    Hear(0.1f);
    EXPECT_NEAR(*loudest, 0.25f, 0.01f);
    Sound::SetPaused(false);
    Hear(0.1f);
    EXPECT_GT(game.Time(), time);
    Sound::SetFilter({});
    Sound::SetListener({});
    EXPECT_EQ(loudest.use_count(), 1) << "what a listener held is free again";
}

TEST_F(SoundTest, PlaysAStreamWhileItIsFilled) {
    auto stream = std::make_shared<SoundStream>(24000, 1, 1.0f);
    SoundClipRef tone = Tone(2, 24000);
    SoundSource source;
    source.SetStream(stream);
    source.Play();
    EXPECT_EQ(Loudest(Hear(0.05f)), 0) << "nothing is there yet";
    std::vector<float> heard;
    for (size_t at = 0; at < 24000; at += 2400) {
        EXPECT_EQ(stream->Write(std::span(tone->samples).subspan(at, 2400)), 2400u);
        for (float sample : Hear(0.09f)) heard.push_back(sample);
    }
    EXPECT_NEAR(Frequency(heard), 440, 2);
    EXPECT_LT(Click(heard), 1.5f);
    EXPECT_NEAR(stream->Played(), 0.9, 0.02);
    EXPECT_LT(stream->Write(tone->samples), tone->samples.size()) << "full";
    Hear(1.2f);
    EXPECT_TRUE(source.Playing()) << "more may come";
}

// With a device (here one that throws the sound away) the mix runs on by itself.
TEST_F(SoundTest, AStalledGameIsNotHeard) {
    auto record = std::make_shared<SoundRecord>(2, 48000);
    Sound::SetListener([record](std::span<const float> samples, int) { record->Write(samples, 0); });
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Sound::Start();
    SoundSource source;
    source.SetClip(Tone(0.05f));
    source.SetLoop(true);
    source.Play();
    for (int i = 0; i < 500 && record->Last().frames < 14400; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    uint64_t end = record->Last().frames;
    Sound::Stop();
    Sound::SetListener({});
    ASSERT_GE(end, 14400u);
    std::vector<float> stereo = *record->Read(end - 9600, end), left;
    for (size_t i = 0; i < stereo.size(); i += 2) left.push_back(stereo[i]);
    EXPECT_NEAR(Frequency(left), 440, 2);
    EXPECT_LT(Click(left), 1.1f);
    EXPECT_TRUE(source.Playing());
}

TEST_F(SoundTest, ARecordIsReadWhileItIsWritten) {
    SoundRecord record(1, 100'000);
    std::atomic<bool> done = false;
    std::thread writer([&] {
        std::vector<float> block(500);
        for (int n = 0; n < 16'000'000; n += 500) {
            for (int i = 0; i < 500; i++) block[i] = static_cast<float>(n + i);
            record.Write(block, n + 500);
        }
        done = true;
    });
    int read = 0;
    while (!done) {
        SoundRecord::End end = record.Last();
        ASSERT_EQ(end.time, static_cast<int64_t>(end.frames));
        if (end.frames < 6000) continue;
        std::optional<std::vector<float>> part = record.Read(end.frames - 6000, end.frames);
        if (!part) continue;  // overtaken
        read++;
        for (int i = 0; i < 6000; i++) ASSERT_EQ((*part)[i], static_cast<float>(end.frames - 6000 + i));
    }
    writer.join();
    EXPECT_GT(read, 0);
    EXPECT_FALSE(record.Read(15'880'000, 15'881'000)) << "gone";
    EXPECT_FALSE(record.Read(15'999'000, 16'000'001)) << "not there yet";
}

TEST_F(SoundTest, ReadsFiles) {
    std::string wav(
        "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\x3e\0\0\0\x7d\0\0\2\0\x10\0data\x08\0\0\0\0\0\0\x40\0\x80\0\0",
        52);
    SoundClipRef clip = SoundClip::Decode(ViewOf(wav), "boom_1");
    ASSERT_TRUE(clip);
    EXPECT_EQ(clip->name, "boom_1");
    EXPECT_EQ(clip->rate, 16000);
    EXPECT_EQ(clip->samples, (std::vector<float>{0, 0.5f, -1, 0}));

    struct Case {
        const char* file;
        int rate, channels;
        float length;
    };
    for (const Case& c : {Case{"tone.flac", 24000, 2, 0.05f}, Case{"tone.ogg", 48000, 1, 0.1f}}) {
        Bytes file = *Files::Read(test::SourceFolder() / "Tests" / "Engine" / "Data" / c.file);
        clip = SoundClip::Decode(file, c.file);
        ASSERT_TRUE(clip) << c.file;
        EXPECT_EQ(clip->rate, c.rate);
        EXPECT_EQ(clip->channels, c.channels);
        EXPECT_NEAR(clip->Length(), c.length, 0.003f) << c.file;
        EXPECT_NEAR(Loudest(clip->samples), 0.5f, 0.06f) << c.file;
        EXPECT_FALSE(SoundClip::Decode(ByteView(file).first(100), "cut"));
    }
    EXPECT_FALSE(SoundClip::Decode(ViewOf("no sound at all, just words that go on for a while"), ""));
}
