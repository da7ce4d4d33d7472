// The tour's summaries: a table to be read, and the same for programs.
#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>
#include <type_traits>

#include "Engine/Format.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Engine/Screen.h"
#include "Runtime/App/Platform.h"
#include "Runtime/DevTools/DeviceStats.h"
#include "Runtime/DevTools/DeviceTour.h"
#include "Runtime/Online/Json.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

std::string Heat(int thermal) {
    static constexpr std::array<const char*, 4> NAMES = {"nominal", "fair", "serious", "critical"};
    return NAMES[static_cast<size_t>(std::clamp(thermal, 0, 3))];
}

std::string ScreenSize() { return Format("{0}x{1}", Screen::Width, Screen::Height); }

// The members of a JSON object, in their order.
class Members {
public:
    template <class T>
    Members& operator()(const char* name, const T& value) {
        text += Format("{0}{1}: ", text.empty() ? "" : ", ", Json::Quote(name));
        if constexpr (std::is_same_v<T, bool>)
            text += value ? "true" : "false";
        else if constexpr (std::is_arithmetic_v<T>)
            text += Json::Num(std::nearbyint(value * 1000.0) / 1000);
        else
            text += Json::Quote(value);
        return *this;
    }
    Members& Raw(const char* name, const std::string& json) {
        text += Format("{0}{1}: {2}", text.empty() ? "" : ", ", Json::Quote(name), json);
        return *this;
    }
    std::string Object() const { return "{" + text + "}"; }

private:
    std::string text;
};

template <class List, class ToJson>
std::string Array(const List& list, const char* between, ToJson&& toJson) {
    std::string text;
    for (const auto& element : list) text += (text.empty() ? "" : between) + toJson(element);
    return "[" + text + "]";
}

std::string SweepJson(const GpuProbe::Sweep& sweep) {
    Members m;
    m("tier", sweep.tier)("note", sweep.note)("k", sweep.k)("scale", sweep.scale)("baseMs", sweep.baseMs);
    m("endMs", sweep.endMs)("hudMs", sweep.hudMs);
    return m
        .Raw("results", Array(sweep.results, ", ",
                              [](const GpuProbe::Result& r) {
                                  Members m;
                                  m("name", r.name)("gpuMs", r.gpuMs)("perRender", r.perRender)("saves", r.saves);
                                  return m("frames", GpuProbe::Measure).Object();
                              }))
        .Object();
}

std::string LevelJson(const DeviceTour::LevelRow& row) {
    const GpuProbe::Counts& counts = row.counts;
    Members m;
    m("key", row.key)("name", row.name)("tierStart", row.tierStart)("tierEnd", row.tierEnd)("frames", row.frames);
    m("over20", row.over20)("over33", row.over33)("over50", row.over50)("fps", row.fps)("p50", row.p50);
    m("p95", row.p95)("p99", row.p99)("max", row.max);
    m("gpuMs", counts.Per(counts.gpuMs))("cpuMs", counts.Per(counts.cpuMs));
    m("mainMs", counts.Per(counts.cpuMs - counts.renderMs))("renderMs", counts.Per(counts.renderMs));
    m("minScale", row.minScale)("vantorel", row.vantorel);
    m("footprintMB", row.footprintMB)("availMinMB", row.availMinMB)("thermalMax", row.thermalMax);
    m("size", row.size)("deaths", row.deaths)("wins", row.wins)("bodies", row.bodies);
    m("frags", row.frags)("units", row.units)("boss", row.boss);
    m.Raw("hitches",
          Array(row.hitches, ", ", [](const Vec2& hitch) { return Members()("x", hitch.x)("y", hitch.y).Object(); }));
    m("trisK", counts.Per(counts.triangles) / 1000)("vertsK", counts.Per(counts.vertices) / 1000);
    m("draws", counts.Per(counts.draws))("setPass", counts.Per(counts.passes))("casters", counts.Per(counts.casters));
    m("uploadKB", counts.Per(counts.uploadKB))("stepsDown", row.stepsDown)("stepsUp", row.stepsUp);
    return m.Raw("sweep", row.sweep ? SweepJson(*row.sweep) : "null").Object();
}

