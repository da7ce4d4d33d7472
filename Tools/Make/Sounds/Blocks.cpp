#include "Tools/Make/Sounds/Blocks.h"

#include <map>

#include "Tools/Fourier.h"

namespace vantorel::foley {

namespace {

// A curve as fast as noise needs it: asked every 16 frames, straight between.
class Line {
public:
    explicit Line(Curve curve) : curve(std::move(curve)), next(this->curve(0)) {}
    float Next() {
        if (count % 16 == 0) {
            value = next;
            next = curve(Seconds(count + 16));
            step = (next - value) / 16;
        }
        count++;
        return value += step;
    }

private:
    Curve curve;
    float value = 0, next, step = 0;
    size_t count = 0;
};

}  // namespace

Dice::Dice(std::string_view name, int take) {
    for (char c : name) state = (state ^ static_cast<uint8_t>(c)) * 1099511628211u;
    state += static_cast<uint64_t>(take) * 7919;
}

float Dice::Value() {
    state += 0x9E3779B97F4A7C15u;
    uint64_t x = state;
    x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9u;
    x = (x ^ (x >> 27)) * 0x94D049BB133111EBu;
    return static_cast<float>((x ^ (x >> 31)) >> 40) * 0x1p-24f;
}

float Dice::Bell() {
    float sum = -3;
    for (int i = 0; i < 6; i++) sum += Value();
    return sum;
}

float Smooth(float from, float to, float x) {
    x = std::clamp((x - from) / (to - from), 0.0f, 1.0f);
    return x * x * (3 - 2 * x);
}

Curve Fall(float level, float seconds, float rise) {
    return [=](float t) { return t < rise ? level * t / rise : level * std::pow(10.0f, -3 * (t - rise) / seconds); };
}

Curve Glide(float from, float to, float seconds) {
    return [=](float t) { return to + (from - to) * std::exp(-t / seconds); };
}

Curve Swell(float begin, float full, float sinks, float gone, float level) {
    return [=](float t) { return level * Smooth(begin, full, t) * (1 - Smooth(sinks, gone, t)); };
}

void Filter::Set(float frequency, float q) {
    const float rate = static_cast<float>(Rate);
    tangent = std::tan(TAU / 2 * std::clamp(frequency, 5.0f, 0.44f * rate) / rate);
    damping = 1 / q;
    scale = 1 / (1 + tangent * (tangent + damping));
}

float Pink::Next(float white) {
    slow[0] = 0.99765f * slow[0] + white * 0.0990460f;
    slow[1] = 0.963f * slow[1] + white * 0.2965164f;
    slow[2] = 0.57f * slow[2] + white * 1.0526913f;
    return (slow[0] + slow[1] + slow[2] + white * 0.1848f) * 0.22f;
}

void Add(Samples& track, const Samples& sound, float at, float level) {
    const size_t start = Frames(std::max(0.0f, at));
    for (size_t i = 0; i < sound.size() && start + i < track.size(); i++) track[start + i] += level * sound[i];
}

void AddAround(Samples& loop, const Samples& sound, float at, float level) {
    size_t to = Frames(at) % loop.size();
    for (float sample : sound) {
        loop[to] += level * sample;
        if (++to == loop.size()) to = 0;
    }
}

Samples Noise(Dice& dice, const NoiseShape& shape) {
    Samples track = Silence(shape.seconds);
    Filter filter;
    Line level(shape.level);
    for (size_t i = 0; i < track.size(); i++) {
        if (i % 16 == 0) filter.Set(shape.frequency(Seconds(i)), shape.q);
        const float x = dice.Swing();
        const float y = shape.pass == Pass::Low    ? filter.Low(x)
                        : shape.pass == Pass::Band ? filter.Band(x)
                                                   : filter.High(x);
        track[i] = level.Next() * y;
    }
    return track;
}

void Tremble(Samples& track, Dice& dice, float amount, float pace) {
    Filter slow(pace, 0.7f);
    // Noise that is cut so low keeps only the root of its share of the whole range.
    const float gain = amount * std::sqrt(static_cast<float>(Rate) / pace);
    for (float& sample : track) sample *= std::max(0.0f, 1 + gain * slow.Low(dice.Swing()));
}

Samples Thump(const ThumpShape& shape) {
    Samples track = Silence(shape.seconds);
    Line pitch(Glide(shape.from, shape.to, shape.glide)), level(Fall(1, shape.fall));
    float phase = 0;
    for (size_t i = 0; i < track.size(); i++) {
        phase += pitch.Next() / static_cast<float>(Rate);
        track[i] = std::sin(TAU * phase) * std::min(1.0f, Seconds(i) / shape.rise) * level.Next();
    }
    return track;
}

void Strike(Samples& track, float at, const Ring& ring) {
    const auto rate = static_cast<float>(Rate);
    if (ring.frequency > 0.42f * rate) return;
    // The ringing body as its own recursion: each frame follows from the last two.
    const float step = TAU * ring.frequency / rate, shrink = std::pow(10.0f, -3 / (ring.fall * rate));
    const float turn = 2 * shrink * std::cos(step), hold = shrink * shrink;
    float last = ring.level * std::sin(ring.phase - step) / shrink;
    float before = ring.level * std::sin(ring.phase - 2 * step) / hold;
    const size_t start = Frames(at), end = std::min(track.size(), start + Frames(ring.fall * 1.3f));
    const float open = ring.soft > 0 ? std::exp(-1 / (ring.soft * rate)) : 0;
    float closed = ring.soft > 0 ? 1 : 0;
    for (size_t i = start; i < end; i++) {
        const float now = turn * last - hold * before;
        before = last;
        last = now;
        track[i] += now * (1 - closed);
        closed *= open;
    }
}

// Stone has no pitch: a burst of noise through two broad bands.
static void KnockStone(Samples& track, Dice& dice, const Piece& piece) {
    const float pitch = dice.Range(0.75f, 1.35f) * 2600 * std::pow(0.07f, piece.size);
    const float upper = pitch * dice.Range(2.1f, 3.4f), bright = dice.Range(0.35f, 0.8f);
    const float fall = 0.006f + 0.055f * piece.size * dice.Range(0.6f, 1.4f);
    const float shrink = std::exp(-1 / (fall * static_cast<float>(Rate)));
    const float rise = 1 / static_cast<float>(1 + Frames(0.0004f + 0.002f * piece.size));
    Filter body(pitch, 1.1f), edge(upper, 0.9f);
    float level = piece.level;
    const size_t start = Frames(piece.at), length = Frames(7 * fall);
    for (size_t i = 0; i < length && start + i < track.size(); i++) {
        const float x = dice.Swing();
        const float attack = std::min(1.0f, static_cast<float>(i + 1) * rise);
        track[start + i] += level * attack * (1.5f * body.Band(x) + bright * edge.Band(x));
        level *= shrink;
    }
    if (piece.size > 0.55f) Strike(track, piece.at, {dice.Range(60, 150), 0.05f, piece.level * 0.4f, 0, 0.002f});
}

void Knock(Samples& track, Dice& dice, const Piece& piece) {
    if (Frames(piece.at) >= track.size()) return;
    if (piece.matter == Matter::Stone) return KnockStone(track, dice, piece);
    const bool metal = piece.matter == Matter::Metal;
    const float lowest = metal ? 1500 * std::pow(0.2f, piece.size) : 5200 * std::pow(0.45f, piece.size);
    const float fall = metal ? 0.12f + 0.5f * piece.size : 0.06f + 0.2f * piece.size;
    for (int i = 0; i < (metal ? 9 : 6); i++) {
        const float times = i == 0 ? 1 : dice.Range(1.1f, 6), length = dice.Range(0.4f, 1.2f);
        const float level = i == 0 ? 0.8f : dice.Range(0.25f, 0.8f);
        Strike(track, piece.at,
               {lowest * times, fall * length * std::pow(times, -0.4f), piece.level * level * std::pow(times, -0.25f)});
    }
    const float click = std::min(lowest * 2.5f, 9000.0f);
    Add(track, Noise(dice, {0.02f, Pass::Band, click, 0.7f, Fall(0.8f * piece.level, 0.028f)}), piece.at);
}

void Shower(Samples& track, Dice& dice, const Hail& hail) {
    float t = hail.from;
    while (true) {
        t -= std::log(1 - dice.Value() * 0.9999f) / std::max(0.5f, hail.rate(t));
        if (t >= hail.to) return;
        const float size = hail.biggest * std::pow(dice.Value(), 2.2f);
        const float level = hail.level * std::pow(size + 0.12f, 1.1f) * dice.Range(0.4f, 1);
        Knock(track, dice, {t, size, level, hail.matter});
    }
}

void Bell(Samples& track, Dice& dice, float at, float note, float level, float damping) {
    constexpr std::array<Ring, 9> TONES = {{{0.5f, 6, 0.55f},
                                            {1, 3.6f, 0.9f},
                                            {1.19f, 2.6f, 0.8f},
                                            {1.5f, 1.6f, 0.35f},
                                            {2, 1.4f, 1},
                                            {2.51f, 0.8f, 0.45f},
                                            {2.66f, 0.7f, 0.4f},
                                            {3.01f, 0.55f, 0.5f},
                                            {4.1f, 0.35f, 0.3f}}};
    for (const Ring& tone : TONES) {
        const float pitch = note * tone.frequency * dice.Range(0.998f, 1.002f), fall = tone.fall * damping;
        const float loud = level * tone.level * dice.Range(0.6f, 1.1f);
        Strike(track, at, {pitch, fall, 0.3f * loud, TAU * dice.Value(), 0.0006f});
        Strike(track, at, {pitch * 1.004f, fall, 0.12f * loud, TAU * dice.Value()});  // they beat against each other
    }
    Add(track, Noise(dice, {0.02f, Pass::Band, 3800, 0.8f, Fall(0.7f * level, 0.014f)}), at);
}

Samples Mass(Dice& dice, const Bulk& bulk) {
    Samples track = Silence(bulk.seconds);
    constexpr std::array<float, 11> BANDS = {32, 52, 84, 136, 220, 356, 577, 934, 1513, 2450, 5200};
    for (size_t band = 0; band < BANDS.size(); band++) {
        const float frequency = BANDS[band], speed = 2.5f + 1.2f * static_cast<float>(band);
        const float base = Decibel(bulk.tilt * std::log2(frequency / 80)) * (frequency < bulk.bottom ? 0.4f : 1);
        Filter filter(frequency, 1.1f);
        float swell = 0, goal = 0, goalUntil = 0, level = 0, step = 0;
        for (size_t i = 0; i < track.size(); i++) {
            if (i % 16 == 0) {
                const float t = Seconds(i);
                if (t >= goalUntil) {
                    goalUntil = t + dice.Range(0.5f, 1.6f) / speed;
                    goal = dice.Bell() * bulk.lively;
                }
                swell += (goal - swell) * speed * 2.2f * Seconds(16);
                const float over = std::max(1.0f, frequency / bulk.top(t));
                const float next = base * Decibel(swell) * bulk.level(t) / (over * over);
                if (i == 0) level = next;
                step = (next - level) / 16;
            }
            level += step;
            track[i] += level * filter.Band(dice.Swing());
        }
    }
    return track;
}

Samples Voice(Dice& dice, const Throat& throat) {
    Samples track = Silence(throat.seconds);
    constexpr std::array<float, 5> SHARPNESS = {2.7f, 3.2f, 3.8f, 4.2f, 3.6f},
                                   LOUDNESS = {1, -0.82f, 0.44f, -0.2f, 0.1f};
    std::array<Filter, 5> mouth;
    Pink pink;
    Line breath(throat.breath), pitch(throat.pitch);
    float phase = 1, pulse = 1, unrest = 0, drift = 0, surge = 0, surgeGoal = 0, tongue = 0, tongueGoal = 0;
    int count = 0;
    const float slow = 45 / static_cast<float>(Rate);
    for (size_t i = 0; i < track.size(); i++) {
        if (i % 2048 == 0) {
            surgeGoal = dice.Bell();
            tongueGoal = dice.Bell();
        }
        surge += (surgeGoal - surge) * slow;
        tongue += (tongueGoal - tongue) * slow * 1.6f;
        const float pressure = breath.Next() * std::max(0.25f, 1 + 0.28f * surge),
                    broken = Smooth(0.3f, 0.9f, pressure);
        phase += throat.size * pitch.Next() * (1 + 0.04f * surge) * (1 + unrest) / static_cast<float>(Rate);
        if (phase >= 1) {
            phase -= 1;
            count++;
            drift = 0.88f * drift + 0.018f * dice.Bell();
            unrest = std::max(-0.6f, drift + (0.02f + 0.1f * broken) * dice.Bell());
            const float weaker = count % 2 ? 1 : 1 - 0.45f * broken;
            pulse = weaker * std::max(0.1f, 1 + 0.42f * broken * dice.Bell());
        }
        // The vocal folds open softly and clap shut.
        const bool open = phase < 0.5f;
        const float gap = open ? std::sin(TAU * phase) : 0;
        const float flow = open ? std::cos(TAU * phase) * (phase < 0.45f ? 1 : 2.5f) : 0;
        const float air = pink.Next(dice.Swing()) * throat.hoarse * (1.1f + 1.8f * broken) * (0.35f + gap);
        const float x = pressure * (pulse * (0.35f * gap + flow) + air);
        if (i % 32 == 0) {
            const float jaw = throat.jaw(Seconds(i)), shift = throat.size * (1 + 0.06f * tongue);
            for (size_t k = 0; k < mouth.size(); k++)
                mouth[k].Set(Mix(throat.closed[k], throat.open[k], jaw) * shift, SHARPNESS[k]);
        }
        for (size_t k = 0; k < mouth.size(); k++) track[i] += LOUDNESS[k] * mouth[k].Band(x);
    }
    return track;
}

void Normalize(Samples& track, float peak) {
    float highest = 0;
    for (float sample : track) highest = std::max(highest, std::abs(sample));
    if (highest == 0) return;
    for (float& sample : track) sample *= peak / highest;
}

void Drive(Samples& track, float amount) {
    Normalize(track);
    for (float& sample : track) sample = std::tanh(amount * sample) / std::tanh(amount);
}

void Cut(Samples& track, Pass pass, float frequency) {
    Filter filter(frequency, 0.7f);
    for (float& sample : track) sample = pass == Pass::Low ? filter.Low(sample) : filter.High(sample);
}

// ---- Places ----

namespace {

struct PlaceShape {
    float width, tail, bright;
};

// Echoes between two rows of houses, then a tail that darkens; as loud in all as what it answers.
Samples Answer(Place place, int ear) {
    constexpr std::array<PlaceShape, 3> SHAPES = {{{14, 0.7f, 0.85f}, {24, 1.5f, 0.78f}, {60, 2.6f, 0.66f}}};
    const PlaceShape& shape = SHAPES[static_cast<size_t>(place)];
    Dice dice("place", static_cast<int>(place) * 2 + ear);
    Samples answer = Silence(std::min(1.8f, shape.tail * 1.1f));
    const float left = shape.width * dice.Range(0.3f, 0.7f);
    for (float wall : {left, shape.width - left})
        for (int turn = 0; turn < 7; turn++) {
            const float at = 2 * (wall + static_cast<float>(turn) * shape.width) / 340;
            const Samples clap =
                Noise(dice, {0.0012f, Pass::Low, 9000, 0.7f, 0.18f * std::pow(0.62f, static_cast<float>(turn))});
            Add(answer, clap, at);
        }
    constexpr std::array<float, 6> BANDS = {120, 300, 700, 1500, 3200, 7000};
    for (size_t band = 0; band < BANDS.size(); band++) {
        const auto k = static_cast<float>(band);
        const float fall = shape.tail * std::pow(1 - 0.14f * k, 1.2f);
        const float level = 0.055f * std::pow(shape.bright, k) * std::sqrt(700 / BANDS[band]);
        const Curve sinks = [=](float t) {
            return level * (1 - std::exp(-t / 0.03f)) * std::pow(10.0f, -3 * t / fall);
        };
        Add(answer, Noise(dice, {Seconds(answer.size()), Pass::Band, BANDS[band], 0.9f, sinks}), 0.012f);
    }
    double power = 0;
    for (float sample : answer) power += sample * sample;
    for (float& sample : answer) sample /= static_cast<float>(std::sqrt(power));
    return answer;
}

// Made once for each place and length. The second ear is the imaginary part: one transformation carries both.
const Fourier::Line& AnswerOf(Place place, size_t length) {
    static std::map<std::array<size_t, 3>, Fourier::Line> answers;
    Fourier::Line& line = answers[{static_cast<size_t>(place), length, static_cast<size_t>(Rate)}];
    if (line.empty()) {
        const Samples left = Answer(place, 0), right = Answer(place, 1);
        line.resize(length);
        for (size_t i = 0; i < std::min(length, left.size()); i++) line[i] = {left[i], right[i]};
        Fourier::Transform(line);
    }
    return line;
}

Fourier::Line Answered(const Samples& sound, Place place, size_t length) {
    Fourier::Line line(length);
    for (size_t i = 0; i < sound.size(); i++) line[i] = {sound[i], 0};
    Fourier::Transform(line);
    const Fourier::Line& answer = AnswerOf(place, length);
    for (size_t i = 0; i < length; i++) line[i] = Fourier::Times(line[i], answer[i]);
    Fourier::Back(line);
    return line;
}

}  // namespace

void Echo(Samples& track, Place place, float level) {
    // What comes after the track's end is lost anyway, so the answer needs no more than the track's own length.
    const Fourier::Line echo = Answered(track, place, Fourier::LengthFor(2 * track.size()));
    for (size_t i = 0; i < track.size(); i++) track[i] += level * echo[i].real;
}

std::array<Samples, 2> EchoAround(const Samples& loop, Place place) {
    const Fourier::Line echo = Answered(loop, place, Fourier::LengthFor(loop.size() + Frames(1.8f)));
    std::array<Samples, 2> ears = {Samples(loop.size()), Samples(loop.size())};
    for (size_t i = 0; i < std::min(echo.size(), 2 * loop.size()); i++) {
        ears[0][i % loop.size()] += echo[i].real;
        ears[1][i % loop.size()] += echo[i].imaginary;
    }
    return ears;
}

// ---- The last steps ----

void Limit(Samples& track, float push) {
    Normalize(track, Decibel(push));
    // The gain goes down before a peak comes: the lowest that any of the next 3 ms needs, then evened out over 3 ms.
    const size_t ahead = Frames(0.003f);
    const float release = std::exp(-1 / (0.06f * static_cast<float>(Rate)));
    Samples gain(track.size() + ahead, 1);
    float now = 1;
    std::vector<size_t> lowest;  // places of falling need, the strictest first
    size_t first = 0;
    const auto need = [&](size_t i) {
        return i < track.size() ? std::min(1.0f, 1 / (std::abs(track[i]) + 1e-9f)) : 1.0f;
    };
    for (size_t i = 0; i < gain.size(); i++) {
        while (lowest.size() > first && need(lowest.back()) >= need(i)) lowest.pop_back();
        lowest.push_back(i);
        if (lowest[first] + ahead < i) first++;
        now = std::min(need(lowest[first]), 1 - (1 - now) * release);
        gain[i] = now;
    }
    double sum = 0;
    for (size_t i = 0; i < gain.size(); i++) {
        sum += gain[i];
        if (i >= ahead) {
            track[i - ahead] *= std::min(static_cast<float>(sum / static_cast<double>(ahead + 1)), need(i - ahead));
            sum -= gain[i - ahead];
        }
    }
}

void Finish(Samples& track, const Finishing& finishing) {
    if (finishing.drive > 0) Drive(track, finishing.drive);
    if (finishing.seconds > 0) track.resize(Frames(finishing.seconds));
    if (finishing.echo > 0) {
        Normalize(track);
        Echo(track, finishing.place, finishing.echo);
    }
    if (finishing.push > 0) Limit(track, finishing.push);
    Cut(track, Pass::High, 26);
    const size_t fade = std::min(track.size(), Frames(finishing.fade));
    for (size_t i = 0; i < fade; i++)
        track[track.size() - 1 - i] *= Smooth(0, static_cast<float>(fade), static_cast<float>(i));
    for (size_t i = 0; i < std::min<size_t>(24, track.size()); i++) track[i] *= static_cast<float>(i) / 24;
    Normalize(track, 0.89f);
}

}  // namespace vantorel::foley
