// What the game itself says: warnings, rewards, the portal. Everything with a pitch is in D major, so that sounds which
// meet agree with each other.
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

constexpr float D = 587.33f;  // the D above middle C's octave

float Note(float semitones) { return D * std::pow(2.0f, semitones / 12); }

// A metal bar struck by a soft mallet.
void Bar(Samples& track, float at, float semitones, float level, float fall = 0.8f) {
    const float pitch = Note(semitones);
    Strike(track, at, {pitch, fall, level, 0, 0.0008f});
    Strike(track, at, {pitch * 1.003f, fall, 0.3f * level, 2});
    Strike(track, at, {pitch * 2.76f, 0.35f * fall, 0.35f * level});
    Strike(track, at, {pitch * 5.4f, 0.15f * fall, 0.2f * level});
    Add(track, Thump({.seconds = 0.03f, .from = 900, .to = 300, .glide = 0.005f, .fall = 0.02f, .rise = 0.0003f}), at,
        0.4f * level);
}

// Sparks of light: very high bars, softly.
void Glitter(Samples& track, Dice& dice, float from, float to, int count, float level) {
    constexpr std::array<float, 5> SCALE = {24, 26, 28, 31, 33};
    for (int i = 0; i < count; i++) {
        const float at = dice.Range(from, to), tone = SCALE[static_cast<size_t>(5 * dice.Value())];
        Strike(track, at, {Note(tone), dice.Range(0.2f, 0.6f), level * dice.Range(0.3f, 1), 0, 0.001f});
    }
}

// A held tone like a choir of reeds, its brightness opening with the level.
void Pad(Samples& track, float semitones, const Curve& level) {
    for (float detune : {0.9965f, 1.0f, 1.004f}) {
        const float step = Note(semitones) * detune / static_cast<float>(Rate);
        float phase = detune * 7;
        Filter mouth;
        float strength = 0;
        for (size_t i = 0; i < track.size(); i++) {
            if (i % 16 == 0) {
                strength = level(Seconds(i));
                mouth.Set(300 + 5000 * strength, 0.7f);
            }
            phase += step;
            track[i] += 0.33f * strength * mouth.Low(Saw(phase));
        }
    }
}

// ---- Warnings ----

Samples Beeps(std::span<const float> pitches, float pause) {
    Samples track = Silence(pause * static_cast<float>(pitches.size()) + 0.3f);
    for (size_t k = 0; k < pitches.size(); k++) {
        const bool last = k + 1 == pitches.size();
        Samples tone = Silence(0.3f);
        float phase = 0;
        for (size_t i = 0; i < tone.size(); i++) {
            const float t = Seconds(i);
            phase += pitches[k] / static_cast<float>(Rate);
            const float x =
                0.7f * std::tanh(2.5f * std::sin(TAU * phase)) + 0.4f * std::tanh(2 * std::sin(1.498f * TAU * phase));
            tone[i] = x * Smooth(0, 0.004f, t) * (last ? std::exp(-9 * t) : 1 - Smooth(0.085f, 0.12f, t));
        }
        Add(track, tone, pause * static_cast<float>(k));
    }
    return track;
}

Samples Warn(Dice&) {
    Samples track = Beeps(std::array{1174.7f, 1174.7f, 1568.0f}, 0.15f);
    Finish(track, {.place = Place::Alley, .echo = 0.08f, .push = 2, .fade = 0.15f});
    return track;
}

Samples CountDown(Dice&) {
    Samples track = Beeps(std::array{1174.7f, 1318.5f, 1174.7f, 1568.0f}, 0.2f);
    Finish(track, {.place = Place::Alley, .echo = 0.08f, .push = 2, .fade = 0.2f});
    return track;
}

// The clock's beat in the last seconds of a duel. It rings long enough to be heard through a city that falls.
Samples Tick(Dice& dice) {
    Samples track = Silence(0.4f);
    Strike(track, 0, {Note(17), 0.35f, 0.7f});
    Strike(track, 0, {Note(24), 0.3f, 0.5f});
    Strike(track, 0, {Note(36), 0.2f, 0.3f});
    Add(track, Noise(dice, {0.01f, Pass::Band, 5000, 0.8f, Fall(0.8f, 0.008f)}));
    Finish(track, {.fade = 0.1f});
    return track;
}

Samples LeadUp(Dice&) {
    Samples track = Silence(0.7f);
    Bar(track, 0, 0, 0.8f, 0.5f);
    Bar(track, 0.11f, 7, 1, 0.8f);
    Finish(track, {.place = Place::Alley, .echo = 0.08f, .push = 1, .fade = 0.3f});
    return track;
}

Samples LeadDown(Dice&) {
    Samples track = Silence(0.75f);
    Bar(track, 0, -5, 0.8f, 0.4f);
    Bar(track, 0.13f, -11, 1, 0.6f);  // the fourth below, and a half tone flat: something went wrong
    Finish(track, {.drive = 1.5f, .place = Place::Alley, .echo = 0.08f, .push = 1, .fade = 0.3f});
    return track;
}

// ---- Rewards ----