std::string Row(const DeviceTour::LevelRow& row) {
    const std::string size = Sim::ROMAN[static_cast<size_t>(std::clamp(row.size, 0, 5))];
    return Format("{0,-16} {1,5:F1} {2,5:F1} {3,5:F1} {4,5:F1} {5,6:F1} {6,6} {7,6} {8,5:F1} {9,5:F1} {10,5:F2} ",
                  row.key.substr(0, 16), row.fps, row.p50, row.p95, row.p99, row.max, row.over33, row.over50,
                  row.counts.Per(row.counts.gpuMs), row.counts.Per(row.counts.cpuMs), row.minScale) +
           Format("{0,7} {1,7}  {2,-8} {3,4:F1} {4,4} {5,6} {6,4}\n", row.footprintMB, row.availMinMB,
                  Heat(row.thermalMax), row.vantorel, size, row.deaths, row.wins);
}

}  // namespace

float DeviceTour::Pct(const std::vector<float>& sorted, double part) {
    if (sorted.empty()) return 0;
    const double place = std::ceil(static_cast<double>(sorted.size()) * part) - 1;
    return sorted[static_cast<size_t>(std::clamp(place, 0.0, static_cast<double>(sorted.size() - 1)))];
}

DeviceTour::LevelRow DeviceTour::RowOf(Level level) {
    LevelRow row = std::move(level.row);
    std::vector<float>& ms = level.ms;
    std::ranges::sort(ms);
    const auto above = [&](float limit) { return static_cast<int>(ms.end() - std::ranges::upper_bound(ms, limit)); };
    row.frames = static_cast<int>(ms.size());
    row.over20 = above(20);
    row.over33 = above(33.4f);
    row.over50 = above(50);
    const double sum = std::accumulate(ms.begin(), ms.end(), 0.0);
    row.fps = sum > 0 ? static_cast<float>(row.frames * 1000 / sum) : 0;
    row.p50 = Pct(ms, 0.5);
    row.p95 = Pct(ms, 0.95);
    row.p99 = Pct(ms, 0.99);
    row.max = Pct(ms, 1);
    return row;
}

std::string DeviceTour::Report::Text() const {
    std::string text = "Vantorel device tour\n";
    text += Format("device  {0} · {1} · {2} MB · {3} · {4} · build {5} ({6})\n", DeviceStats::Processor(),
                   Renderer::Card(), DeviceStats::Memory() >> 20, DeviceStats::System(), ScreenSize(),
                   Platform::Version(), DeviceStats::Build());
    text += Format("tour    {0}; {1:F0} s each\n", cities, secsPerLevel);
    text += Format("gpu     scene MSAA {0}; tier chosen {1}\n\n",
                   std::min(RenderSettings::samples, RenderSettings::mostSamples),
                   Quality::Chosen == QTier::High ? "High" : "Low");
    text +=
        "level              fps   p50   p95   p99    max  >33ms  >50ms   gpu   cpu scale foot MB free MB  heat        "
        "M size deaths wins\n";
    for (const LevelRow& row : levels) text += Row(row);
    text += "\n";
    for (const LevelRow& row : levels)
        text += Format("{0}: {1}; tier steps down {2}, up {3}; grabs {4} ({5} double downs){6}\n", row.key,
                       row.counts.Line(), row.stepsDown, row.stepsUp, row.grabs, row.doubles,
                       row.sweep ? "  " + row.sweep->Line() : "");
    return text + Format("\nresult: {0} ({1}/{2} levels)\n", Complete() ? "complete" : "partial", levels.size(),
                         levelsPlanned);
}

std::string DeviceTour::Report::Json() const {
    Members m;
    m("result", Complete() ? "complete" : "partial")("device", DeviceStats::Processor())("gpu", Renderer::Card());
    m("os", DeviceStats::System())("screen", ScreenSize())("build", DeviceStats::Build());
    m("version", Platform::Version())("memoryMB", DeviceStats::Memory() >> 20)("levelsPlanned", levelsPlanned);
    m("secsPerLevel", secsPerLevel);
    return m.Raw("levels", "\n  " + Array(levels, ",\n   ", LevelJson)).Object() + "\n";
}

}  // namespace vantorel
