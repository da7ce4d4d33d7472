#include "Runtime/DevTools/DevTools.h"

#include <algorithm>
#include <cstdio>
#include <fstream>

#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Node.h"
#include "Engine/Resources.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DeviceTour.h"
#include "Runtime/DevTools/DuelTest.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace fs = std::filesystem;

std::optional<int> DevTools::Begin(std::vector<std::string> switches, AppOptions& options) {
    const fs::path results = Files::Data() / "devicetest";
    const std::string help = Resources::Text("Switches").value_or("");  // each switch begins a line
    const auto known = [&](const std::string& given) {
        return !given.starts_with('-') || help.find("\n" + given + " ") != std::string::npos;
    };
    Autopilot::Switches = std::move(switches);
    const bool tour = Autopilot::Arg("-tour").has_value();
    const bool duels = Autopilot::Arg("-dueltest") || Autopilot::Arg("-duelreplay");
    if (Autopilot::Arg("--help")) return std::fputs(help.c_str(), stdout), 0;
    if (tour == duels || !std::ranges::all_of(Autopilot::Switches, known)) return std::fputs(help.c_str(), stderr), 2;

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
