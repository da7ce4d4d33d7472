// Throats, wings and blows.
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

// Two octaves below the voice the chest trembles.
void AddChest(Samples& track, float level) {
    Samples chest = track;
    for (float& sample : chest) sample = std::abs(sample) - 0.3f;
    Cut(chest, Pass::Low, 75);
    Cut(chest, Pass::High, 30);
    Normalize(chest, level);
    Add(track, chest);
}

// Two surges of breath; where they are strongest the voice breaks. Above the chest's voice cries a second, narrower
// one.
Samples Roar(Dice& dice) {
    const float size = dice.Range(0.84f, 1.04f), pause = dice.Range(0.6f, 0.95f), second = dice.Range(0.25f, 0.6f);
    const float haste = dice.Range(0.95f, 1.5f), tune = dice.Range(0.75f, 1.25f), late = dice.Range(0, 0.4f);
    const Throat chest = {
        .seconds = 3,
        .breath =
            [=](float t) {
                t *= haste;
                const float first = Smooth(0, 0.16f, t) * (1 - 0.45f * Smooth(pause, pause + 0.25f, t));
                return (first + second * Smooth(pause + 0.2f, pause + 0.5f, t)) * (1 - Smooth(1.7f, 2.7f, t));
            },
        .jaw = Swell(0.02f, 0.4f, 1.3f / haste, 2.7f / haste),
        .pitch = [=](float t) { return 54 + 66 * Smooth(0, 0.4f, t) - 62 * Smooth(0.9f, 2.6f, haste * t); },
        .size = size,
        .hoarse = 0.45f,
    };
    const Throat cry = {
        .seconds = 3,
        .breath = Swell(late, late + 0.3f, 0.9f / haste, 2.2f / haste, 0.6f),
        .jaw = chest.jaw,
        .pitch =
            [=](float t) {
                return tune * (230 + 190 * Smooth(late, late + 0.5f, t) - 260 * Smooth(0.8f, 2.4f, haste * t));
            },
        .size = 1.25f,
        .hoarse = 0.4f,
    };
    Samples track = Voice(dice, chest), above = Voice(dice, cry);
    Normalize(track);
    Normalize(above, dice.Range(0.25f, 0.5f));
    Add(track, above);
    Drive(track, 2);
    AddChest(track, 0.5f);
    Finish(track, {.echo = 0.2f, .seconds = 3.3f, .push = 4, .fade = 0.5f});
    return track;
}

// A throat of bronze: higher, and it rings.
Samples LionRoar(Dice& dice) {
    constexpr std::array<float, 4> BRONZE = {311, 523, 842, 1360};
    const float size = dice.Range(0.9f, 1.04f), second = dice.Range(0.45f, 0.65f);
    const Throat throat = {
        .seconds = 2.7f,
        .breath =
            [=](float t) {
                const float first = Smooth(0, 0.12f, t) * (1 - 0.45f * Smooth(0.45f, 0.75f, t));
                return (first + second * Smooth(0.7f, 1, t)) * (1 - Smooth(1.45f, 2.55f, t));
            },
        .jaw = Swell(0.02f, 0.3f, 1.2f, 2.4f),
        .pitch = [](float t) { return 92 + 85 * Smooth(0, 0.35f, t) - 98 * Smooth(1, 2.5f, t); },
        .size = size,
        .hoarse = 0.6f,
        .closed = {210, 520, 1150, 2100, 2900},
        .open = {430, 900, 1450, 2200, 3100},
    };
    Samples track = Voice(dice, throat);
    Drive(track, 2);
    std::array<Filter, 4> bronze;
    for (size_t i = 0; i < bronze.size(); i++) bronze[i].Set(BRONZE[i] * size, 40);
    for (float& sample : track) {
        float ring = 0;
        for (Filter& tone : bronze) ring += tone.Band(sample);
        sample += 0.5f * ring;
    }
    Finish(track, {.echo = 0.18f, .seconds = 3.2f, .push = 4, .fade = 0.4f});
    return track;
}

Samples Growl(Dice& dice) {
    const float pitch = dice.Range(36, 52), bend = dice.Range(5, 25), open = dice.Range(0.2f, 0.6f);
    const Throat throat = {
        .seconds = 1.6f,
        .breath = Swell(0, dice.Range(0.15f, 0.6f), 0.8f, 1.55f, 0.45f),
        .jaw = Swell(0.1f, 0.6f, 0.8f, 1.5f, open),
        .pitch = [=](float t) { return pitch + bend * (Smooth(0, 0.5f, t) - Smooth(0.6f, 1.5f, t)); },
        .size = dice.Range(0.85f, 1),
        .hoarse = 0.5f,
    };
    Samples track = Voice(dice, throat);
    Drive(track, 1.6f);
    AddChest(track, 0.5f);
    Finish(track, {.echo = 0.1f, .push = 4, .fade = 0.3f});
    return track;
}

// Air through two wide nostrils.
Samples Breath(Dice& dice, float seconds, const Curve& level, float pitch) {
    Samples track = Noise(dice, {seconds, Pass::Band, pitch, 1.2f, level});
    Add(track, Noise(dice, {seconds, Pass::Band, pitch * 2.6f, 1.5f, level}), 0, 0.5f);
    Add(track, Noise(dice, {seconds, Pass::Low, 160, 0.8f, level}), 0, 1.2f);
    return track;
}

