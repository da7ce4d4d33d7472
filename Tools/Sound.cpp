// Judges sounds without ears: tool_sound FILE... [-o sounds.png] prints a line of figures for each file and draws it:
// its wave, and below which pitches sound when. Four pictures stand in a row, in the order of the lines.
//
//     LUFS     as both ears hear it: the loudest 0.4 seconds, and the whole
//     attack   ms from a tenth to nine tenths of the peak
//     crest    dB from the mean level to the peak
//     -20 dB   seconds after the peak until it has died away
//     octaves  dB of the whole, around 31 Hz, 63 Hz, ... 16 kHz
#include <array>
#include <cstdio>
#include <cstring>
#include <filesystem>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Sound.h"
#include "Tools/Fourier.h"
#include "Tools/Loudness.h"

using namespace vantorel;

namespace {

// Each picture keeps a gap of 10 pixels at its right. From the bottom up come 290 - 50 - 10 = 230
// rows of pitches, then the wave.
constexpr int WIDTH = 380, WAVE = 50, HEIGHT = 290, COLUMNS = 4;  // of one picture, in pixels

// How strong each pitch is in the twentieth of a second or so around a moment.
std::vector<float> Spectrum(const std::vector<float>& sound, size_t middle, size_t window) {
    Fourier::Line line(window);
    for (size_t i = 0; i < window; i++) {
        const size_t at = middle + i;
        // The window is centred on middle. The first test must come before the subtraction, which
        // would wrap round for unsigned numbers. Places before or after the sound are skipped.
        if (at < window / 2 || at - window / 2 >= sound.size()) continue;
        // The bow rises from 0 at the edge to 1 at the centre, so that the cut ends don't smear a
        // tone over other pitches.
        const float bow = 0.5f - 0.5f * std::cos(6.2831853f * static_cast<float>(i) / static_cast<float>(window));
        line[i].real = sound[at - window / 2] * bow;
    }
    Fourier::Transform(line);
    // For real input the upper half of the transform mirrors the lower. Entry i stands for i *
    // rate / window Hz.
    std::vector<float> power(window / 2);
    for (size_t i = 0; i < power.size(); i++)
        power[i] = line[i].real * line[i].real + line[i].imaginary * line[i].imaginary;
    return power;
}

// Print and Draw both take their window from here. At 44100 Hz it asks for 1764 samples, 40 ms.
size_t WindowOf(const SoundClip& clip) { return Fourier::LengthFor(static_cast<size_t>(clip.rate) / 25); }

// Takes a power, not an amplitude. The tiny addend keeps the logarithm finite: silence gives -120.
float Decibel(double power) { return static_cast<float>(10 * std::log10(power + 1e-12)); }

// The level every 5 ms or so.
std::vector<float> Levels(const std::vector<float>& sound, size_t step) {
    std::vector<float> levels;
    // A step must be above zero, or the loop would never advance. An incomplete step at the end is
    // dropped.
    for (size_t from = 0; from + step <= sound.size(); from += step) {
        double sum = 0;
        for (size_t i = from; i < from + step; i++) sum += sound[i] * sound[i];
        levels.push_back(static_cast<float>(std::sqrt(sum / static_cast<double>(step))));
    }
    return levels;
}

void Print(const std::string& name, const SoundClip& clip, const std::vector<float>& sound) {
    Loudness loudness(clip.rate);
    for (int ear = 0; ear < 2; ear++) {
        std::vector<float> samples(clip.Frames());
        // With one channel, ear % 1 is 0 both times, so both ears hear the same. Of more than two
        // channels, the first two count.
        for (size_t i = 0; i < samples.size(); i++) samples[i] = clip.samples[i * clip.channels + ear % clip.channels];
        loudness.AddEar(samples);
    }
    const auto rate = static_cast<float>(clip.rate);
    float peak = 0;
    double power = 0;
    for (float sample : sound) {
        peak = std::max(peak, std::abs(sample));
        power += sample * sample / static_cast<double>(sound.size());
    }
    // About a millisecond, 44 samples at 44100 Hz, which is why differences between places in
    // levels are printed as ms below.
    const size_t step = static_cast<size_t>(clip.rate) / 1000;
    const std::vector<float> levels = Levels(sound, step);
    const auto highest = std::max_element(levels.begin(), levels.end());
    const auto reaches = [&](float part) {
        return std::find_if(levels.begin(), highest, [&](float level) { return level >= part * *highest; });
    };
    // Searches from the end, so a dip below a tenth of the highest level (-20 dB) doesn't count as
    // the end if the sound swells again.
    const auto last =
        std::find_if(levels.rbegin(), levels.rend(), [&](float level) { return level >= 0.1f * *highest; });
    // The peak is an amplitude, so its decibels are doubled to match those of the power. A full
    // sine has peak 1 and power 0.5: 0 + 3.0 = 3.0 dB crest.
    std::printf(
        "%-22s %5.2f s  peak %4.2f at %4.2f s  %5.1f %5.1f LUFS  attack %4d ms  crest %4.1f dB  -20 dB %5.2f s |",
        name.c_str(), clip.Length(), peak, static_cast<float>(highest - levels.begin()) / 1000, loudness.Loudest(),
        loudness.Whole(), static_cast<int>(reaches(0.9f) - reaches(0.1f)), 2 * Decibel(peak) - Decibel(power),
        static_cast<float>(last.base() - highest) / 1000);

    std::array<double, 10> octaves{};
    double all = 0;
    const size_t window = WindowOf(clip);
    // Windows overlap by half, so what the bow fades at the edge of one lies near the middle of
    // the next.
    for (size_t middle = 0; middle < sound.size(); middle += window / 2) {
        const std::vector<float> spectrum = Spectrum(sound, middle, window);
        // Entry 0 is the constant offset. It has no pitch, and its logarithm would be infinite.
        for (size_t i = 1; i < spectrum.size(); i++) {
            const float pitch = static_cast<float>(i) * rate / static_cast<float>(window);
            // Rounds to the nearest octave centre: 1000 / 31.25 = 32 gives 5, and 45 Hz gives
            // 1.03, hence 1. Pitches outside the ten octaves still count in the whole.
            const auto octave = static_cast<int>(std::floor(std::log2(pitch / 31.25f) + 0.5f));
            if (octave >= 0 && octave < 10) octaves[octave] += spectrum[i];
            all += spectrum[i];
        }
    }
    for (double octave : octaves) std::printf(" %3.0f", Decibel(octave / all));
    std::printf("\n");
}

Image::Pixel Heat(float x) {
    constexpr std::array<std::array<float, 3>, 5> STEPS = {
        {{0, 0, 4}, {81, 18, 124}, {183, 55, 121}, {252, 137, 97}, {252, 253, 191}}};
    // Staying just below 4 keeps step at 3 or less, so that step + 1 is still a colour in the
    // table. An x of 0.5 lands exactly on the middle one.
    const float place = std::clamp(x, 0.0f, 0.9999f) * 4;
    const auto step = static_cast<size_t>(place);
    Image::Pixel pixel{0, 0, 0, 255};
    for (size_t i = 0; i < 3; i++)
        pixel[i] = static_cast<uint8_t>(STEPS[step][i] +
                                        (STEPS[step + 1][i] - STEPS[step][i]) * (place - static_cast<float>(step)));
    return pixel;
}

void Draw(Image& sheet, int left, int bottom, const SoundClip& clip, const std::vector<float>& sound) {
    constexpr int PITCHES = HEIGHT - WAVE - 10;
    // The column after the last maps to sound.size(), so the columns together cover each sample
    // exactly once.
    const auto at = [&](int x) { return sound.size() * static_cast<size_t>(x) / (WIDTH - 10); };
    const size_t window = WindowOf(clip);
    std::vector<std::vector<float>> columns(WIDTH - 10);
    // Colours are relative to the loudest entry of the whole picture, so all spectra are gathered
    // before any is painted.
    float loudest = 0;
    for (int x = 0; x < WIDTH - 10; x++) {
        columns[x] = Spectrum(sound, at(x), window);
        for (float power : columns[x]) loudest = std::max(loudest, power);
        // Starting from 0 ties each bar to the centre line, even where a short sound leaves a
        // column without samples.
        float low = 0, high = 0;
        for (size_t i = at(x); i < at(x + 1); i++) {
            low = std::min(low, sound[i]);
            high = std::max(high, sound[i]);
        }
        for (int y = static_cast<int>(low * WAVE / 2); y <= static_cast<int>(high * WAVE / 2); y++)
            sheet.Set(left + x, std::min(bottom + HEIGHT - 12, bottom + PITCHES + WAVE / 2 + y), {230, 230, 230, 255});
    }
    // 30 Hz below, 20 kHz above, with fine lines at 100 Hz, 1 kHz and 10 kHz.
    const auto bin = [&](int y) {
        // Equal heights are equal ratios: halfway up, at row 115, lies 775 Hz.
        const float pitch = 30 * std::pow(20000.0f / 30, static_cast<float>(y) / PITCHES);
        return static_cast<size_t>(pitch * static_cast<float>(window) / static_cast<float>(clip.rate));
    };
    for (int y = 0; y < PITCHES; y++) {
        // Low rows are narrower than one entry, so several may show the same one. At least one is
        // taken, as the maximum of an empty range can't be read.
        const size_t first = bin(y), last = std::max(first + 1, bin(y + 1));
        // Low sample rates hold no pitches above half the rate, and those rows keep the
        // background.
        if (last > window / 2) break;
        for (int x = 0; x < WIDTH - 10; x++) {
            const float power = *std::max_element(columns[x].begin() + first, columns[x].begin() + last);
            // The loudest entry gets 1, and anything 75 dB or more below it the darkest colour.
            sheet.Set(left + x, bottom + y, Heat(1 + (Decibel(power) - Decibel(loudest)) / 75));
        }
    }
    for (float pitch : {100.0f, 1000.0f, 10000.0f}) {
        // The inverse of bin's pitch formula: 1 kHz falls on row 124.
        const int y = static_cast<int>(PITCHES * std::log(pitch / 30) / std::log(20000.0f / 30));
        for (int x = 0; x < WIDTH - 10; x += 6) sheet.Set(left + x, bottom + y, {120, 200, 200, 255});
    }
}

}  // namespace

