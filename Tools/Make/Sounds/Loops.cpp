// What sounds without end: machines, the lift, and what each region is like between blows. Everything here runs around:
// filters know the loop's end before its beginning, and echoes go on over it, so no seam is heard. Whatever the ear
// would know again is no part of a loop but a call: the game has it sound now and then.
#include "Tools/Loudness.h"
#include "Tools/Make/Sounds/Recipes.h"

namespace vantorel::foley {

namespace {

constexpr float LENGTH = 10;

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

// A place as two ears hear it: its air, and what lives in it. What is near sounds in one ear more than in the other,
// what is far comes back from all around.
class Scene {
public:
    Scene(Dice& dice, const std::vector<Bed>& air) : dice(dice) {
        Loudness loudness(Rate);
        for (Samples& ear : ears) {
            for (const Bed& bed : air) AddBed(ear, dice, bed);
            loudness.AddEar(ear);
        }
        for (Samples& ear : ears) Amplify(ear, Decibel(AIR - static_cast<float>(loudness.Whole())));
    }

    // As loud as the air and so many dB more.
    void PutAt(float at, Samples sound, float above, float distance = 0.6f) {
        Loudness loudness(Rate);
        for (int ear = 0; ear < 2; ear++) loudness.AddEar(sound);
        Amplify(sound, Decibel(AIR + above - static_cast<float>(loudness.Loudest())));
        const float side = dice.Range(0.2f, 0.8f), near = std::sqrt(2 * (1 - distance));
        AddAround(ears[0], sound, at, near * std::sqrt(side));
        AddAround(ears[1], sound, at, near * std::sqrt(1 - side));
        AddAround(far, sound, at, std::sqrt(distance));
    }
    // Spread over the loop, each at a place of its own.
    void Put(Samples (*make)(Dice&), int count, float above, float distance = 0.6f) {
        const float start = dice.Range(0, LENGTH), pause = LENGTH / static_cast<float>(count);
        for (int i = 0; i < count; i++) {
            const float at = start + pause * (static_cast<float>(i) + dice.Range(0, 0.7f));
            const Samples sound = make(dice);
            PutAt(at, sound, above + dice.Range(-4, 1), distance);
        }
    }

    Ears Heard() {
        const Ears echo = EchoAround(far, Place::City);
        for (size_t ear = 0; ear < 2; ear++) Add(ears[ear], echo[ear]);
        return std::move(ears);
    }

private:
    static constexpr float AIR = -30;  // LUFS
    static void Amplify(Samples& sound, float gain) {
        for (float& sample : sound) sample *= gain;
    }

    Dice& dice;
    Ears ears{Silence(LENGTH), Silence(LENGTH)};
    Samples far = Silence(LENGTH);
};

// ---- Who lives there ----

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

Samples Crowd(Dice& dice) {
    Samples track = Silence(LENGTH);
    for (int i = 0; i < 14; i++) {
        const float pitch = i % 2 ? dice.Range(95, 140) : dice.Range(170, 240);
        const Samples voice = Talk(dice, dice.Range(5, 16), pitch);
        const float at = dice.Range(0, LENGTH);
        AddAround(track, voice, at, dice.Range(0.3f, 1));
    }
    return track;
}

// ---- What moves there ----

Samples Car(Dice& dice) {
    const float length = dice.Range(4, 7), tyres = dice.Range(500, 1100), motor = dice.Range(38, 95);
    Samples track = Silence(length);
    Filter road, engine;
    float phase = 0;
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i), way = (t - length / 2) / (0.18f * length), near = 1 / (1 + way * way);
        if (i % 64 == 0) {
            road.Set(tyres * (0.5f + near), 0.6f);
            engine.Set(2 * motor, 1.5f);
        }
        phase += motor * (1 - 0.05f * std::tanh(way)) / static_cast<float>(Rate);
        track[i] = near * (road.Band(dice.Swing()) + 0.5f * engine.Band(Saw(phase))) * Smooth(0, 0.5f, t) *
                   (1 - Smooth(length - 0.5f, length, t));
    }
    return track;
}

// Two tones a third apart, as in cars and ships.
Samples Blow(float pitch, float second, float seconds) {
    Samples track = Silence(seconds);
    for (size_t i = 0; i < track.size(); i++) {
        const float t = Seconds(i);
        track[i] = (Saw(pitch * t) + Saw(second * t)) * Smooth(0, 0.03f, t) * (1 - Smooth(seconds - 0.06f, seconds, t));
    }
    Cut(track, Pass::Low, 3 * pitch);
    return track;
}

