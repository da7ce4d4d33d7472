// Writes the runs that ship with the game: one rival for each city whose offset is known, from a beginner's to a
// master's. They are drawn up, not played: the kaiju walks from crossing to crossing and the damage grows as it does in
// real runs.
//
//     make_duels FOLDER       writes FOLDER/DuelsIndex.txt and FOLDER/Duels/…

#include <cmath>
#include <cstdio>
#include <filesystem>

#include "Engine/Cosmetic.h"
#include "Engine/DateTime.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Runtime/App/M3.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Online/Names.h"

using namespace vantorel;

static constexpr float WEAKEST = 6.3f, STRONGEST = 10.3f;  // adjusted scores
static constexpr float SAMPLE = 1.0f / 30;

static DuelRec Header(int seed, float adjusted) {
    DuelRec run;
    int league = Duel::LeagueOfVant(adjusted);
    run.seed = seed;
    run.skin = Skins::All()[Cosmetic::Int(0, 2)].id;
    run.platform = "Linux";
    run.name = Names::Of(seed);
    run.when = DateTime::Of(2026, 10, 1).ticks + seed;
    run.synthetic = true;
    run.end = Duel::LENGTH;
    run.score = static_cast<float>(std::pow(10, (adjusted + DuelMatch::Offset(seed) + 12) / 2));
    auto level = [=] { return static_cast<uint8_t>(Cosmetic::Int(Duel::Cap(league) / 2, Duel::Cap(league) + 1)); };
    run.kit = {level(), level(), level(), level(), level()};
    if (league > 0) run.addons = {static_cast<uint8_t>(Cosmetic::Int(1, 5)), std::max<uint8_t>(1, level()), 0, 0};
    run.hurt = Duel::HurtFor(league);
    return run;
}

// Along the streets, a blow every second or so, each worth more than the last.
static void Play(DuelRec& run) {
    const std::vector<Vec3> spots = Duel::SpotCandidates(run.seed, true);
    Vec3 pos = spots[0], goal = pos;
    float heading = Duel::HeadingAt(pos, true), nextBlow = 1.5f, done = 0, speed = 0;
    for (int i = 0; i <= static_cast<int>(Duel::LENGTH / SAMPLE); i++) {
        float t = static_cast<float>(i) * SAMPLE;
        Vec3 way = goal - pos;
        if (glm::length(way) < 1) {
            // The next crossing, on along one street or the other; the arena has 7 by 3.
            bool across = Cosmetic::Value() < 0.7f;
            float step = Cosmetic::Value() < 0.5f ? -46 : 46;
            Vec3 next = goal + (across ? Vec3(step, 0, 0) : Vec3(0, 0, step));
            if (next.x >= -277 && next.x <= 1 && std::abs(next.z) <= 47) goal = next;
            way = goal - pos;
        }
        if (t >= nextBlow) {
            run.acts.push_back({.tr = t, .act = 1, .side = Cosmetic::Int(0, 2) * 2 - 1});
            nextBlow = t + Cosmetic::Range(0.7f, 1.6f);
            done = std::pow(t / Duel::LENGTH, 2.2f);
        }
        speed = t < nextBlow - 0.5f ? 9.0f : 3.0f;
        if (glm::length(way) > 0.01f) {
            pos += glm::normalize(way) * std::min(speed * SAMPLE, glm::length(way));
            heading += M3::WrapA(std::atan2(way.x, way.z) - heading) * 0.15f;
        }
        DuelRec::Key key;
        key.tr = key.gt = t;
        key.dtr = key.dts = i > 0 ? SAMPLE : 0;
        key.pos = pos;
        key.aim = {std::sin(heading), 0, std::cos(heading)};
        key.heading = heading;
        key.speed = speed;
        key.S = key.St = 1 + 0.4f * t / Duel::LENGTH;
        key.tier = static_cast<int>(4 * t / Duel::LENGTH);
        key.hp = 100 - 0.8f * t;
        key.energy = 100;
        key.moveY = 1;
        key.damage = run.score * done;
        key.mult = 1;
        key.level = 1 + static_cast<int>(t / 15);
        key.alive = true;
        run.keys.push_back(key);
    }
    run.keys.back().damage = run.score;
}

int main(int count, char** arguments) {
    if (count != 2) return std::fprintf(stderr, "usage: make_duels FOLDER\n"), 2;
    std::filesystem::path folder = arguments[1];
    const std::vector<int>& seeds = DuelMatch::KnownDistricts();
    std::string index = "# name, then the run's header\n";
    for (size_t i = 0; i < seeds.size(); i++) {
        // Spread evenly, and over all regions at every strength.
        size_t place = i * 29 % seeds.size();
        float adjusted =
            WEAKEST + (STRONGEST - WEAKEST) * static_cast<float>(place) / static_cast<float>(seeds.size() - 1);
        Cosmetic::Seed(seeds[i]);
        DuelRec run = Header(seeds[i], adjusted);
        Play(run);
        std::string name = Format("run-{0}.vdr", run.seed);
        if (!Files::Write(folder / "Duels" / name, run.Write())) return 1;
        index += run.IndexLine(name) + "\n";
    }
    return Files::Write(folder / "DuelsIndex.txt", index) ? 0 : 1;
}