int main(int count, char** arguments) {
    std::filesystem::path picture = "sounds.png";
    std::vector<std::filesystem::path> files;
    for (int i = 1; i < count; i++) {
        // A final -o with nothing after it is taken as a file name.
        if (std::strcmp(arguments[i], "-o") == 0 && i + 1 < count)
            picture = arguments[++i];
        else
            files.emplace_back(arguments[i]);
    }
    if (files.empty()) return std::fprintf(stderr, "usage: tool_sound FILE... [-o sounds.png]\n"), 2;

    // Rounds up: 5 files need (5 + 3) / 4 = 2 rows.
    const int total = static_cast<int>(files.size()), rows = (total + COLUMNS - 1) / COLUMNS;
    Image sheet(std::min(total, COLUMNS) * WIDTH, rows * HEIGHT, {40, 40, 40, 255});
    for (int i = 0; i < total; i++) {
        const std::optional<Bytes> bytes = Files::Read(files[i]);
        const SoundClipRef clip = bytes ? SoundClip::Decode(*bytes, files[i].stem().string()) : nullptr;
        // The first file that fails ends the run before the picture is written, though earlier
        // lines are already printed.
        if (!clip || clip->Frames() == 0) return std::fprintf(stderr, "%s holds no sound\n", files[i].c_str()), 1;
        std::vector<float> sound(clip->Frames());
        // Averages the channels of each moment: 0.5 and 0.1 become 0.3. Print measures loudness
        // from the clip itself, where opposite channels don't cancel out.
        for (size_t k = 0; k < clip->samples.size(); k++)
            sound[k / clip->channels] += clip->samples[k] / static_cast<float>(clip->channels);
        Print(clip->name, *clip, sound);
        // Rows count from the bottom, so the first files get the highest one.
        Draw(sheet, i % COLUMNS * WIDTH, (rows - 1 - i / COLUMNS) * HEIGHT, *clip, sound);
    }
    return Files::Write(picture, sheet.Png()) ? 0 : 1;
}
