// What sounds without end: machines, the lift, and what each region is like between blows. Everything here runs around:
// filters know the loop's end before its beginning, and echoes go on over it, so no seam is heard.
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

constexpr float LENGTH = 20;

// Wanders up and down and is back where it began at the loop's end.
class Wander {
public:
    Wander(Dice& dice, float pace) : points(static_cast<size_t>(std::max(3.0f, LENGTH / pace))) {
        for (float& point : points) point = dice.Bell();
    }
    float At(float t) const {
        const float place = t / LENGTH * static_cast<float>(points.size());
        const auto before = static_cast<size_t>(place);
        const float way = Smooth(0, 1, place - static_cast<float>(before));
        return Mix(points[before % points.size()], points[(before + 1) % points.size()], way);
    }

private:
    std::vector<float> points;
};

struct Bed {
    float frequency, q, level;
    float depth = 2, pace = 2;  // it swells by some dB, every so many seconds
    float climb = 0;            // octaves that it rises when it swells, as wind does
    Curve shape = 1;
};

void AddBed(Samples& loop, Dice& dice, const Bed& bed) {
    Samples white(loop.size());
    for (float& sample : white) sample = dice.Swing();
    const Wander swell(dice, bed.pace);
    Pink pink;
    Filter filter;
    float level = 0;
    const size_t before = Frames(0.5f);
    for (size_t i = loop.size() - before; i < 2 * loop.size(); i++) {
        const size_t place = i % loop.size();
        if (i % 16 == 0) {
            const float t = Seconds(place), now = swell.At(t);
            filter.Set(bed.frequency * std::pow(2.0f, bed.climb * now), bed.q);
            level = bed.level * Decibel(bed.depth * now) * bed.shape(t);
        }
        const float sample = level * filter.Band(pink.Next(white[place]));
        if (i >= loop.size()) loop[place] += sample;
    }
}

// A place seen by two ears: what is near sounds in one more than in the other, what is far comes back from all around.
struct Scene {
    Dice& dice;
    Ears ears{Silence(LENGTH), Silence(LENGTH)};
    Samples far = Silence(LENGTH);

    void Air(const Bed& bed) {
        for (Samples& ear : ears) AddBed(ear, dice, bed);
    }
    void Put(const Samples& sound, float level, float distance = 0.5f) {
        PutAt(dice.Range(0, LENGTH), sound, level, distance);
    }
    void PutAt(float at, const Samples& sound, float level, float distance = 0.5f) {
        const float side = dice.Range(0.2f, 0.8f);
        AddAround(ears[0], sound, at, level * (1 - distance) * std::sqrt(side));
        AddAround(ears[1], sound, at, level * (1 - distance) * std::sqrt(1 - side));
        AddAround(far, sound, at, level * distance);
    }
    Ears Heard(Place place = Place::City) {
        const Ears echo = EchoAround(far, place);
        for (size_t ear = 0; ear < 2; ear++)
            for (size_t i = 0; i < far.size(); i++) ears[ear][i] += echo[ear][i];
        return std::move(ears);
    }
};

// ---- Who lives there ----

float Saw(float phase) { return 2 * (phase - std::floor(phase)) - 1; }

Samples Gull(Dice& dice) {
    Samples track = Silence(2.2f);
    const float pitch = dice.Range(760, 980);
    for (float at = 0; at < 1.9f;) {
        const float length = dice.Range(0.16f, 0.34f);
        Samples cry = Silence(length);
        Filter throat(1500, 2.5f), beak(2900, 3);
        float phase = 0;
        for (size_t i = 0; i < cry.size(); i++) {
            const float way = Seconds(i) / length;
            const float bend = 1 + 0.32f * std::sin(TAU / 2 * std::pow(way, 0.6f)) - 0.18f * way;
            phase += pitch * bend * (1 + 0.01f * dice.Bell()) / static_cast<float>(Rate);
            const float x = Saw(phase) + 0.35f * dice.Swing();
            cry[i] = (throat.Band(x) + 0.6f * beak.Band(x)) * std::sin(TAU / 2 * std::pow(way, 0.7f));
        }
        Add(track, cry, at);
        at += length + dice.Range(0.03f, 0.12f);
    }
    return track;
}