template <int NUMBER>
Samples Star(Dice& dice) {
    constexpr std::array<float, 3> TRIAD = {0, 4, 7};
    Samples track = Silence(NUMBER == 3 ? 1.8f : 1.1f);
    Bar(track, 0, TRIAD[NUMBER - 1], 1, 1);
    Bar(track, 0, TRIAD[NUMBER - 1] - 12, 0.5f, 1);
    if (NUMBER == 3) {
        Bar(track, 0.09f, 12, 0.9f, 1.5f);
        Bar(track, 0.09f, 4, 0.4f, 1.5f);
    }
    Glitter(track, dice, 0.05f, 0.3f, 4 * NUMBER, 0.12f);
    Finish(track, {.echo = 0.1f, .push = 1, .fade = 0.5f});
    return track;
}

// The bolt slides back, then the door opens on light.
Samples Unlock(Dice& dice) {
    Samples track = Silence(1.8f);
    Knock(track, dice, {0, 0.35f, 0.5f, Matter::Metal});
    Knock(track, dice, {0.09f, 0.6f, 0.6f, Matter::Metal});
    constexpr std::array<float, 4> RISE = {0, 7, 12, 16};
    for (size_t i = 0; i < RISE.size(); i++)
        Bar(track, 0.2f + 0.07f * static_cast<float>(i), RISE[i], 0.5f + 0.1f * static_cast<float>(i), 1.2f);
    Glitter(track, dice, 0.4f, 1, 12, 0.12f);
    Finish(track, {.echo = 0.12f, .push = 2, .fade = 0.6f});
    return track;
}

// A city is taken: drums, and a chord that stands.
Samples Conquer(Dice& dice) {
    Samples track = Silence(3.2f);
    for (float at : {0.0f, 0.18f, 0.36f}) {
        Add(track, Thump({.seconds = 1, .from = 130, .to = 73, .glide = 0.04f, .fall = 0.9f}), at,
            at > 0.3f ? 1.6f : 0.9f);
        Add(track, Noise(dice, {0.2f, Pass::Band, 700, 0.6f, Fall(0.5f, 0.15f)}), at);
    }
    for (float tone : {-24.0f, -12.0f, -5.0f, 0.0f, 4.0f}) Pad(track, tone, Swell(0.34f, 0.45f, 1, 2.9f, 0.5f));
    for (float tone : {12.0f, 16.0f, 19.0f}) Bar(track, 0.36f, tone, 0.5f, 2);
    Glitter(track, dice, 0.4f, 1.6f, 20, 0.15f);
    Finish(track, {.drive = 1.4f, .place = Place::City, .echo = 0.2f, .push = 3, .fade = 0.8f});
    return track;
}

// Scales turn over one after another and shine.
Samples Skin(Dice& dice) {
    Samples track = Silence(1.7f);
    for (int i = 0; i < 16; i++) {
        const float way = static_cast<float>(i) / 16;
        Knock(track, dice, {0.35f * way + dice.Range(0, 0.01f), 0.25f - 0.2f * way, 0.15f, Matter::Metal});
    }
    for (float tone : {0.0f, 4.0f, 9.0f, 14.0f}) Bar(track, 0.32f + 0.012f * tone, tone, 0.5f, 1.4f);
    Glitter(track, dice, 0.1f, 0.9f, 14, 0.14f);
    Finish(track, {.echo = 0.12f, .push = 2, .fade = 0.6f});
    return track;
}

// A name slams into the picture.
Samples NameCard(Dice& dice) {
    Samples track = Silence(2);
    Add(track, Thump({.seconds = 1.4f, .from = 140, .to = 37, .glide = 0.05f, .fall = 1.2f}), 0, 1.6f);
    Add(track, Noise(dice, {0.4f, Pass::Band, Glide(2600, 300, 0.08f), 0.6f, Fall(1.2f, 0.3f)}));
    for (float tone : {-36.0f, -29.0f, -24.0f, -12.0f}) Strike(track, 0, {Note(tone), 1.8f, 0.4f, 0, 0.004f});
    Finish(track, {.drive = 2, .echo = 0.2f, .push = 4, .fade = 0.6f});
    return track;
}

// Coins fall into a hand.
Samples Claim(Dice& dice) {
    Samples track = Silence(1.1f);
    for (int i = 0; i < 6; i++) {
        const float at = 0.05f * static_cast<float>(i) + dice.Range(0, 0.02f), pitch = dice.Range(3200, 4300);
        for (float times : {1.0f, 1.47f, 2.09f}) Strike(track, at, {pitch * times, 0.25f, 0.2f / times});
    }
    Bar(track, 0, 12, 0.5f, 0.7f);
    Bar(track, 0.12f, 19, 0.7f, 0.9f);
    Finish(track, {.place = Place::Alley, .echo = 0.08f, .push = 2, .fade = 0.4f});
    return track;
}

// Confirms every choice, hundreds of times a day: short and dry.
Samples Route(Dice&) {
    Samples track = Silence(0.3f);
    Bar(track, 0, 0, 0.6f, 0.16f);
    Bar(track, 0.05f, 7, 0.8f, 0.24f);
    Finish(track, {});
    return track;
}

