#include "Runtime/DevTools/DevTools.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <fstream>

#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Node.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DeviceTour.h"
#include "Runtime/DevTools/DuelTest.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace fs = std::filesystem;

namespace {

struct Switch {
    const char *name, *value, *what;
};
// clang-format off
constexpr std::array<Switch, 15> SWITCHES = {{
    {"-tour",          "neon,endless.bay@0", "plays these cities and measures every frame; @0: in the plain look"},
    {"-tourSecs",      "150",                "seconds for each city"},
    {"-tourShots",     "3",                  "pictures of each"},
    {"-tourSweep",     "0",                  "doesn't try what each part of the drawing costs the graphics card"},
    {"-tourSweepAt",   "45",                 "after so many seconds it does"},
    {"-tourSweepOnly", "\"no AO,hide trees\"", "with these parts alone"},
    {"-tourBench",     "1",                  "nobody moves, at noon, at a fixed quality: figures that can be compared"},
    {"-dueltest",      "3",                  "fights so many duels and watches each again"},
    {"-duelseed",      "1000",               "the city of the first one"},
    {"-duelseeds",     "5,7",                "all their cities, in turn"},
    {"-duelreplay",    "PATH",               "watches a recorded run, or all runs of a folder"},
    {"-apskill",       "1",                  "how well the bot plays, from 0 to 1"},
    {"-portal",        "0",                  "it stays in the city when the portal is open"},
    {"-window",        "640x360",            "the window's size; without a graphics card a small one is quick"},
    {"--help",         "",                   "shows this"},
}};
// clang-format on

void Explain(std::FILE* out, const fs::path& results) {
    std::fputs("Without switches you play. With them a bot does, in a home of its own:\n\n", out);
    for (const Switch& s : SWITCHES)
        std::fputs(Format("{0,-36}{1}\n", std::string(s.name) + " " + s.value, s.what).c_str(), out);
    std::fputs(Format("\nResults: {0}\n", results.string()).c_str(), out);
}

bool Known(const std::string& given) {
    return !given.starts_with('-') || std::ranges::any_of(SWITCHES, [&](const Switch& s) { return given == s.name; });
}

}  // namespace

std::optional<int> DevTools::Begin(std::vector<std::string> switches, AppOptions& options) {
    const fs::path results = Files::Data() / "devicetest";
    Autopilot::Switches = std::move(switches);
    const bool tour = Autopilot::Arg("-tour").has_value();
    const bool duels = Autopilot::Arg("-dueltest") || Autopilot::Arg("-duelreplay");
    if (Autopilot::Arg("--help")) return Explain(stdout, results), 0;
    if (tour == duels || !std::ranges::all_of(Autopilot::Switches, Known)) return Explain(stderr, results), 2;

    const std::string window = Autopilot::Arg("-window").value_or("");
    const std::vector<std::string_view> sides = Split(window, 'x');
    if (sides.size() == 2) {
        options.width = std::clamp(ParseInt(sides[0]).value_or(options.width), 64, 8192);
        options.height = std::clamp(ParseInt(sides[1]).value_or(options.height), 64, 8192);
    }
    Files::UseHome(results / "home");
    OpenAll();
    Autopilot::How.skill = ParseFloat(Autopilot::Arg("-apskill").value_or("")).value_or(1);
    Autopilot::How.seekPortal = Autopilot::Arg("-portal") != "0";
    Autopilot::Requested = !(tour && Autopilot::Arg("-tourBench") == "1");
    App::AtLaunch([=] {
        if (tour)
            Host().Add<DeviceTour>(results);
        else
            Host().Add<DuelTest>(results);
    });
    return std::nullopt;
}

Node& DevTools::Host() {
    Node& node = Node::Make("developer's tool");
    node.Persist();
    return node;
}

void DevTools::OpenAll() {
    Progress::Migrate();
    for (int pick = 0; !Progress::IsEndless(pick); pick++) Progress::Win(pick, 7);
    Store::SetInt("vantorel.duel.played", 50);
    Store::SetInt("vantorel.tip.ability", 1);
}

void DevTools::Append(const fs::path& file, std::string_view text) {
    std::error_code there;
    fs::create_directories(file.parent_path(), there);
    std::ofstream out(file, std::ios::app);
    if (!(out << text).flush()) Log::Error("can't write " + file.string());
}

}  // namespace vantorel