Samples Snort(Dice& dice) {
    Samples track = Breath(dice, 0.5f, Fall(1, 0.4f, 0.03f), dice.Range(420, 560));
    const Throat lips = {
        .seconds = 0.4f,
        .breath = Swell(0, 0.04f, 0.1f, 0.35f, 0.5f),
        .jaw = 0.1f,
        .pitch = 34,
        .size = 0.8f,
    };
    Samples flutter = Voice(dice, lips);
    Normalize(flutter, 0.5f);
    Add(track, flutter);
    Finish(track, {.drive = 1.3f, .place = Place::Alley, .echo = 0.08f, .push = 3, .fade = 0.15f});
    return track;
}

Samples Exhale(Dice& dice) {
    Samples track = Breath(dice, 1.3f, Swell(0, 0.25f, 0.3f, 1.25f), dice.Range(330, 430));
    Finish(track, {.echo = 0.08f, .push = 2, .fade = 0.3f});
    return track;
}

// An arm as long as a house cuts the air: highest where it is fastest.
Samples Whoosh(Dice& dice) {
    const float middle = dice.Range(0.13f, 0.17f), high = dice.Range(900, 1400);
    const auto near = [=](float t) {
        const float x = (t - middle) / (t < middle ? 0.05f : 0.1f);
        return std::exp(-x * x);
    };
    const Curve pitch = [=](float t) { return 380 + high * std::exp(-std::pow((t - middle) / 0.07f, 2.0f)); };
    Samples track = Noise(dice, {0.5f, Pass::Band, pitch, 1.5f, near});
    Add(track, Noise(dice, {0.5f, Pass::Band, Glide(600, 260, 0.3f), 1.2f, near}), 0, 1.4f);
    Add(track, Noise(dice, {0.5f, Pass::Band, 3000, 0.8f, [=](float t) { return 0.25f * near(t) * near(t); }}));
    Tremble(track, dice, 0.3f);
    Finish(track, {.push = 3});
    return track;
}

Samples WingFlap(Dice& dice) {
    Samples track = Silence(0.8f);
    const float length = dice.Range(0.35f, 0.6f), rise = dice.Range(0.06f, 0.12f);
    const Curve beat = Fall(1, length, rise);
    Add(track, Noise(dice, {0.7f, Pass::Band, Glide(dice.Range(260, 340), 120, 0.12f), 0.7f, beat}), 0, 1.4f);
    Add(track,
        Noise(dice, {0.5f, Pass::Band, Glide(1500, 500, 0.12f), 0.7f, Fall(dice.Range(0.3f, 0.8f), 0.3f, 0.08f)}));
    Add(track, Thump({.seconds = 0.5f, .from = 75, .to = 40, .glide = 0.08f, .fall = 0.4f, .rise = 0.05f}), 0.03f,
        0.8f);
    for (int i = 0; i < 4; i++)
        Knock(track, dice, {dice.Range(0.05f, 0.3f), dice.Range(0.2f, 0.6f), 0.08f, Matter::Metal});
    Finish(track, {.drive = 1.3f, .echo = 0.08f, .push = 3, .fade = 0.2f});
    return track;
}

// Three steps of growth, each higher, each with a beat of the heart and bones that crack.
Samples GrowUp(Dice& dice) {
    Samples track = Silence(1.6f);
    constexpr std::array<float, 3> AT = {0.11f, 0.39f, 0.68f}, PITCH = {147, 196, 294};
    for (size_t i = 0; i < AT.size(); i++) {
        const float length = i == 2 ? 0.85f : 0.3f, pitch = PITCH[i];
        const Throat throat = {
            .seconds = length,
            .breath = Swell(0, 0.03f, 0.4f * length, length, 0.4f),
            .jaw = Swell(0, 0.5f * length, length, 2 * length),
            .pitch = [=](float t) { return pitch * (0.5f + 0.5f * Smooth(0, 0.2f, t)); },
            .hoarse = 0.3f,
        };
        Samples tone = Voice(dice, throat);
        Normalize(tone, 0.5f + 0.15f * static_cast<float>(i));
        Add(track, tone, AT[i]);
        Add(track, Thump({.seconds = 0.35f, .from = 130, .to = 44, .fall = 0.3f}), AT[i], 0.9f);
        for (int bone = 0; bone < 5; bone++)
            Knock(track, dice, {AT[i] + dice.Range(0, 0.05f), dice.Range(0.1f, 0.5f), 0.25f});
    }
    Finish(track, {.drive = 1.5f, .echo = 0.12f, .push = 4, .fade = 0.4f});
    return track;
}

}  // namespace

std::span<const Recipe> Beasts() {
    static constexpr Recipe BEASTS[] = {
        {"roar", 5, Roar},     {"lionroar", 3, LionRoar}, {"growl", 4, Growl},       {"snort", 3, Snort},
        {"exhale", 3, Exhale}, {"whoosh", 6, Whoosh},     {"wingflap", 5, WingFlap}, {"growup", 1, GrowUp},
    };
    return BEASTS;
}

}  // namespace vantorel::foley
