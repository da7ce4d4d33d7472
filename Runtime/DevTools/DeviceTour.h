// Plays one city after another, each for the same time, and measures every frame: what this machine makes of the game.
// On the way it takes pictures and tries what each part of the drawing costs. What it leaves in its folder:
//
//     summary.txt, summary.json   a row for each city, written anew after each
//     timeline.csv                a row for each five seconds
//     2_neon_1.jpg                the second city's first picture
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Component.h"
#include "Engine/Math.h"
#include "Runtime/DevTools/GpuProbe.h"
#include "Runtime/Sim/GState.h"

namespace vantorel {

class Sim;

class DeviceTour : public Behaviour {
public:
    // What the summary tells of a city. Times in milliseconds.
    struct LevelRow {
        std::string key, name, tierStart, tierEnd;
        int frames = 0, over20 = 0, over33 = 0, over50 = 0;  // frames, and those that took longer
        float fps = 0, p50 = 0, p95 = 0, p99 = 0, max = 0;
        float minScale = 9;
        float vantorel = 0;                     // the highest score
        int footprintMB = -1, availMinMB = -1;  // the most that the game took, the least that was left
        int thermalMax = 0, size = 0, deaths = 0, wins = 0, bodies = 0, frags = 0, units = 0;
        bool boss = false;
        int stepsDown = 0, stepsUp = 0;  // of quality
        int grabs = 0, doubles = 0;      // aircraft that were caught, and those that hit another one
        std::vector<Vec2> hitches;       // the first frames above 50 ms: when, and how long
        GpuProbe::Counts counts;
        std::optional<GpuProbe::Sweep> sweep;
    };
    // A city while it is played.
    struct Level {
        LevelRow row;
        std::vector<float> ms;  // of every frame
    };
    static LevelRow RowOf(Level level);
    static float Pct(const std::vector<float>& sorted, double part);  // the value that this part doesn't exceed

    struct Report {
        std::string cities;
        float secsPerLevel = 0;
        int levelsPlanned = 0;
        std::vector<LevelRow> levels;

        bool Complete() const { return static_cast<int>(levels.size()) >= levelsPlanned; }
        std::string Text() const;
        std::string Json() const;
    };

    // As the switches say (see DevTools).
    explicit DeviceTour(std::filesystem::path folder);
    bool Finished() const { return report.Complete(); }

protected:
    void Update() override;

private:
    struct Stop {
        std::string key;
        int pick = 0;
        std::optional<int> look;
    };
    struct Window {  // of the timeline
        float time = 0, sum = 0, worst = 0;
        int frames = 0;
        GpuProbe::Counts counts;
    };

    void ReadStops(const std::string& list);
    void Load();
    void Begin();
    void Count(int sign);  // what others count through all levels: taken off at the beginning, added at the end
    void HoldStill(Sim& sim);
    void Sample(const Sim& sim, float dt);
    void SampleDevice();
    void WriteTimeline(const Sim& sim);
    void TakeShot();
    void End();

    const std::filesystem::path folder;
    std::vector<Stop> stops;
    float secs = 150;
    int shots = 3;
    bool sweeps = true;
    float sweepAt = 45;
    std::vector<std::string> only;  // of the sweep's changes
    bool bench = false;             // the kaiju stands still, at noon, at a fixed quality

    double t0;
    bool begun = false;
    Report report;
    std::optional<Level> cur;
    float levelT = 0, sampleT = 0;
    int skipFrames = 0;  // that aren't measured: after a load, a picture or a sweep
    int shotsTaken = 0;
    bool placed = false;
    GS lastState = GS::Title;
    Window window;
};

}  // namespace vantorel
