#include "Runtime/DevTools/DuelTest.h"

#include <algorithm>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Split.h"
#include "Runtime/App/Platform.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DevTools.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelLevel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/Json.h"
#include "Runtime/Sim/Duel/DuelRun.h"
#include "Runtime/Sim/Duel/DuelWork.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace fs = std::filesystem;

// The rivals in "Assets/Duels" are packed as the exchange of runs has them.
static bool IsRival(const fs::path& file) { return file.extension() == ".replay"; }
static RunRef RunIn(const fs::path& file) {
    if (!IsRival(file)) return Duel::Load(file);
    const RunRead read = RunPack::ReadReplay(Files::Read(file).value_or(Bytes()));
    if (!read) Log::Error("[dueltest] " + file.string() + " can't be read: " + read.failure);
    return read.run;
}

DuelTest::DuelTest(fs::path folder) : folder(std::move(folder)) {
    const auto number = [](const char* name, int absent) {
        return ParseInt(Autopilot::Arg(name).value_or("")).value_or(absent);
    };
    if (const auto runs = Autopilot::Arg("-duelreplay")) {
        std::error_code none;
        if (fs::is_directory(*runs, none)) {
            files = Files::In(*runs);
            std::erase_if(files, [](const fs::path& file) { return !IsRival(file) && file.extension() != ".vdr"; });
        } else {
            files = {*runs};
        }
        Log::Info(Format("[dueltest] begin: {0} runs to replay", files.size()));
        return;
    }
    const int cycles = number("-dueltest", 1), first = number("-duelseed", 1000);
    const std::string list = Autopilot::Arg("-duelseeds").value_or("");
    const std::vector<std::string_view> named = Split(list, ',');
    for (int i = 0; i < cycles; i++)
        seeds.push_back(list.empty() ? first + i : ParseInt(named[i % named.size()]).value_or(first));
    Log::Info(Format("[dueltest] begin: {0} cycles from seed {1}", cycles, seeds.empty() ? first : seeds.front()));
}

float DuelTest::MinHp(const DuelRec& run) {
    float least = 100;
    for (const DuelRec::Key& key : run.keys) least = std::min(least, key.hp);
    return least;
}

void DuelTest::Next() {
    live = {};
    for (cycle++; static_cast<size_t>(cycle) < files.size(); cycle++)
        if (const RunRef run = RunIn(files[cycle])) return Watch(run, files[cycle]);
    if (static_cast<size_t>(cycle) < seeds.size()) {
        loading = true;
        watched = nullptr;
        return DuelLevel::LoadDuel(seeds[cycle], nullptr, nullptr, false);
    }
    done = true;
    Log::Info("[dueltest] done");
    App::Quit();
}

void DuelTest::Watch(const RunRef& run, const fs::path& file) {
    loading = true;
    watched = run;
    watchedFile = file;
    DuelLevel::LoadDuel(run->seed, nullptr, run, false);
}

void DuelTest::Update() {
    if (done || !Sim::I) return;
    if (cycle < 0) return Next();
    const GS state = Sim::I->G.state;
    if (loading) {
        if (state != GS::Play) return;
        loading = false;
        pace = {};
    }
    if (state == GS::Over) return Ended(*Sim::I);
    pace.time += Clock::UnscaledStep;
    pace.worst = std::max(pace.worst, Clock::UnscaledStep);
    pace.frames++;
}

void DuelTest::Ended(const Sim& sim) {
    if (!watched) {
        live = pace;
        return Watch(Duel::LastRun, Duel::LastPath);
    }
    const std::string line = Line(sim);
    Log::Info("[dueltest] " + line);
    DevTools::Append(folder / "duels.jsonl", line + "\n");
    Next();
}

std::string DuelTest::Line(const Sim& sim) const {
    Duel::FinishSaves();
    std::error_code gone;
    const auto bytes = fs::file_size(watchedFile, gone);
    const DuelRec& run = *watched;
    const DuelWork& stage = *sim.duel.work;
    return Format(R"({{"cycle":{0},"seed":{1},"platform":{2},"here":{3},"file":{4},"kb":{5},)", cycle, run.seed,
                  Json::Quote(run.platform), Json::Quote(Platform::Name), Json::Quote(watchedFile.string()),
                  gone ? 0 : bytes / 1024) +
           Format(R"("secs":{0:F1},"gt":{1:F1},"M":{2:F2},"died":{3},"minHp":{4:F0},)", run.end, run.GameEnd(),
                  Sim::VantOf(run.score), run.died ? "true" : "false", MinHp(run)) +
           Format(R"("keys":{0},"blows":{1},"units":{2},"kills":{3},"chunks":{4},"releases":{5},)", run.keys.size(),
                  run.acts.size(), run.spawns.size(), run.kills.size(), run.chunks.size(), run.releases.size()) +
           Format(R"("killsNatural":{0},"killsForced":{1},"chunksNatural":{2},"chunksForced":{3},"chunksExtra":{4},)",
                  stage.units.natural, stage.units.forced, stage.blocks.natural, stage.blocks.forced, stage.extra) +
           Format(R"("liveFps":{0:F1},"liveWorstMs":{1:F0},"replayFps":{2:F1},"replayWorstMs":{3:F0},)", live.Fps(),
                  live.worst * 1000, pace.Fps(), pace.worst * 1000) +
           Format(R"("chunksHere":{0},"chunksThere":{1}}})", DuelChunkCount(sim), run.chunkCount);
}

}  // namespace vantorel
