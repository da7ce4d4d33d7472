#include "Runtime/DevTools/DeviceTour.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Picture.h"
#include "Engine/Split.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/DevTools/DeviceStats.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/StateName.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace fs = std::filesystem;

namespace {

constexpr const char* CITIES = "millbrook,neon,lionmark,endless.neon";
constexpr const char* BENCH_CHANGES =
    "hide ground,hide trees,trees cast no shadow,tree shadows full,hide buildings,no shadows,no tilt blur,"
    "hide sky+clouds";

// A switch, or a line "tourSecs = 30" of a file.
std::optional<std::string> Setting(const std::string& name, const fs::path& file) {
    if (auto given = Autopilot::Arg("-" + name)) return given;
    std::optional<std::string> found;
    const std::string text = Files::ReadText(file).value_or("");
    for (std::string_view part : Split(text, '\n')) {
        const std::string line = Trimmed(part);
        const size_t end = std::min(line.find_first_of(" =\t"), line.size());
        const size_t value = line.find_first_not_of(" =\t", end);
        if (line.substr(0, end) == name && value != line.npos) found = line.substr(value);
    }
    return found;
}

int Megabytes(int64_t bytes) { return bytes > 0 ? static_cast<int>(bytes >> 20) : -1; }

}  // namespace

DeviceTour::DeviceTour(fs::path folder) : folder(std::move(folder)), t0(Clock::Real()) {
    const auto text = [&, file = this->folder.parent_path() / "tour.cfg"](const char* name, const char* absent) {
        return Setting(name, file).value_or(absent);
    };
    const auto number = [&](const char* name, float absent) { return ParseFloat(text(name, "")).value_or(absent); };

    const std::string cities = text("tour", "");
    ReadStops(cities.empty() || cities == "1" ? CITIES : cities);
    bench = text("tourBench", "") == "1";
    if (const float given = number("tourSecs", secs); given > 0) secs = given;
    shots = std::clamp(static_cast<int>(number("tourShots", 3)), 0, 12);
    sweeps = text("tourSweep", "") != "0";
    sweepAt = std::clamp(number("tourSweepAt", 45), 5.0f, std::max(5.0f, secs - 10));
    const std::string changes = text("tourSweepOnly", bench ? BENCH_CHANGES : "");
    if (!changes.empty())
        for (std::string_view change : Split(changes, ',')) only.push_back(Trimmed(change));

    for (const Stop& stop : stops) report.cities += (report.cities.empty() ? "" : ", ") + stop.key;
    report.secsPerLevel = secs;
    report.levelsPlanned = static_cast<int>(stops.size());
    for (const fs::path& old : Files::In(this->folder))
        if (std::error_code gone; old.extension() == ".jpg") fs::remove(old, gone);
    Files::Write(this->folder / "timeline.csv",
                 "t,level,fps,avg_ms,worst_ms,gpu_ms,cpu_ms,main_ms,render_ms,scale,tier,footprint_mb,avail_mb,thermal,"
                 "M,size,bodies,frags,units,state,tris_k,verts_k,draws,setpass,casters,upload_kb\n");
    Log::Info(
        Format("[tour] {0}: {1:F0} s each, {2} pictures, to {3}", report.cities, secs, shots, this->folder.string()));
}

// "neon,endless.bay@0": keys or numbers of picks, with a look where one is named.
void DeviceTour::ReadStops(const std::string& list) {
    for (std::string_view entry : Split(list, ',')) {
        const std::string name = Trimmed(entry);
        const size_t at = std::min(name.find('@'), name.size());
        const int pick = Progress::FromArg(name.substr(0, at));
        if (pick < 0) {
            Log::Error(Format("[tour] no level \"{0}\"", entry));
            continue;
        }
        Stop stop{Progress::Key(pick), pick, {}};
        if (at < name.size()) stop.look = ParseInt(name.substr(at + 1));
        if (stop.look) stop.key += "@" + ToText(*stop.look);
        stops.push_back(stop);
    }
    if (stops.empty()) stops.push_back({Progress::Key(0), 0, {}});
}

void DeviceTour::Load() {
    begun = true;
    const Stop& stop = stops[report.levels.size()];
    Look::Override = stop.look;
    vantorel::Level::LoadCity(stop.pick, true, false);
}

void DeviceTour::Update() {
    if (Finished() || !Sim::I) return;
    if (!begun) return Load();
    Sim& sim = *Sim::I;
    if (!cur) {
        if (sim.G.state != GS::Play) return;
        Begin();
    }
    if (bench) HoldStill(sim);
    if (GpuProbe::Running) return;
    if (sweeps && !cur->row.sweep && levelT >= sweepAt) {
        skipFrames = 8;
        Log::Info("[tour] GPU sweep, " + cur->row.key);
        GpuProbe::Run(cur->row.sweep.emplace(), only).Drop();
        return;
    }
    const float dt = Clock::UnscaledStep;
    levelT += dt;
    Sample(sim, dt);
    sampleT -= dt;
    if (sampleT <= 0) SampleDevice();
    window.time += dt;
    if (window.time >= 5 && window.frames > 0) WriteTimeline(sim);
    if (shotsTaken < shots && levelT >= secs * static_cast<float>(shotsTaken + 1) / static_cast<float>(shots + 1))
        TakeShot();
    if (levelT >= secs) End();
}

