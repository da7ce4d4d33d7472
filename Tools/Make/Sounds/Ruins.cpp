// What breaks, falls and bursts. Crumbling, glass and splinters come dozens at a time: they are over in half a second,
// or they would push every other sound out.
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

Samples Boom(Dice& dice) {
    Samples track = Silence(1.5f);
    Add(track, Noise(dice, {0.03f, Pass::High, 500, 0.7f, Fall(1.6f, 0.03f)}));
    Add(track, Thump({.seconds = 1, .from = dice.Range(130, 180), .to = 40, .glide = 0.05f, .fall = 0.7f}), 0, 1.3f);
    Add(track, Mass(dice, {1.4f, Glide(6000, 130, 0.13f), -3.8f, 4, Fall(4, 1.1f, 0.004f), 25}));
    Shower(track, dice, {0.15f, 1.1f, Glide(120, 0, 0.5f), 0.6f, 0.12f});
    Finish(track, {.drive = 3, .echo = 0.2f, .push = 4, .fade = 0.4f});
    return track;
}

// The mass comes down floor upon floor, ever faster, then slides apart; a wall that stood a little longer follows.
Samples BigBoom(Dice& dice) {
    constexpr float LENGTH = 3.2f;
    Samples track = Silence(LENGTH);
    const float from = dice.Range(75, 110), bright = dice.Range(0.6f, 1.5f), slide = dice.Range(1, 1.7f);
    Add(track, Thump({.seconds = 1.6f, .from = from, .to = 36, .glide = 0.08f, .fall = 1.3f, .rise = 0.004f}), 0, 1.6f);
    const Curve weight = [=](float t) {
        return 1.5f * Smooth(0, 0.06f, t) * (1 - 0.25f * std::min(t, slide)) *
               std::pow(10.0f, -std::max(0.0f, t - slide));
    };
    Add(track, Mass(dice, {LENGTH, Glide(5200 * bright, 230, 0.4f), -2.4f, 5, weight}));
    float at = 0, pause = dice.Range(0.15f, 0.36f);
    for (int floor = 0; floor < 9 && at < 1.5f; floor++) {
        Samples slab = Noise(dice, {0.45f, Pass::Low, Glide(1500, 110, 0.11f), 0.7f, Fall(1.3f, 0.3f, 0.004f)});
        Add(slab, Thump({.seconds = 0.4f, .from = 110, .to = dice.Range(42, 58), .fall = 0.3f}), 0, 0.9f);
        Add(track, slab, at, floor == 0 ? 1.4f : dice.Range(0.4f, 1.1f));
        at += pause;
        pause *= 0.88f;
    }
    const float wall = dice.Range(1.6f, 2.3f), height = dice.Range(0.2f, 0.8f);
    Add(track, Noise(dice, {0.7f, Pass::Low, Glide(1200, 150, 0.2f), 0.7f, Fall(height, 0.6f, 0.01f)}), wall);
    Shower(track, dice, {0.05f, 3, Glide(260, 0, 1.1f), 1, 0.16f});
    Finish(track, {.drive = 2.7f, .echo = 0.12f, .push = 7, .fade = 0.7f});
    return track;
}

Samples Crumble(Dice& dice) {
    Samples track = Silence(0.72f);
    const float bright = dice.Range(0.75f, 1.3f);
    Add(track, Mass(dice, {0.6f, Glide(5000 * bright, 300, 0.25f), -0.5f, 5, Fall(0.7f, 0.5f, 0.006f), 120}));
    Shower(track, dice, {0, 0.55f, Glide(330, 0, 0.25f), 0.9f, 0.45f});
    Finish(track, {.drive = 1.8f, .place = Place::Alley, .echo = 0.08f, .push = 3, .fade = 0.2f});
    return track;
}