// ---- Power ----

Samples PowerUp(Dice& dice) {
    Samples track = Silence(1.6f);
    constexpr std::array<float, 5> RISE = {-12, -5, 0, 4, 7};
    for (size_t i = 0; i < RISE.size(); i++) {
        const float at = 0.08f * static_cast<float>(i);
        Pad(track, RISE[i], Swell(at, at + 0.06f, 0.6f, 1.5f, 0.5f));
        Bar(track, at, RISE[i] + 12, 0.4f, 1);
    }
    Add(track, Noise(dice, {0.6f, Pass::Band, [](float t) { return 500 + 6000 * t; }, 1.2f,
                            Swell(0, 0.4f, 0.42f, 0.6f, 0.6f)}));
    Finish(track, {.drive = 1.4f, .echo = 0.12f, .push = 3, .fade = 0.5f});
    return track;
}

// Air is drawn in from all sides until the gate stands open and sounds.
constexpr float OPEN = 0.9f;
Samples Portal(Dice& dice) {
    Samples track = Silence(3.6f);
    const Curve suction = [](float t) { return t < OPEN ? std::pow(t / OPEN, 2.0f) : std::exp(-(t - OPEN) * 5); };
    Add(track,
        Noise(dice, {2, Pass::Band, [](float t) { return 250 + 2600 * std::pow(std::min(t, OPEN) / OPEN, 2.0f); }, 1.4f,
                     suction}),
        0, 1.5f);
    Add(track, Thump({.seconds = 1.6f, .from = 150, .to = 36.7f, .glide = 0.08f, .fall = 1.5f}), OPEN, 1.4f);
    for (float tone : {-24.0f, -17.0f, -12.0f, -5.0f, 2.0f})
        Pad(track, tone, Swell(0.6f, OPEN + 0.05f, 1.6f, 3.4f, 0.6f));
    Glitter(track, dice, OPEN, 2.4f, 24, 0.12f);
    Finish(track, {.drive = 1.5f, .place = Place::City, .echo = 0.25f, .push = 3, .fade = 0.8f});
    return track;
}

// The kaiju shrinks to a point, and the gate swallows it.
constexpr float SWALLOWED = 0.72f;
Samples Vanish(Dice& dice) {
    Samples track = Silence(1.9f);
    const Curve pull = [](float t) { return t < SWALLOWED ? std::pow(t / SWALLOWED, 2.5f) : 0; };
    Add(track, Noise(dice, {SWALLOWED, Pass::Band, Glide(4200, 500, 0.35f), 1.6f, pull}));
    Add(track, Thump({.seconds = 0.5f, .from = 900, .to = 73, .glide = 0.05f, .fall = 0.45f}), SWALLOWED - 0.02f, 1.6f);
    Add(track, Noise(dice, {0.05f, Pass::High, 1200, 0.7f, Fall(1, 0.04f)}), SWALLOWED);
    Glitter(track, dice, SWALLOWED, SWALLOWED + 0.5f, 14, 0.2f);
    Finish(track, {.drive = 1.4f, .place = Place::City, .echo = 0.2f, .push = 3, .fade = 0.6f});
    return track;
}

// The arena's wall: a hum that lights up where it is touched.
Samples Field(Dice& dice) {
    Samples track = Silence(0.9f);
    const float bend = dice.Range(0.97f, 1.03f);
    for (float pitch : {73.4f, 110.0f, 146.8f, 220.3f, 440.9f}) {
        float phase = dice.Value();
        for (size_t i = 0; i < track.size(); i++) {
            const float t = Seconds(i);
            phase += bend * pitch / static_cast<float>(Rate);
            track[i] += 0.3f * std::tanh(3 * std::sin(TAU * phase)) * (0.75f + 0.25f * std::sin(TAU * 23 * t)) *
                        Smooth(0, 0.015f, t) * std::exp(-3.5f * t);
        }
    }
    for (int i = 0; i < 14; i++) {
        const float early = dice.Value();
        Add(track, Noise(dice, {0.012f, Pass::High, 3000, 0.7f, Fall(1.2f - early, 0.008f)}), 0.4f * early * early);
    }
    Finish(track, {.place = Place::Alley, .echo = 0.1f, .push = 3, .fade = 0.3f});
    return track;
}

}  // namespace

std::span<const Recipe> Notes() {
    static constexpr Recipe NOTES[] = {
        {"warn", 1, Warn},
        {"countdown", 1, CountDown},
        {"tick", 1, Tick},
        {"leadup", 1, LeadUp},
        {"leaddown", 1, LeadDown},
        {"star1", 1, Star<1>},
        {"star2", 1, Star<2>},
        {"star3", 1, Star<3>},
        {"unlock", 1, Unlock},
        {"conquer", 1, Conquer},
        {"skin", 1, Skin},
        {"namecard", 1, NameCard},
        {"claim", 1, Claim},
        {"route", 1, Route},
        {"powerup", 1, PowerUp},
        {"portal", 1, Portal},
        {"vanish", 1, Vanish, SWALLOWED},
        {"field", 4, Field},
    };
    return NOTES;
}

}  // namespace vantorel::foley
