// The recipes of the sounds that are made when the game starts. They draw R, and cities and recorded duels count on how
// often: new sounds are made in Tools/Make/Sounds instead.
#include <utility>

#include "Runtime/App/R.h"
#include "Runtime/Sim/Sound/Audio.h"
#include "Runtime/Sim/Sound/Synth.h"

namespace vantorel {

using Buffer = Synth::Buffer;
static constexpr auto Low = Synth::Pass::Low, High = Synth::Pass::High, Band = Synth::Pass::Band;
static constexpr auto Sine = Synth::Wave::Sine, Square = Synth::Wave::Square, Saw = Synth::Wave::Sawtooth,
                      Triangle = Synth::Wave::Triangle;

static void Crumble(Buffer& b) {
    const float duration = R::Range(0.4f, 0.8f);
    const float f0 = R::Range(420, 900);
    Synth::Nz(b, duration, Band, f0, 140, 0.32f, 1.1f);
}

// Three notes that rise, each with a thud under it.
static void GrowUp(Buffer& b) {
    struct Note {
        float hertz, at, duration;
    };
    int i = 0;
    for (const Note& n : {Note{150, 0.11f, 0.2f}, {200, 0.39f, 0.2f}, {270, 0.68f, 0.55f}}) {
        Synth::Tn(b, n.duration, Triangle, n.hertz, 2 * n.hertz, 0.22f + 0.05f * static_cast<float>(i), n.at, 0.004f);
        Synth::Tn(b, 0.8f * n.duration, Square, 2 * n.hertz, 4 * n.hertz, 0.035f, n.at, 0.004f);
        Synth::Tn(b, 0.28f, Sine, 90 - 8 * static_cast<float>(i), 38, 0.5f, n.at, 0.004f);
        i++;
    }
    Synth::Nz(b, 0.6f, High, 4200, 7800, 0.07f, 0.9f, 0.68f);
}

// Splinters that ring: each at its own pitch and moment.
static void Splinters(Buffer& b, int count, Synth::Wave wave, std::pair<float, float> duration,
                      std::pair<float, float> from, std::pair<float, float> to, float volume, float latest) {
    for (int i = 0; i < count; i++) {
        const float seconds = R::Range(duration.first, duration.second);
        const float f0 = R::Range(from.first, from.second);
        const float f1 = R::Range(to.first, to.second);
        const float at = R::Range(0, latest);
        Synth::Tn(b, seconds, wave, f0, f1, volume, at, 0.002f);
    }
}

static void Rubble(Buffer& b) {
    for (int i = 0; i < 5; i++) {
        const float seconds = R::Range(0.05f, 0.14f);
        const float f0 = R::Range(700, 2200);
        const float f1 = R::Range(300, 900);
        const float volume = R::Range(0.08f, 0.16f);
        const float at = R::Range(0.08f, 0.9f);
        Synth::Nz(b, seconds, Band, f0, f1, volume, 2, at);
    }
}

void BuildClips(Cues& cues) {
    auto add = [&](const std::string& name, int variants, float seconds, void (*recipe)(Buffer&)) {
        Takes& clips = cues[name].synthClips;
        clips.clear();
        for (int i = 0; i < variants; i++) {
            Buffer buffer(Synth::Count(seconds));
            recipe(buffer);
            clips.push_back(std::make_shared<Take>(Synth::Clip(name + std::to_string(i), std::move(buffer))));
        }
    };
    add("boom", 3, 1.4f, [](Buffer& b) {
        Synth::Nz(b, 1.3f, Low, 1500, 80, 0.8f, 0.7f);
        Synth::Tn(b, 0.9f, Sine, 72, 30, 0.7f);
    });
    add("bigboom", 2, 3.3f, [](Buffer& b) {
        Synth::Nz(b, 3.2f, Low, 800, 50, 1, 0.5f);
        Synth::Nz(b, 2.4f, Band, 380, 110, 0.55f, 0.8f, 0.15f);
        Synth::Tn(b, 2, Sine, 50, 24, 0.9f);
    });
    add("crumble", 4, 0.9f, Crumble);
    add("crunch", 3, 0.8f, [](Buffer& b) {
        Synth::Nz(b, 0.3f, Band, 1900, 320, 0.5f, 0.9f);
        Synth::Nz(b, 0.7f, Low, 700, 90, 0.55f, 1);
    });
    add("step", 3, 0.6f, [](Buffer& b) {
        Synth::Tn(b, 0.55f, Sine, 62, 28, 0.75f);
        Synth::Nz(b, 0.45f, Low, 380, 50, 0.45f, 1);
    });
    add("stomp", 2, 1.6f, [](Buffer& b) {
        Synth::Tn(b, 1.1f, Sine, 56, 20, 1);
        Synth::Nz(b, 1.5f, Low, 1000, 45, 0.95f, 0.6f);
        Synth::Nz(b, 0.9f, Band, 500, 150, 0.4f, 1, 0.1f);
    });
    add("wade", 3, 0.9f, [](Buffer& b) {
        Synth::Tn(b, 0.4f, Sine, 58, 30, 0.45f);
        Synth::Nz(b, 0.8f, Low, 900, 140, 0.45f, 0.9f);
        Synth::Nz(b, 0.55f, Band, 1300, 500, 0.22f, 1.4f, 0.06f);
    });
    add("splash", 2, 1.7f, [](Buffer& b) {
        Synth::Tn(b, 0.9f, Sine, 55, 22, 0.8f);
        Synth::Nz(b, 1.6f, Low, 1800, 200, 0.75f, 0.8f);
        Synth::Nz(b, 1.2f, Band, 2400, 900, 0.3f, 1.2f, 0.12f);
    });
    add("liftrise", 1, 3.4f, [](Buffer& b) {
        Synth::Tn(b, 3.3f, Sine, 70, 300, 0.4f, 0, 2.6f);
        Synth::Nz(b, 3.3f, Band, 300, 2600, 0.22f, 1.2f);
    });
    add("vanish", 2, 1.3f, [](Buffer& b) {
        Synth::Tn(b, 0.45f, Sine, 900, 110, 0.5f);
        Synth::Nz(b, 1.1f, High, 5200, 2600, 0.16f, 0.8f, 0.4f);
    });
    add("growl", 2, 1.7f, [](Buffer& b) {
        Synth::Tn(b, 1.6f, Saw, 58, 46, 0.12f, 0, 0.3f);
        Synth::Nz(b, 1.6f, Low, 420, 220, 0.3f, 0.9f);
    });
    add("snort", 2, 0.5f, [](Buffer& b) { Synth::Nz(b, 0.35f, Band, 900, 420, 0.4f, 1.3f); });
    add("exhale", 2, 1.3f, [](Buffer& b) { Synth::Nz(b, 1.2f, Low, 700, 180, 0.28f, 0.8f, 0.05f); });
    add("whoosh", 3, 0.5f, [](Buffer& b) { Synth::Nz(b, 0.45f, Band, 260, 1500, 0.22f, 2.2f); });
    add("shot", 3, 0.1f, [](Buffer& b) { Synth::Nz(b, 0.06f, High, 3200, 1800, 0.12f, 1); });
    add("cannon", 2, 0.7f, [](Buffer& b) {
        Synth::Nz(b, 0.6f, Low, 2400, 180, 0.5f, 1);
        Synth::Tn(b, 0.35f, Sine, 120, 45, 0.4f);
    });
    add("rocket", 2, 1, [](Buffer& b) { Synth::Nz(b, 0.9f, Band, 800, 2600, 0.16f, 1.6f); });
    add("hit", 1, 0.25f, [](Buffer& b) { Synth::Tn(b, 0.22f, Square, 150, 60, 0.08f); });
    add("jet", 2, 2.7f, [](Buffer& b) {
        Synth::Nz(b, 2.6f, Band, 500, 2600, 0.3f, 0.7f);
        Synth::Tn(b, 2.6f, Saw, 190, 90, 0.05f, 0, 0.8f);
    });
    add("siren", 1, 1.7f, [](Buffer& b) {
        for (float at : {0.0f, 0.55f, 1.1f}) Synth::Tn(b, 0.5f, Triangle, 620, 880, 0.07f, at, 0.05f);
    });
    add("growup", 1, 1.5f, GrowUp);
    add("glass", 4, 0.7f, [](Buffer& b) {
        Splinters(b, 6, Triangle, {0.06f, 0.22f}, {2600, 6200}, {2000, 5000}, 0.045f, 0.25f);
        Synth::Nz(b, 0.4f, High, 6000, 3000, 0.22f, 0.8f);
    });
    add("tick", 1, 0.12f, [](Buffer& b) {
        Synth::Tn(b, 0.045f, Square, 1650, 1550, 0.05f, 0, 0.001f);
        Synth::Tn(b, 0.07f, Sine, 950, 700, 0.14f, 0, 0.001f);
    });
    add("leadup", 1, 0.4f, [](Buffer& b) {
        Synth::Tn(b, 0.13f, Triangle, 660, 680, 0.2f, 0, 0.004f);
        Synth::Tn(b, 0.2f, Triangle, 990, 1010, 0.2f, 0.11f, 0.004f);
    });
    add("leaddown", 1, 0.45f, [](Buffer& b) {
        Synth::Tn(b, 0.15f, Square, 520, 500, 0.06f, 0, 0.004f);
        Synth::Tn(b, 0.24f, Square, 350, 320, 0.06f, 0.13f, 0.004f);
    });
    add("tinkle", 3, 0.25f, [](Buffer& b) {
        Splinters(b, 2, Sine, {0.05f, 0.12f}, {3000, 6500}, {2500, 5000}, 0.03f, 0.08f);
    });
    add("rubble", 3, 1.1f, Rubble);
    add("crack", 2, 0.6f, [](Buffer& b) {
        Synth::Nz(b, 0.09f, High, 2500, 1200, 0.5f, 0.7f);
        Synth::Tn(b, 0.25f, Square, 220, 60, 0.06f);
        Synth::Nz(b, 0.5f, Low, 900, 120, 0.3f, 0.8f, 0.03f);
    });
    add("groan", 2, 1.8f, [](Buffer& b) { Synth::Groan(b, 1); });
    add("roar", 1, 2.7f, [](Buffer& b) { Synth::Roar(b, 1); });
}

SoundClipRef BuildBeam() {
    Buffer beam = Synth::Hiss(High, 1400, 0.7f);
    for (int i = 0; i < static_cast<int>(beam.size()); i++) {
        const int cycle = Synth::SR / 60;  // 420 Hz: seven waves
        const float tone = Synth::Osc(Saw, 7 * static_cast<float>(i % cycle) / static_cast<float>(cycle));
        beam[i] = 0.4f * tone + 0.22f * beam[i];
    }
    return Synth::Clip("beam", std::move(beam));
}

}  // namespace vantorel