Samples Bird(Dice& dice) {
    Samples track = Silence(1.4f);
    const float pitch = dice.Range(2600, 4600), kind = dice.Value();
    const float trill = kind > 0.66f ? dice.Range(25, 60) : 0;
    for (float at = 0; at < 1.1f;) {
        const float length = kind < 0.33f ? dice.Range(0.04f, 0.08f) : dice.Range(0.07f, 0.2f);
        const float from = pitch * dice.Range(0.8f, 1.35f), to = pitch * dice.Range(0.8f, 1.35f);
        Samples note = Silence(length);
        float phase = 0;
        for (size_t i = 0; i < note.size(); i++) {
            const float t = Seconds(i), way = t / length;
            phase += Mix(from, to, way) * (1 + 0.05f * std::sin(TAU * trill * t)) / static_cast<float>(Rate);
            note[i] = (std::sin(TAU * phase) + 0.12f * std::sin(2 * TAU * phase)) * std::sin(TAU / 2 * way);
        }
        Add(track, note, at);
        at += length + dice.Range(0.02f, 0.09f);
    }
    return track;
}

Samples Cricket(Dice& dice) {
    Samples track = Silence(dice.Range(3, 6));
    const float pitch = dice.Range(4200, 4900), pace = dice.Range(2.2f, 3.2f);
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i), beat = 3.2f * (t * pace - std::floor(t * pace));
        if (beat < 3)
            track[i] = std::pow(std::sin(TAU / 2 * (beat - std::floor(beat))), 2.0f) * std::sin(TAU * pitch * t);
    }
    return track;
}

Samples Frog(Dice& dice) {
    const float pitch = dice.Range(170, 320), length = dice.Range(0.18f, 0.35f);
    Samples track = Silence(1.6f);
    for (float at = 0; at < 1.2f; at += length + dice.Range(0.1f, 0.3f))
        Add(track,
            Voice(dice, {.seconds = length,
                         .breath = Swell(0, 0.03f, 0.6f * length, length, 0.3f),
                         .jaw = 0.5f,
                         .pitch = pitch,
                         .hoarse = 0.2f}),
            at);
    return track;
}

// People far away: one hears that they speak, never what.
Samples Talk(Dice& dice, float seconds, float pitch) {
    Samples track = Silence(seconds);
    Filter throat, mouth, teeth(2700, 6);
    float phase = 0, first = 500, second = 1500, firstGoal = 500, secondGoal = 1500, level = 0, levelGoal = 0, tune = 1,
          until = 0;
    const float slow = 35 / static_cast<float>(Rate);
    for (size_t i = 0; i < track.size(); i++) {
        if (i % 64 == 0) {
            if (Seconds(i) >= until) {
                until = Seconds(i) + dice.Range(0.07f, 0.2f);
                firstGoal = dice.Range(280, 800);
                secondGoal = dice.Range(900, 2200);
                levelGoal = dice.Value() < 0.28f ? 0 : dice.Range(0.3f, 1);
                tune = dice.Range(0.85f, 1.2f);
            }
            throat.Set(first, 6);
            mouth.Set(second, 8);
        }
        first += (firstGoal - first) * slow;
        second += (secondGoal - second) * slow;
        level += (levelGoal - level) * 1.7f * slow;
        phase += pitch * tune / static_cast<float>(Rate);
        const float x = Saw(phase) + 0.15f * dice.Swing();
        track[i] = level * (throat.Band(x) + 0.5f * mouth.Band(x) + 0.2f * teeth.Band(x));
    }
    return track;
}

void Crowd(Scene& scene, int people, float level) {
    for (int i = 0; i < people; i++) {
        const float pitch = i % 2 ? scene.dice.Range(95, 140) : scene.dice.Range(170, 240);
        scene.Put(Talk(scene.dice, scene.dice.Range(5, 16), pitch), level * scene.dice.Range(0.4f, 1), 0.8f);
    }
}

// ---- What moves there ----

Samples Car(Dice& dice) {
    const float length = dice.Range(4, 7), tyres = dice.Range(500, 1100);
    Samples track = Silence(length);
    Filter road, engine;
    float phase = 0;
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i), way = (t - length / 2) / (0.18f * length), near = 1 / (1 + way * way);
        if (i % 64 == 0) {
            road.Set(tyres * (0.5f + near), 0.6f);
            engine.Set(110 * (1 - 0.04f * std::tanh(way)), 3);
        }
        phase += 58 * (1 - 0.05f * std::tanh(way)) / static_cast<float>(Rate);
        track[i] = near * (road.Band(dice.Swing()) + 0.8f * engine.Band(Saw(phase))) * Smooth(0, 0.5f, t) *
                   (1 - Smooth(length - 0.5f, length, t));
    }
    return track;
}

