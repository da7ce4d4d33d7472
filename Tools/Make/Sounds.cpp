// Renders every sound of the game from nothing but arithmetic: single sounds in several takes, loops, and the table
// that says how loud each take is and when it strikes.
//
//     make_sounds FOLDER [NAME...]     writes FOLDER/Sfx/NAME_TAKE.wav and FOLDER/SfxPunch.txt; with names only these
//                                      sounds, and no table

#include <cstdio>
#include <filesystem>

#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Tools/Loudness.h"
#include "Tools/Make/Sounds/Recipes.h"
#include "Tools/Wave.h"

using namespace vantorel;
using namespace vantorel::foley;

static bool Write(const std::filesystem::path& file, std::span<const Samples> ears) {
    Samples mixed;
    mixed.reserve(ears.size() * ears[0].size());
    for (size_t i = 0; i < ears[0].size(); i++)
        for (const Samples& ear : ears) mixed.push_back(ear[i]);
    return Files::Write(file, WaveFile(mixed, static_cast<int>(ears.size()), Rate));
}

struct Punch {
    float loudness = 0, at = 0;
};

// The loudest tenth of a second and its middle.
static Punch Measure(const Samples& track) {
    const size_t window = Frames(0.1f);
    Punch best;
    for (size_t from = 0; from + window <= track.size(); from += window / 4) {
        double sum = 0;
        for (size_t i = from; i < from + window; i++) sum += track[i] * track[i];
        const auto loudness = static_cast<float>(std::sqrt(sum / static_cast<double>(window)));
        if (loudness > best.loudness) best = {loudness, Seconds(from + window / 2)};
    }
    return best;
}

static Loudness LoudnessOf(const Ears& ears) {
    Loudness loudness(Rate);
    for (const Samples& ear : ears) loudness.AddEar(ear);
    return loudness;
}

static void Amplify(Ears& ears, float decibel) {
    for (Samples& ear : ears)
        for (float& sample : ear) sample *= Decibel(decibel);
}

// Nobody hears the last of an echo, and it would fill many a megabyte.
static void EndSooner(std::span<Samples> ears) {
    float peak = 0;
    for (const Samples& ear : ears)
        for (float sample : ear) peak = std::max(peak, std::abs(sample));
    const auto heard = [&](float sample) { return std::abs(sample) > peak * Decibel(-46); };
    size_t end = 0;
    for (const Samples& ear : ears)
        end = std::max<size_t>(end, ear.rend() - std::find_if(ear.rbegin(), ear.rend(), heard));
    const float fade = std::min(0.05f, Seconds(end));
    for (Samples& ear : ears) {
        ear.resize(end);
        for (size_t i = end - Frames(fade); i < end; i++) ear[i] *= Smooth(0, fade, Seconds(end - 1 - i));
    }
}

int main(int count, char** arguments) {
    if (count < 2) return std::fprintf(stderr, "usage: make_sounds FOLDER [NAME...]\n"), 2;
    const std::filesystem::path folder = arguments[1], sounds = folder / "Sfx";
    const std::vector<std::string_view> wanted(arguments + 2, arguments + count);
    const auto wants = [&](std::string_view name) {
        return wanted.empty() || std::find(wanted.begin(), wanted.end(), name) != wanted.end();
    };
    if (wanted.empty()) std::filesystem::remove_all(sounds);  // takes that no longer exist must not be heard

    std::string table;
    for (std::span<const Recipe> kind : {Ruins(), Beasts(), Machines(), Notes()}) {
        for (const Recipe& recipe : kind) {
            for (int take = 1; take <= recipe.takes && wants(recipe.name); take++) {
                Dice dice(recipe.name, take);
                std::array<Samples, 1> track = {recipe.make(dice)};
                EndSooner(track);
                const std::string name = Format("{0}_{1}", recipe.name, take);
                if (!Write(sounds / (name + ".wav"), track)) return 1;
                const Punch punch = Measure(track[0]);
                table += Format("{0}\t{1}\t{2}\n", name, punch.loudness, recipe.moment < 0 ? punch.at : recipe.moment);
            }
        }
    }

    Rate = 24000;
    for (const LoopRecipe& recipe : Loops()) {
        if (!wants(recipe.name)) continue;
        Dice dice(recipe.name, 1);
        Ears ears = recipe.make(dice);
        Amplify(ears, recipe.loudness - static_cast<float>(LoudnessOf(ears).Whole()));
        if (!Write(sounds / Format("{0}_1.wav", recipe.name), ears)) return 1;
    }
    for (const CallRecipe& recipe : Calls()) {
        for (int take = 1; take <= recipe.takes && wants(recipe.name); take++) {
            Dice dice(recipe.name, take);
            Ears ears = Heard(recipe, dice);
            EndSooner(ears);
            Amplify(ears, dice.Range(-34, -29) - static_cast<float>(LoudnessOf(ears).Loudest()));
            if (!Write(sounds / Format("{0}_{1}.wav", recipe.name, take), ears)) return 1;
        }
    }
    return wanted.empty() && !Files::Write(folder / "SfxPunch.txt", table) ? 1 : 0;
}
