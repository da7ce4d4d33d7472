// What the encoder makes, as a film shows it.
#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <thread>

#include "Engine/Clock.h"
#include "Engine/Film.h"
#include "Engine/Sound.h"
#include "Runtime/Clips/ClipEncoder.h"
#include "Runtime/Clips/ClipFile.h"
#include "Tests/Support/Folders.h"

namespace vantorel {

namespace {

// Times are whole microseconds. A frame is 33333 of them, so 30 frames fall 10 short of a second.
constexpr int W = 64, H = 128, RATE = 48000;
constexpr int64_t SECOND = 1'000'000, FRAME = SECOND / 30;

// Dark, with a red flash of a tenth at each full second.
bool Flash(int64_t us) { return us % SECOND < SECOND / 10; }

std::vector<uint8_t> Picture(bool red) {
    // A plane of brightness comes first, then two colour planes of a quarter the size: 8192 + 2048
    // + 2048 bytes. Each resize keeps what is there and fills just the new plane.
    std::vector<uint8_t> yuv(W * H, red ? 63 : 16);
    yuv.resize(W * H * 5 / 4, red ? 102 : 128);
    yuv.resize(W * H * 3 / 2, red ? 240 : 128);
    return yuv;
}

void Encode(ClipEncoder& encoder, int64_t from, int64_t to) {
    for (int64_t us = from; us < to; us += FRAME) {
        EXPECT_TRUE(encoder.Push(Picture(Flash(us)), us));
        encoder.CatchUp();
    }
}

// A beep with each flash.
ClipSound Beeps(int64_t from, int64_t to) {
    ClipSound sound{.start = from, .rate = RATE};
    // One step for each moment of sound, not for each sample. Four seconds times the rate is
    // 192,000,000,000 before the division, too much for 32 bits.
    for (int64_t i = 0; i < (to - from) * RATE / SECOND; ++i) {
        const double level = Flash(from + i * SECOND / RATE) ? 16000 * std::sin(i * 0.1) : 0;
        // The same level twice, for left and right.
        sound.samples.insert(sound.samples.end(), 2, static_cast<int16_t>(level));
    }
    return sound;
}

struct Moment {
    bool flash, beep;
};

// One frame of the film's time. The film's thread may need a little of ours.
Moment Watch(vantorel::Film& film) {
    Clock::Advance(1 / 30.0);
    // The film decodes on its own thread, so this waits for the next picture, but for about a
    // second at most.
    for (int i = 0; i < 500 && !film.Update(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    std::this_thread::sleep_for(std::chrono::milliseconds(2));
    // Exactly one frame's worth of sound, 1600 moments in stereo. Taking more or less would let
    // sound and picture drift apart in this test.
    std::vector<float> heard(RATE / 30 * 2);
    Sound::Mix(heard);
    float loud = 0;
    for (float sample : heard) loud = std::max(loud, std::abs(sample));
    // The picture has one colour all over, so its first pixel speaks for the rest.
    const std::span<const uint8_t> pixel = film.Picture()->Pixels().first(3);
    return {pixel[0] > 200 && pixel[1] < 40 && pixel[2]<40, loud> 0.2f};
}

}  // namespace

TEST(ClipFile, AFilmShowsFlashAndBeepTogether) {
    test::TempFolder folder;
    ClipEncoder encoder;
    ASSERT_TRUE(encoder.Start(W, H, 30, 500000, 4));
    Encode(encoder, 7 * SECOND, 13 * SECOND);
    EXPECT_FALSE(encoder.KeepBest(SECOND, 2 * SECOND)) << "long forgotten";
    // Lies within the last four seconds before 13, which the encoder was started to hold.
    ASSERT_TRUE(encoder.KeepBest(10 * SECOND, 12 * SECOND + SECOND / 2));
    const Footage best = encoder.Best();
    EXPECT_NEAR(best.Length(), 2.3, 0.2) << "it may begin up to a third of a second late";
    // The sound begins before the footage and ends after it, so the two fit together only by their
    // times.
    ASSERT_TRUE(WriteClip(folder.path / "a.mp4", best, Beeps(9 * SECOND, 13 * SECOND)));

    // Time now moves just by Clock::Advance in Watch, a frame at a call, however long the decoding
    // takes.
    Clock::SetReal(0);
    vantorel::Film film;
    film.SetMuted(false);
    film.Play(folder.path / "a.mp4");
    int flashes = 0, apart = 0;
    for (int i = 0; i < 140; ++i) {  // nearly two rounds
        const Moment now = Watch(film);
        flashes += now.flash;
        apart += now.flash != now.beep;
    }
    // A flash lasts three frames, and each round holds those at 11 s and 12 s. Two rounds make 12,
    // less one for an edge.
    EXPECT_GE(flashes, 11);
    EXPECT_LE(apart, 4) << "at most the edge of each flash";
    film.Stop();
    Clock::Release();
}

TEST(ClipFile, TheLastSecondsBeginWhereTheRunDoes) {
    ClipEncoder encoder;
    ASSERT_TRUE(encoder.Start(W, H, 30, 500000, 14));
    Encode(encoder, 0, 5 * SECOND);
    // The run begins at 6 s, so the five seconds encoded before no longer count.
    encoder.Mark(6 * SECOND);
    EXPECT_TRUE(encoder.Last(10).packets.empty());
    // A picture from before the mark is accepted but mustn't lengthen the run: the footage below
    // spans 6 s to 8 s, though ten seconds are asked for.
    EXPECT_TRUE(encoder.Push(Picture(false), 5 * SECOND)) << "was on its way";
    Encode(encoder, 6 * SECOND, 8 * SECOND);
    const Footage last = encoder.Last(10);
    ASSERT_FALSE(last.packets.empty());
    EXPECT_NEAR(last.Length(), 2, 0.1);
    EXPECT_FALSE(WriteClip("/nowhere/a.mp4", last, {}));
    // A clip that can't be written is no failure of the encoder.
    EXPECT_TRUE(encoder.Ok());
}

TEST(ClipFile, AFilmThatCantBeReadSaysSo) {
    vantorel::Film film;
    film.Play("/nowhere/a.mp4");
    // Play returns before the file is opened, so the failure shows up a little later, from the
    // film's thread.
    for (int i = 0; i < 500 && film.Failure().empty(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    EXPECT_NE(film.Failure(), "");
    EXPECT_FALSE(film.Update());
}

}  // namespace vantorel