Samples Horn(Dice& dice, float pitch, float seconds) {
    Samples track = Silence(seconds);
    const float second = pitch * dice.Range(1.24f, 1.27f);
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i);
        track[i] = (Saw(pitch * t) + Saw(second * t)) * Smooth(0, 0.03f, t) * (1 - Smooth(seconds - 0.06f, seconds, t));
    }
    Cut(track, Pass::Low, 3 * pitch);
    return track;
}

Samples Wave(Dice& dice) {
    const float rise = dice.Range(1.2f, 2);
    const auto swell = [=](float t) {
        return t < rise ? std::pow(t / rise, 2.2f) : std::exp(-1.1f * (t - rise)) * (1 - Smooth(5, 6, t));
    };
    return Noise(dice, {6, Pass::Band, [=](float t) { return 350 + 1700 * swell(t); }, 0.45f, swell});
}

// Small waves slap against stone and wood.
Samples Lap(Dice& dice) {
    Samples track = Silence(0.9f);
    const float pitch = dice.Range(350, 700);
    Add(track, Noise(dice, {0.5f, Pass::Band, Glide(pitch, 1.7f * pitch, 0.2f), 1.5f, Fall(0.5f, 0.45f, 0.06f)}));
    for (int i = 0; i < 6; i++) {
        const float at = dice.Range(0.02f, 0.5f), bubble = dice.Range(400, 1300);
        Add(track, Thump({.seconds = 0.05f, .from = bubble, .to = 1.5f * bubble, .glide = 0.03f, .fall = 0.05f}), at,
            dice.Range(0.1f, 0.4f));
    }
    return track;
}

Samples Hammer(Dice& dice) {
    Samples track = Silence(3);
    for (float at = 0; at < 2.4f; at += dice.Range(0.42f, 0.5f)) Knock(track, dice, {at, 0.15f, 0.5f, Matter::Metal});
    return track;
}

Samples ChurchBell(Dice& dice, float note, int strokes, float pause) {
    Samples track = Silence(pause * static_cast<float>(strokes) + 4);
    for (int i = 0; i < strokes; i++) Bell(track, dice, pause * static_cast<float>(i), note, dice.Range(0.7f, 1), 1);
    return track;
}

Samples CowBell(Dice& dice) {
    Samples track = Silence(3);
    const float pitch = dice.Range(520, 860);
    for (float at = 0; at < 2.4f; at += dice.Range(0.15f, 0.7f)) {
        const float level = dice.Range(0.3f, 1);
        for (float times : {1.0f, 1.51f, 2.32f, 3.7f})
            Strike(track, at, {pitch * times, 0.4f / times, level * 0.4f / times});
    }
    return track;
}

// The crossings and shops of the neon city each sing a few notes.
Samples Jingle(Dice& dice) {
    constexpr std::array<float, 5> SCALE = {784, 880, 988, 1175, 1319};
    Samples track = Silence(2);
    for (int i = 0; i < 6; i++) {
        const float pitch = SCALE[static_cast<size_t>(5 * dice.Value())];
        Strike(track, 0.17f * static_cast<float>(i), {pitch, 0.35f, 0.4f, 0, 0.002f});
        Strike(track, 0.17f * static_cast<float>(i), {2 * pitch, 0.2f, 0.2f});
    }
    return track;
}

// ---- The regions ----

void Traffic(Scene& scene, int cars, float level) {
    scene.Air({.frequency = 75, .q = 0.6f, .level = 1.3f * level, .pace = 3});
    scene.Air({.frequency = 200, .q = 0.6f, .level = 0.8f * level});
    scene.Air({.frequency = 700, .q = 0.5f, .level = 0.3f * level, .pace = 2.5f});
    for (int i = 0; i < cars; i++) scene.Put(Car(scene.dice), level * scene.dice.Range(0.15f, 0.5f), 0.5f);
    for (int i = 0; i < cars / 3; i++)
        scene.Put(Horn(scene.dice, scene.dice.Range(350, 480), scene.dice.Range(0.15f, 0.5f)), 0.06f * level, 0.9f);
}

void Wind(Scene& scene, float pitch, float level) {
    scene.Air({.frequency = 0.4f * pitch, .q = 0.5f, .level = level, .depth = 4, .pace = 3});
    scene.Air({.frequency = pitch, .q = 0.9f, .level = 0.7f * level, .depth = 5, .pace = 2.5f, .climb = 0.25f});
    scene.Air({.frequency = 2.3f * pitch, .q = 5, .level = 0.3f * level, .depth = 6, .pace = 2, .climb = 0.2f});
}