// A fist goes through a wall: beams, plaster, whatever stood behind it.
Samples Crunch(Dice& dice) {
    Samples track = Silence(0.75f);
    Add(track, Noise(dice, {0.3f, Pass::Band, Glide(900, 260, 0.11f), 0.6f, Fall(2.4f, 0.25f, 0.001f)}));
    Add(track, Thump({.seconds = 0.4f, .from = 170, .to = 66, .glide = 0.02f, .fall = 0.22f}), 0, 1);
    for (int i = 0; i < 24; i++) {
        const float early = dice.Value();
        Knock(track, dice, {0.16f * early * early, dice.Range(0.2f, 1), 0.7f});
    }
    for (int i = 0; i < 2; i++)
        Knock(track, dice, {dice.Range(0, 0.08f), dice.Range(0.3f, 0.8f), 0.12f, Matter::Metal});
    Shower(track, dice, {0.1f, 0.65f, Glide(160, 0, 0.3f), 1, 0.35f});
    Tremble(track, dice, 0.3f, 50);
    Finish(track, {.drive = 1.8f, .place = Place::Alley, .echo = 0.08f, .push = 4, .fade = 0.2f});
    return track;
}

Samples Crack(Dice& dice) {
    Samples track = Silence(1.1f);
    for (int i = 0; i < 5; i++) {
        const float at = i == 0 ? 0 : dice.Range(0.01f, 0.3f), level = i == 0 ? 2.2f : dice.Range(0.4f, 1.1f);
        Add(track, Noise(dice, {0.03f, Pass::High, 1400, 0.6f, Fall(level, 0.018f)}), at);
        for (int stone = 0; stone < 5; stone++)
            Knock(track, dice, {at + dice.Range(0, 0.01f), dice.Range(0.2f, 0.9f), i == 0 ? 0.9f : 0.4f});
    }
    Finish(track, {.drive = 2.2f, .echo = 0.25f, .push = 4, .fade = 0.3f});
    return track;
}

// Steel beams bend: they stick and slip, faster the harder they are pulled, and the whole frame sings along.
Samples Groan(Dice& dice) {
    constexpr std::array<float, 6> FRAME = {131, 214, 371, 640, 1090, 1870};
    Samples track = Silence(2);
    std::array<Filter, 6> frame;
    const float size = dice.Range(0.85f, 1.15f), pitch = dice.Range(55, 80);
    float phase = 0, strain = 0, goal = 1, level = 0;
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i);
        if (i % 9600 == 0) goal = dice.Range(0.35f, 1.9f);
        if (i % 64 == 0) {
            strain += (goal - strain) * 0.012f;
            level = Smooth(0, 0.2f, t) * (1 - Smooth(1.2f, 1.9f, t)) * (0.35f + 0.65f * strain);
            for (size_t k = 0; k < frame.size(); k++)
                frame[k].Set(FRAME[k] * size * (0.8f + 0.22f * strain), 12 + 3 * static_cast<float>(k));
        }
        phase += pitch * strain / static_cast<float>(Rate);
        float slip = 0.25f * dice.Swing();
        if (phase >= 1) {
            phase -= 1 + 0.25f * dice.Swing();
            slip += dice.Range(5, 14);
        }
        for (size_t k = 0; k < frame.size(); k++)
            track[i] += level * frame[k].Band(slip) * (0.6f + 0.15f * static_cast<float>(k));
    }
    Normalize(track, 1.2f);
    for (int i = 0; i < 6; i++)
        Knock(track, dice, {dice.Range(0.1f, 1.6f), dice.Value(), 0.35f, i % 2 ? Matter::Metal : Matter::Stone});
    Add(track, Mass(dice, {1.9f, 600, -3, 4, Swell(0, 0.5f, 1.2f, 1.9f, 0.8f)}));
    Finish(track, {.drive = 1.6f, .echo = 0.22f, .push = 4, .fade = 0.4f});
    return track;
}

// The pane bursts, then its pieces break on the ground: so many that they hiss.
Samples Glass(Dice& dice) {
    Samples track = Silence(0.75f);
    const float pane = dice.Range(900, 1700);
    Add(track, Noise(dice, {0.05f, Pass::High, 1500, 0.7f, Fall(0.9f, 0.03f)}));
    Add(track, Noise(dice, {0.3f, Pass::Band, pane, 1, Fall(2, 0.3f)}));
    Add(track, Noise(dice, {0.72f, Pass::Band, dice.Range(3500, 5500), 0.6f, Fall(0.45f, 0.8f, 0.03f)}));
    for (int i = 0; i < 18; i++) Knock(track, dice, {dice.Range(0, 0.04f), dice.Value(), 0.35f, Matter::Glass});
    Shower(track, dice, {0.03f, 0.7f, Glide(380, 0, 0.3f), 1, 0.55f, Matter::Glass});
    Finish(track, {.place = Place::Alley, .echo = 0.06f, .push = 3, .fade = 0.2f});
    return track;
}