Samples Horn(Dice& dice) {
    const float pitch = dice.Range(350, 480), seconds = dice.Range(0.12f, 0.5f);
    return Blow(pitch, pitch * dice.Range(1.24f, 1.27f), seconds);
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

// A smith in the bazaar.
Samples Hammer(Dice& dice) {
    Samples track = Silence(3);
    for (float at = 0; at < 2.4f; at += dice.Range(0.42f, 0.5f)) Knock(track, dice, {at, 0.15f, 0.5f, Matter::Metal});
    return track;
}

// A goblet drum: deep in the middle of the skin, sharp at its rim.
Samples Drum(Dice& dice) {
    constexpr std::string_view BEAT = "D-TT-DT-D-TT-DT-";
    Samples track = Silence(3.4f);
    const float pause = dice.Range(0.16f, 0.19f);
    for (size_t i = 0; i < BEAT.size(); i++) {
        const float at = pause * static_cast<float>(i);
        if (BEAT[i] == 'D')
            Add(track, Thump({.seconds = 0.35f, .from = 130, .to = 92, .glide = 0.02f, .fall = 0.35f}), at);
        if (BEAT[i] == 'T') {
            Strike(track, at, {dice.Range(420, 450), 0.12f, 0.35f});
            Add(track, Noise(dice, {0.05f, Pass::Band, 2400, 1, Fall(0.5f, 0.05f)}), at);
        }
    }
    return track;
}

// Each tower has its own bell, and its own way to swing it.
Samples Tolling(Dice& dice) {
    Samples track = Silence(8);
    const float note = dice.Range(165, 270), pause = dice.Range(1.7f, 2.4f), strokes = dice.Range(1, 3.5f);
    for (float stroke = 0; stroke < strokes; stroke++) Bell(track, dice, pause * stroke, note, dice.Range(0.7f, 1), 1);
    return track;
}

// Hollow sheet iron on a neck that grazes.
Samples CowBell(Dice& dice) {
    Samples track = Silence(3);
    const float pitch = dice.Range(520, 860);
    for (float at = 0; at < 2.4f; at += dice.Range(0.15f, 0.7f)) {
        const float level = dice.Range(0.3f, 1);
        for (float times : {1.0f, 1.51f, 2.32f, 3.7f}) Strike(track, at, {pitch * times, 0.4f / times, level / times});
    }
    return track;
}

Samples Cuckoo(Dice& dice) {
    Samples track = Silence(4.2f);
    const float pitch = dice.Range(630, 680);
    for (int call = 0; call < 3; call++) {
        for (int note = 0; note < 2; note++) {
            const float length = note == 0 ? 0.16f : 0.24f, tone = pitch * (note == 0 ? 1 : 0.82f);
            Samples hoo = Silence(length);
            for (size_t i = 0; i < hoo.size(); i++) {
                const float t = Seconds(i);
                hoo[i] =
                    std::sin(TAU / 2 * t / length) * (std::sin(TAU * tone * t) + 0.1f * std::sin(2 * TAU * tone * t));
            }
            Add(track, hoo, 1.35f * static_cast<float>(call) + 0.32f * static_cast<float>(note));
        }
    }
    return track;
}

// Lines that slap against masts of aluminium.
Samples Rigging(Dice& dice) {
    Samples track = Silence(2.5f);
    const float pitch = dice.Range(1500, 2600);
    for (float at = 0; at < 2; at += dice.Range(0.12f, 0.6f)) {
        const float level = dice.Range(0.3f, 1);
        for (float times : {1.0f, 2.76f}) Strike(track, at, {pitch * times, 0.25f / times, level / times});
    }
    return track;
}

// A ship in the fog.
Samples Ship(Dice& dice) {
    const float pitch = dice.Range(78, 96);
    return Blow(pitch, 1.25f * pitch, dice.Range(1.6f, 2.4f));
}

// The bell of a cable car, struck by a driver who knows how.
Samples TramBell(Dice& dice) {
    Samples track = Silence(2.2f);
    for (float at : {0.0f, 0.16f, 0.32f, 0.64f, 0.8f})
        for (float tone : {1180.0f, 1930.0f, 3140.0f})
            Strike(track, at, {tone, 0.7f, dice.Range(0.5f, 1) * 1180 / tone});
    return track;
}

// The crossings and shops of the neon city each sing a few notes.
Samples Jingle(Dice& dice) {
    constexpr std::array<float, 5> SCALE = {784, 880, 988, 1175, 1319};
    Samples track = Silence(2);
    for (int i = 0; i < 6; i++) {
        const float pitch = SCALE[static_cast<size_t>(5 * dice.Value())], at = 0.17f * static_cast<float>(i);
        Strike(track, at, {pitch, 0.35f, 0.4f, 0, 0.002f});
        Strike(track, at, {2 * pitch, 0.2f, 0.2f});
    }
    return track;
}

// The crossing chirps for those who can't see its light.
Samples Crossing(Dice& dice) {
    Samples track = Silence(4);
    const float pitch = dice.Range(1900, 2100);
    for (int i = 0; i < 7; i++)
        Add(track,
            Thump({.seconds = 0.12f, .from = 1.25f * pitch, .to = pitch, .glide = 0.04f, .fall = 0.14f, .rise = 0.01f}),
            0.55f * static_cast<float>(i));
    return track;
}

// Hundreds of cicadas breathe in one rhythm.
Samples Cicadas(Dice& dice) {
    const float length = dice.Range(5, 8), pitch = dice.Range(3900, 4600);
    Samples track = Noise(dice, {length, Pass::Band, pitch, 9, Swell(0, 0.35f * length, 0.6f * length, length)});
    for (size_t i = 0; i < track.size(); i++) track[i] *= 0.6f + 0.4f * std::sin(TAU * 43 * Seconds(i));
    return track;
}

// ---- The regions ----

const std::vector<Bed> STREETS = {{.frequency = 75, .q = 0.6f, .level = 1, .pace = 3},
                                  {.frequency = 200, .q = 0.6f, .level = 0.6f},
                                  {.frequency = 700, .q = 0.5f, .level = 0.25f, .pace = 2.5f}};
const std::vector<Bed> SHORE = {{.frequency = 140, .q = 0.6f, .level = 0.5f, .depth = 3, .pace = 3},
                                {.frequency = 450, .q = 0.5f, .level = 0.3f, .depth = 3, .pace = 2.5f}};
// Wind is dark; around corners it whistles, and higher the harder it blows.
const std::vector<Bed> WIND = {{.frequency = 170, .q = 0.7f, .level = 0.7f, .depth = 4, .pace = 3},
                               {.frequency = 380, .q = 1.5f, .level = 1, .depth = 6, .pace = 2.5f, .climb = 0.3f},
                               {.frequency = 900, .q = 8, .level = 0.5f, .depth = 8, .pace = 2, .climb = 0.25f}};
const std::vector<Bed> NIGHT = {{.frequency = 220, .q = 0.5f, .level = 0.4f, .depth = 3},
                                {.frequency = 900, .q = 0.5f, .level = 0.1f, .depth = 3}};

Ears MetroCity(Dice& dice) {
    Scene scene(dice, STREETS);
    scene.Put(Car, 5, 1, 0.3f);
    return scene.Heard();
}

Ears MetroRural(Dice& dice) {
    Scene scene(dice, SHORE);
    scene.Put(Wave, 2, 3, 0.3f);
    return scene.Heard();
}

Ears BayCity(Dice& dice) {
    Scene scene(dice, STREETS);
    scene.Put(Wave, 2, 2, 0.4f);
    return scene.Heard();
}

Ears BayRural(Dice& dice) {
    Scene scene(dice, SHORE);
    scene.Put(Wave, 2, 4, 0.3f);
    return scene.Heard();
}

Ears DesertCity(Dice& dice) {
    Scene scene(dice, WIND);
    scene.PutAt(0, Crowd(dice), 4, 0.8f);
    return scene.Heard();
}

Ears DesertRural(Dice& dice) {
    Scene scene(dice, WIND);
    scene.Put(Cricket, 4, 0, 0.3f);
    return scene.Heard();
}

Ears Alpine(Dice& dice) { return Scene(dice, WIND).Heard(); }

Ears LagoonCity(Dice& dice) {
    Scene scene(dice, NIGHT);
    scene.Put(Lap, 15, 4, 0.2f);
    scene.PutAt(0, Crowd(dice), 2, 0.8f);
    return scene.Heard();
}

Ears LagoonRural(Dice& dice) {
    Scene scene(dice, NIGHT);
    scene.Put(Lap, 18, 4, 0.2f);
    return scene.Heard();
}

Ears NeonCity(Dice& dice) {
    Scene scene(dice, STREETS);
    scene.PutAt(0, Crowd(dice), 3, 0.7f);
    scene.Put(Car, 2, 1, 0.3f);
    return scene.Heard();
}

Ears NeonRural(Dice& dice) {
    Scene scene(dice, NIGHT);
    scene.Put(Cicadas, 3, 2, 0.4f);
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
    const auto slap = [](float t) {
        const float turn = BLADES * t - std::floor(BLADES * t);
        return std::exp(-9 * turn) * (1 - std::exp(-90 * turn));
    };
    Scene scene(
        dice,
        {{.frequency = 70, .q = 1.2f, .level = 6, .depth = 1, .shape = slap},
         {.frequency = 240, .q = 1, .level = 4, .depth = 1, .shape = [=](float t) { return 0.08f + slap(t); }},
         {.frequency = 1100, .q = 0.7f, .level = 1.6f, .depth = 1, .shape = [=](float t) { return 0.2f + slap(t); }}});
    Samples engine = Silence(LENGTH);
    AddTone(engine, 62, 1, 1);
    AddTone(engine, 410, 0.3f, 3);
    scene.PutAt(0, engine, -12, 0);
    return scene.Heard();
}

// Sirens on the roofs of the whole city, never quite together.
Ears Alarm(Dice& dice) {
    Scene scene(dice, NIGHT);
    for (float pitch : {392.0f, 415.0f, 370.0f}) {
        Samples siren = Silence(LENGTH);
        const float start = dice.Range(0, 5);
        const auto turn = [=](float t) { return 0.5f - 0.5f * std::cos(TAU * (t + start) / 5); };
        AddTone(
            siren, [=](float t) { return pitch * (0.75f + 0.45f * turn(t)); },
            [=](float t) { return 0.2f + 0.3f * turn(t); }, 2.5f);
        scene.PutAt(0, siren, 25, 0.9f);
    }
    return scene.Heard();
}

// The gate's pull on the kaiju; the game raises its pitch on the way up.
Ears Lift(Dice& dice) {
    Scene scene(dice, {{.frequency = 900, .q = 1.5f, .level = 1, .depth = 3, .pace = 1, .climb = 0.3f}});
    for (float pitch : {73.4f, 110.0f, 146.8f, 220.0f, 293.7f}) {
        for (float detune : {0.997f, 1.003f}) {
            Samples tone = Silence(LENGTH);
            AddTone(
                tone, pitch * detune, [](float t) { return 0.7f + 0.3f * std::sin(TAU * 6 * t); }, 2);
            scene.PutAt(0, tone, 3, 0.3f);
        }
    }
    return scene.Heard();
}

}  // namespace