void DeviceTour::Begin() {
    if (bench) {
        Quality::Hold(QTier::Low, 0.62f);
        Tod::Pinned = -1;
        Tod::Begin(12.5f);
        Tod::Running = false;
    }
    const Stop& stop = stops[report.levels.size()];
    cur = Level();
    cur->row.key = stop.key;
    cur->row.name = Progress::Name(stop.pick);
    cur->row.tierStart = Quality::TierName();
    cur->ms.reserve(10000);
    Count(-1);
    levelT = sampleT = 0;
    skipFrames = 2;
    shotsTaken = 0;
    placed = false;
    lastState = GS::Play;
    window = {};
    const std::string place = Format("{0}/{1} {2}", report.levels.size() + 1, stops.size(), stop.key);
    Files::Write(folder / "progress.txt", Format("playing {0}, {1:F0} s into the tour\n", place, Clock::Real() - t0));
    Log::Info(Format("[tour] {0} ({1})", place, cur->row.name));
}

void DeviceTour::Count(int sign) {
    LevelRow& row = cur->row;
    row.stepsDown += sign * Quality::StepsDown;
    row.stepsUp += sign * Quality::StepsUp;
    row.grabs += sign * Gear::Grabs;
    row.doubles += sign * Gear::DoubleDowns;
}

// In the city instead of the water, and nobody comes.
void DeviceTour::HoldStill(Sim& sim) {
    sim.G.jetCd = sim.G.spawnCd = 99;
    if (placed || sim.portal.Arriving()) return;
    placed = true;
    sim.M.speed = sim.M.turnVel = 0;
    sim.M.pos += 45.0f * M3::Forward(sim.M.heading);
}

void DeviceTour::Sample(const Sim& sim, float dt) {
    LevelRow& row = cur->row;
    if (skipFrames > 0) {
        skipFrames--;
    } else {
        const float ms = dt * 1000;
        cur->ms.push_back(ms);
        if (ms > 50 && row.hitches.size() < 40) row.hitches.emplace_back(levelT, ms);
        window.frames++;
        window.sum += ms;
        window.worst = std::max(window.worst, ms);
        row.counts.Sample();
        window.counts.Sample();
    }
    const GS state = sim.G.state;
    row.wins += state == GS::Won && lastState != GS::Won;
    row.deaths += state == GS::Over && lastState != GS::Over;
    lastState = state;
    row.minScale = std::min(row.minScale, Quality::Scale);
    row.vantorel = std::max(row.vantorel, Sim::VantOf(sim.G.damage));
    row.size = std::max(row.size, sim.M.tier);
    row.bodies = std::max(row.bodies, static_cast<int>(sim.wreck.dynList.size()));
    row.frags = std::max(row.frags, sim.wreck.fragN);
    row.units = std::max(row.units, static_cast<int>(sim.army.units.size()));
    row.boss |= sim.bosses.BossFight();
}

void DeviceTour::SampleDevice() {
    sampleT = 1;
    LevelRow& row = cur->row;
    row.footprintMB = std::max(row.footprintMB, Megabytes(DeviceStats::Footprint()));
    if (const int left = Megabytes(DeviceStats::Available()); left >= 0)
        row.availMinMB = row.availMinMB < 0 ? left : std::min(row.availMinMB, left);
    row.thermalMax = std::max(row.thermalMax, DeviceStats::Thermal());
}

void DeviceTour::WriteTimeline(const Sim& sim) {
    const float frames = static_cast<float>(window.frames);
    const GpuProbe::Counts& counts = window.counts;
    DevTools::Append(folder / "timeline.csv",
                     Format("{0:F1},{1},{2:F1},{3:F2},{4:F1},{5:F2},{6:F2},{7:F2},{8:F2},{9:F2},", Clock::Real() - t0,
                            cur->row.key, frames / window.time, window.sum / frames, window.worst,
                            counts.Per(counts.gpuMs), counts.Per(counts.cpuMs),
                            counts.Per(counts.cpuMs - counts.renderMs), counts.Per(counts.renderMs), Quality::Scale) +
                         Format("{0},{1},{2},{3},{4:F2},{5},{6},{7},{8},{9},", Quality::TierName(),
                                Megabytes(DeviceStats::Footprint()), Megabytes(DeviceStats::Available()),
                                DeviceStats::Thermal(), Sim::VantOf(sim.G.damage), sim.M.tier, sim.wreck.dynList.size(),
                                sim.wreck.fragN, sim.army.units.size(), StateName(sim.G.state)) +
                         Format("{0:F0},{1:F0},{2:F0},{3:F0},{4:F0},{5:F0}\n", counts.Per(counts.triangles) / 1000,
                                counts.Per(counts.vertices) / 1000, counts.Per(counts.draws), counts.Per(counts.passes),
                                counts.Per(counts.casters), counts.Per(counts.uploadKB)));
    window = {};
}

void DeviceTour::TakeShot() {
    skipFrames = 3;
    shotsTaken++;
    std::string city = cur->row.key;
    std::ranges::replace(city, '.', '-');
    const std::string name = Format("{0}_{1}_{2}.jpg", report.levels.size() + 1, city, shotsTaken);
    if (const Image picture = TakePicture(); picture.width > 0) Files::Write(folder / name, picture.Jpeg(82));
}

void DeviceTour::End() {
    cur->row.tierEnd = Quality::TierName();
    Count(1);
    report.levels.push_back(RowOf(std::move(*cur)));
    cur.reset();
    const std::string summary = report.Text();
    Files::Write(folder / "summary.txt", summary);
    Files::Write(folder / "summary.json", report.Json());
    Log::Info("[tour] " + summary);
    if (Finished())
        App::Quit();
    else
        Load();
}

}  // namespace vantorel