void Sea(Scene& scene, float level) {
    scene.Air({.frequency = 150, .q = 0.5f, .level = 0.5f * level, .depth = 3, .pace = 3});
    scene.Air({.frequency = 480, .q = 0.5f, .level = 0.35f * level, .depth = 3, .pace = 2.5f});
    for (int i = 0; i < 4; i++)
        scene.PutAt(5 * (static_cast<float>(i) + scene.dice.Range(0, 0.25f)), Wave(scene.dice), 0.7f * level, 0.3f);
}

template <Samples (*MAKE)(Dice&)>
void Some(Scene& scene, int count, float level, float distance = 0.6f) {
    for (int i = 0; i < count; i++) scene.Put(MAKE(scene.dice), level * scene.dice.Range(0.4f, 1), distance);
}

Ears MetroCity(Dice& dice) {
    Scene scene{dice};
    Traffic(scene, 12, 1);
    return scene.Heard();
}

Ears MetroRural(Dice& dice) {
    Scene scene{dice};
    Sea(scene, 0.7f);
    Some<Bird>(scene, 9, 0.12f);
    Some<Gull>(scene, 2, 0.1f, 0.8f);
    Some<Car>(scene, 1, 0.3f, 0.8f);
    return scene.Heard();
}

Ears BayCity(Dice& dice) {
    Scene scene{dice};
    Traffic(scene, 5, 0.5f);
    Sea(scene, 0.5f);
    Some<Gull>(scene, 4, 0.2f);
    scene.PutAt(3, Horn(dice, 87, 2.4f), 0.25f, 0.95f);  // a ship in the fog
    scene.PutAt(7, Horn(dice, 87, 1.6f), 0.2f, 0.95f);
    return scene.Heard();
}

Ears BayRural(Dice& dice) {
    Scene scene{dice};
    Sea(scene, 1);
    Some<Gull>(scene, 6, 0.2f);
    Some<Bird>(scene, 3, 0.06f);
    return scene.Heard();
}

Ears DesertCity(Dice& dice) {
    Scene scene{dice};
    Wind(scene, 420, 0.5f);
    Crowd(scene, 16, 0.08f);
    Some<Hammer>(scene, 3, 0.1f, 0.8f);
    return scene.Heard();
}

Ears DesertRural(Dice& dice) {
    Scene scene{dice};
    Wind(scene, 420, 0.8f);
    Some<Cricket>(scene, 8, 0.05f, 0.4f);
    return scene.Heard();
}

Ears AlpineCity(Dice& dice) {
    Scene scene{dice};
    Wind(scene, 600, 0.6f);
    scene.PutAt(2, ChurchBell(dice, 196, 4, 2.2f), 0.12f, 0.9f);
    Some<Car>(scene, 2, 0.25f, 0.8f);
    Crowd(scene, 4, 0.04f);
    return scene.Heard();
}

Ears AlpineRural(Dice& dice) {
    Scene scene{dice};
    Wind(scene, 600, 0.6f);
    Some<CowBell>(scene, 7, 0.12f, 0.7f);
    Some<Bird>(scene, 2, 0.05f);
    return scene.Heard();
}

Ears LagoonCity(Dice& dice) {
    Scene scene{dice};
    scene.Air({.frequency = 260, .q = 0.5f, .level = 0.25f});
    Some<Lap>(scene, 34, 0.3f, 0.3f);
    Crowd(scene, 10, 0.07f);
    scene.PutAt(5, ChurchBell(dice, 233, 3, 1.9f), 0.1f, 0.9f);
    Some<Gull>(scene, 2, 0.1f, 0.8f);
    return scene.Heard();
}

Ears LagoonRural(Dice& dice) {
    Scene scene{dice};
    scene.Air({.frequency = 300, .q = 0.5f, .level = 0.25f, .depth = 3});
    Some<Lap>(scene, 40, 0.3f, 0.3f);
    Some<Frog>(scene, 6, 0.12f);
    Some<Bird>(scene, 5, 0.08f);
    return scene.Heard();
}

Ears NeonCity(Dice& dice) {
    Scene scene{dice};
    Traffic(scene, 6, 0.6f);
    for (float pitch : {100.0f, 200.0f, 400.0f}) {
        Samples hum = Silence(LENGTH);
        for (size_t i = 0; i < hum.size(); i++) hum[i] = std::sin(TAU * std::fmod(pitch * Seconds(i), 1.0f));
        scene.PutAt(0, hum, 5 / pitch, 0.2f);
    }
    Crowd(scene, 14, 0.07f);
    Some<Jingle>(scene, 5, 0.16f, 0.8f);
    return scene.Heard();
}