Samples Tinkle(Dice& dice) {
    Samples track = Silence(0.3f);
    for (int i = 0; i < 4; i++) Knock(track, dice, {dice.Range(0, 0.12f), dice.Range(0, 0.5f), 0.5f, Matter::Glass});
    Finish(track, {});
    return track;
}

Samples Rubble(Dice& dice) {
    Samples track = Silence(0.95f);
    const Curve waves = [](float t) { return 70 * (1 + std::sin(9 * t)) * std::exp(-1.6f * t) + 8; };
    Shower(track, dice, {0.02f, 0.85f, waves, 0.5f, 0.8f});
    Finish(track, {.push = 5, .fade = 0.2f});
    return track;
}

Samples Step(Dice& dice) {
    Samples track = Silence(0.65f);
    const float from = dice.Range(85, 130), weight = dice.Range(0.9f, 1.4f), dust = dice.Range(0.5f, 1.3f);
    Add(track, Thump({.seconds = 0.6f, .from = from, .to = 0.38f * from, .fall = 0.4f, .rise = 0.003f}), 0, weight);
    Add(track, Mass(dice, {0.5f, Glide(2200 * dust, 120, 0.11f), -2.4f, 5, Fall(1, 0.35f, 0.005f)}));
    Shower(track, dice, {0.01f, 0.35f, Glide(220 * dust, 0, 0.17f), 0.55f, 0.16f});
    Finish(track, {.drive = 2.1f, .place = Place::Alley, .echo = 0.08f, .push = 3, .fade = 0.2f});
    return track;
}

Samples Stomp(Dice& dice) {
    Samples track = Silence(1.5f);
    const float from = dice.Range(90, 125), dust = dice.Range(0.7f, 1.5f);
    const ThumpShape fall = {
        .seconds = 1.5f, .from = from, .to = 0.31f * from, .glide = 0.06f, .fall = 1.1f, .rise = 0.003f};
    Add(track, Thump(fall), 0, 1.6f);
    Add(track, Mass(dice, {1.4f, Glide(1800 * dust, 120, 0.25f), -3, 5, Fall(1.2f, 1.1f, 0.006f), 40}));
    Finish(track, {.drive = 3.2f, .echo = 0.12f, .push = 4, .fade = 0.4f});
    return track;
}

// The street cracks under the foot; it lies over "stomp", which has the weight.
Samples StompHit(Dice& dice) {
    Samples track = Silence(1.4f);
    Add(track, Thump({.seconds = 1, .from = 210, .to = 60, .glide = 0.025f, .fall = 0.45f}), 0, 1.1f);
    Add(track, Noise(dice, {0.3f, Pass::Band, Glide(450, 150, 0.2f), 0.7f, Fall(2.6f, 0.22f, 0.001f)}));
    Add(track, Noise(dice, {0.1f, Pass::Band, Glide(2200, 900, 0.08f), 0.5f, Fall(2.2f, 0.06f)}));
    for (int i = 0; i < 22; i++) {
        const float early = dice.Value();
        Knock(track, dice, {0.05f * early * early, dice.Value(), 0.5f});
    }
    Add(track, Mass(dice, {1.1f, Glide(3700, 200, 0.33f), -1.5f, 5, Fall(0.5f, 0.9f, 0.02f)}));
    Shower(track, dice, {0.1f, 1, Glide(200, 0, 0.33f), 0.75f, 0.16f});
    Finish(track, {.drive = 2.4f, .echo = 0.18f, .push = 6, .fade = 0.3f});
    return track;
}