std::span<const LoopRecipe> Loops() {
    // The game turns the neon city and the lagoon down, so these are recorded louder.
    static constexpr LoopRecipe LOOPS[] = {
        {"heli", -27, Heli},
        {"alarm", -30, Alarm},
        {"liftloop", -17, Lift},
        {"amb_metro_city", -32, MetroCity},
        {"amb_metro_rural", -32, MetroRural},
        {"amb_bay_city", -32, BayCity},
        {"amb_bay_rural", -32, BayRural},
        {"amb_desert_city", -32, DesertCity},
        {"amb_desert_rural", -32, DesertRural},
        {"amb_alpine_city", -32, Alpine},
        {"amb_alpine_rural", -32, Alpine},
        {"amb_lagoon_city", -18, LagoonCity},
        {"amb_lagoon_rural", -18, LagoonRural},
        {"amb_neon_city", -23, NeonCity},
        {"amb_neon_rural", -23, NeonRural},
    };
    return LOOPS;
}

std::span<const CallRecipe> Calls() {
    static constexpr CallRecipe CALLS[] = {
        {"amb_horn", 4, 0.8f, Horn},     {"amb_gull", 5, 0.7f, Gull},         {"amb_bird", 5, 0.5f, Bird},
        {"amb_ship", 2, 0.9f, Ship},     {"amb_tram", 2, 0.7f, TramBell},     {"amb_rigging", 2, 0.4f, Rigging},
        {"amb_drum", 2, 0.7f, Drum},     {"amb_hammer", 2, 0.7f, Hammer},     {"amb_cowbell", 4, 0.6f, CowBell},
        {"amb_bell", 3, 0.8f, Tolling},  {"amb_cuckoo", 2, 0.8f, Cuckoo},     {"amb_frog", 4, 0.5f, Frog},
        {"amb_jingle", 4, 0.7f, Jingle}, {"amb_crossing", 2, 0.5f, Crossing},
    };
    return CALLS;
}

Ears Heard(const CallRecipe& call, Dice& dice) {
    Samples sound = call.make(dice);
    sound.resize(sound.size() + Frames(1.6f));  // for what comes back from all around
    const Ears echo = EchoAround(sound, Place::City);
    const float side = dice.Range(0.2f, 0.8f), near = std::sqrt(2 * (1 - call.distance));
    Ears ears;
    for (size_t ear = 0; ear < 2; ear++) {
        const float share = near * std::sqrt(ear == 0 ? side : 1 - side);
        for (size_t i = 0; i < sound.size(); i++)
            ears[ear].push_back(share * sound[i] + std::sqrt(call.distance) * echo[ear][i]);
        for (size_t i = 0; i < sound.size(); i++)
            ears[ear][i] *= Smooth(0, 0.002f, Seconds(i)) * Smooth(0, 0.5f, Seconds(sound.size() - 1 - i));
    }
    return ears;
}

}  // namespace vantorel::foley