Ears NeonRural(Dice& dice) {
    Scene scene{dice};
    scene.Air({.frequency = 220, .q = 0.5f, .level = 0.4f});
    Some<Cricket>(scene, 12, 0.06f, 0.4f);
    Some<Frog>(scene, 14, 0.15f);
    return scene.Heard();
}

// ---- Machines ----

// A tone that meets itself at the loop's end.
void AddTone(Samples& loop, const Curve& pitch, const Curve& level, float sharpness) {
    double cycles = 0;
    for (size_t i = 0; i < loop.size(); i++) cycles += pitch(Seconds(i)) / static_cast<float>(Rate);
    const double fit = std::floor(cycles + 0.5) / cycles;
    double phase = 0;
    for (size_t i = 0; i < loop.size(); i++) {
        const float t = Seconds(i);
        phase += fit * pitch(t) / static_cast<float>(Rate);
        phase -= std::floor(phase);
        loop[i] += level(t) * std::tanh(sharpness * std::sin(TAU * static_cast<float>(phase)));
    }
}

constexpr float BLADES = 10.5f;  // a second; a whole number in the loop

Ears Heli(Dice& dice) {
    Scene scene{dice};
    const auto slap = [](float t) {
        const float turn = BLADES * t - std::floor(BLADES * t);
        return std::exp(-9 * turn) * (1 - std::exp(-90 * turn));
    };
    scene.Air({.frequency = 70, .q = 1.2f, .level = 6, .depth = 1, .shape = slap});
    scene.Air({.frequency = 240, .q = 1, .level = 4, .depth = 1, .shape = [=](float t) { return 0.08f + slap(t); }});
    scene.Air(
        {.frequency = 1100, .q = 0.7f, .level = 1.6f, .depth = 1, .shape = [=](float t) { return 0.2f + slap(t); }});
    Samples engine = Silence(LENGTH);
    AddTone(engine, 62, 0.05f, 1);
    AddTone(engine, 410, 0.02f, 3);
    scene.PutAt(0, engine, 1, 0);
    return scene.Heard();
}

// Sirens on the roofs of the whole city, never quite together.
Ears Alarm(Dice& dice) {
    Scene scene{dice};
    for (float pitch : {392.0f, 415.0f, 370.0f}) {
        Samples siren = Silence(LENGTH);
        const float start = dice.Range(0, 5);
        const auto turn = [=](float t) { return 0.5f - 0.5f * std::cos(TAU * (t + start) / 5); };
        AddTone(
            siren, [=](float t) { return pitch * (0.75f + 0.45f * turn(t)); },
            [=](float t) { return 0.2f + 0.3f * turn(t); }, 2.5f);
        scene.PutAt(0, siren, 1, 0.9f);
    }
    return scene.Heard();
}

// The gate's pull on the kaiju; the game raises its pitch on the way up.
Ears Lift(Dice& dice) {
    Scene scene{dice};
    for (float pitch : {73.4f, 110.0f, 146.8f, 220.0f, 293.7f}) {
        for (float detune : {0.997f, 1.003f}) {
            Samples tone = Silence(LENGTH);
            AddTone(
                tone, pitch * detune, [=](float t) { return 0.3f * (0.7f + 0.3f * std::sin(TAU * 6 * t)); }, 2);
            scene.PutAt(0, tone, 50 / pitch, 0.3f);
        }
    }
    scene.Air({.frequency = 900, .q = 1.5f, .level = 0.8f, .depth = 3, .pace = 1, .climb = 0.3f});
    return scene.Heard();
}

}  // namespace

std::span<const LoopRecipe> Loops() {
    // The game turns the neon city and the lagoon down, so these are recorded louder.
    static constexpr LoopRecipe LOOPS[] = {
        {"heli", -21, Heli},
        {"alarm", -27, Alarm},
        {"liftloop", -17, Lift},
        {"amb_metro_city", -32, MetroCity},
        {"amb_metro_rural", -32, MetroRural},
        {"amb_bay_city", -32, BayCity},
        {"amb_bay_rural", -32, BayRural},
        {"amb_desert_city", -32, DesertCity},
        {"amb_desert_rural", -32, DesertRural},
        {"amb_alpine_city", -32, AlpineCity},
        {"amb_alpine_rural", -32, AlpineRural},
        {"amb_lagoon_city", -18, LagoonCity},
        {"amb_lagoon_rural", -18, LagoonRural},
        {"amb_neon_city", -23, NeonCity},
        {"amb_neon_rural", -23, NeonRural},
    };
    return LOOPS;
}

}  // namespace vantorel::foley