// Water is slapped aside, thrown up, and comes down again in gushes and drops.
Samples Water(Dice& dice, float seconds, float weight) {
    Samples track = Silence(seconds);
    Add(track, Thump({.seconds = 0.7f, .from = 110, .to = 40, .glide = 0.05f, .fall = 0.5f, .rise = 0.006f}), 0,
        weight);
    Add(track, Noise(dice, {0.3f, Pass::Band, Glide(900, 350, 0.08f), 0.5f, Fall(2.2f * weight, 0.25f, 0.004f)}));
    Add(track, Mass(dice, {seconds, 5000, -3.2f, 6,
                           Swell(0.03f, 0.12f * seconds, 0.2f * seconds, 0.95f * seconds, 1.4f), 250}));
    // Drops: a tick on the surface, and the bubble below it, whose tone climbs as it shrinks.
    const int drops = static_cast<int>(130 * seconds);
    for (int i = 0; i < drops; i++) {
        const float way = dice.Value() * dice.Value(), at = seconds * (0.12f + 0.8f * way), size = dice.Value();
        const float pitch = 3200 * std::pow(0.12f, size), length = 14 / pitch, level = 0.1f + 0.35f * size * size;
        Add(track,
            Thump({.seconds = 2 * length, .from = pitch, .to = 1.6f * pitch, .glide = length, .fall = 2 * length}), at,
            level);
        Add(track, Noise(dice, {0.008f, Pass::Band, 2 * pitch, 0.7f, Fall(level, 0.008f)}), at);
    }
    return track;
}

Samples Splash(Dice& dice) {
    Samples track = Water(dice, 1.8f, dice.Range(0.5f, 1.2f));
    Finish(track, {.drive = 1.2f, .echo = 0.12f, .push = 2, .fade = 0.4f});
    return track;
}

Samples Wade(Dice& dice) {
    Samples track = Water(dice, 0.9f, dice.Range(0.4f, 0.8f));
    Finish(track, {.drive = 1.3f, .echo = 0.06f, .push = 3, .fade = 0.3f});
    return track;
}

// The tower sways and its bells are struck wildly; then all of it hits the ground.
Samples BellFall(Dice& dice) {
    constexpr std::array<float, 3> NOTES = {220, 277, 329};
    constexpr float CRASH = 1.38f;
    Samples track = Silence(3.9f);
    float at = 0.02f;
    for (int i = 0; i < 9; i++) {
        const float note = NOTES[static_cast<size_t>(3 * dice.Value())];
        const float level = i == 0 ? 1 : dice.Range(0.35f, 0.9f) * (i > 6 ? 0.7f : 1);
        Bell(track, dice, at, note, level, at > 1.25f ? 0.22f : 1);
        at += at < 1.2f ? dice.Range(0.09f, 0.3f) : dice.Range(0.05f, 0.14f);
    }
    Samples crash = Thump({.seconds = 2, .from = 130, .to = 48, .glide = 0.04f, .fall = 0.6f});
    for (float& sample : crash) sample *= 1.6f;
    Shower(crash, dice, {0, 1.4f, Glide(260, 0, 0.42f), 1, 0.7f});
    Add(crash, Noise(dice, {1.6f, Pass::Low, Glide(1500, 120, 0.6f), 0.6f, Fall(0.8f, 1.2f, 0.01f)}));
    Add(track, crash, CRASH, 0.9f);
    Finish(track, {.drive = 1.3f, .echo = 0.25f, .push = 4, .fade = 0.8f});
    return track;
}

}  // namespace

std::span<const Recipe> Ruins() {
    static constexpr Recipe RUINS[] = {
        {"boom", 6, Boom},     {"bigboom", 5, BigBoom}, {"crumble", 8, Crumble},   {"crunch", 8, Crunch},
        {"crack", 4, Crack},   {"groan", 4, Groan},     {"glass", 8, Glass},       {"tinkle", 6, Tinkle},
        {"rubble", 8, Rubble}, {"step", 8, Step},       {"stomp", 4, Stomp},       {"stomphit", 5, StompHit},
        {"splash", 4, Splash}, {"wade", 5, Wade},       {"bellfall", 2, BellFall},
    };
    return RUINS;
}

}  // namespace vantorel::foley
