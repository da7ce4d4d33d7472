// Runs on this computer: the player's own, a file each, and those that ship with the game.

#include <algorithm>
#include <charconv>
#include <cmath>
#include <future>
#include <limits>
#include <map>

#include "Engine/Clock.h"
#include "Engine/DateTime.h"
#include "Engine/Files.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Split.h"
#include "Engine/Task.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"

namespace vantorel {

namespace fs = std::filesystem;

// --- The player's runs ---------------------------------------------------------------------------------------------

fs::path Duel::Dir() { return Files::Data() / "duels"; }

std::string Duel::KeyOf(const DuelRec* run) { return run ? Format("{0}.{1}", run->seed, run->when) : ""; }

// The run that is being written, if any.
static std::future<void> saving;

void Duel::FinishSaves() {
    if (saving.valid()) saving.wait();
}

static Task<void> WriteRun(RunRef run, fs::path path, RunRef runBefore, fs::path pathBefore) {
    // Only the worker holds the promise: should it throw, whoever waits goes on all the same.
    auto written = std::make_shared<std::promise<void>>();
    saving = written->get_future();
    auto write = [run, path, written = std::move(written)] {
        Bytes bytes = run->Write();
        bool done = Files::Write(path, bytes);
        written->set_value();
        return done ? bytes.size() : 0;
    };
    size_t size = co_await Tasks::OnWorker(std::move(write));
    Duel::LastUnsaved = size == 0;
    if (size > 0) {
        Log::Info(Format("[duel] saved {0} ({1} KB, {2} keys, {3} blows, {4} units, {5} kills, {6} chunks, M {7:F2})",
                         path.string(), size / 1024, run->keys.size(), run->acts.size(), run->spawns.size(),
                         run->kills.size(), run->chunks.size(), Score::VantOf(run->score)));
    } else {
        Log::Error("[duel] save failed: " + path.string());
        if (Duel::LastRun == run) {
            Duel::LastRun = runBefore;
            Duel::LastPath = pathBefore;
        }
    }
}

fs::path Duel::Save(const RunRef& run) {
    FinishSaves();
    DateTime now = Clock::Utc();
    fs::path path = Dir() / Format("run-{0:yyMMdd-HHmmss}-{1}.vdr", now, run->seed);
    RunRef runBefore = std::exchange(LastRun, run);
    fs::path pathBefore = std::exchange(LastPath, path);
    WriteRun(run, path, runBefore, pathBefore).Drop();
    return path;
}

static RunRef Opened(const RunRead& read, const std::string& what) {
    if (!read) Log::Error("[duel] load " + what + "failed: " + read.failure);
    return read.run;
}

RunRef Duel::Load(const fs::path& path) {
    std::optional<Bytes> bytes = Files::Read(path);
    return Opened(bytes ? DuelRec::Read(*bytes) : RunRead{nullptr, "no such file"}, path.string() + " ");
}

std::vector<fs::path> Duel::Own(int seed) {
    std::string ending = seed < 0 ? ".vdr" : Format("-{0}.vdr", seed);
    std::vector<std::pair<fs::file_time_type, fs::path>> found;
    for (const fs::path& path : Files::In(Dir())) {
        std::error_code gone;
        fs::file_time_type time = fs::last_write_time(path, gone);
        if (!gone && path.filename().string().ends_with(ending)) found.emplace_back(time, path);
    }
    std::stable_sort(found.begin(), found.end(), [](const auto& a, const auto& b) { return a.first > b.first; });
    std::vector<fs::path> paths;
    for (auto& [time, path] : found) paths.push_back(std::move(path));
    return paths;
}

// --- The runs that ship with the game ------------------------------------------------------------------------------

static std::optional<std::vector<RunRef>> bundled;
static std::map<std::string, RunRef> bundledFull;
static std::optional<float> bundledMinAdj;

static RunRef LoadBundled(const std::string& name, ByteView bytes) {
    RunRead read = DuelRec::Read(bytes);
    if (read) read.run->bundled = name;
    return Opened(read, "");
}

static std::vector<RunRef> ReadIndex() {
    std::vector<RunRef> runs;
    std::string index = Resources::Text("DuelsIndex").value_or("");
    for (std::string_view line : Split(index, '\n')) {
        if (line.starts_with('#')) continue;
        if (RunRef run = DuelRec::FromIndexLine(line)) runs.push_back(run);
    }
    return runs;
}

std::vector<RunRef> Duel::Bundled() {
    if (bundled) return *bundled;
    bundled = ReadIndex();
    if (bundled->empty()) {
        for (const std::string& resource : Resources::In("Duels")) {
            std::string name = fs::path(resource).filename().string();
            RunRef run = LoadBundled(name, Resources::Data(resource).value_or(Bytes()));
            if (!run) continue;
            bundled->push_back(run);
            bundledFull[name] = run;
        }
    }
    return *bundled;
}

RunRef Duel::Full(const RunRef& run) {
    if (!run || run->bundled.empty() || !run->keys.empty()) return run;
    if (auto loaded = bundledFull.find(run->bundled); loaded != bundledFull.end()) return loaded->second;
    std::optional<Bytes> bytes = Resources::Data("Duels/" + run->bundled);
    if (!bytes) {
        Log::Error("[duel] no bundled run " + run->bundled);
        return run;
    }
    RunRef full = LoadBundled(run->bundled, *bytes);
    if (!full) return run;
    bundledFull = {{run->bundled, full}};
    return full;
}

float Duel::BundledMinAdj() {
    if (!bundledMinAdj) {
        bundledMinAdj = std::numeric_limits<float>::max();
        for (const RunRef& run : Bundled())
            if (SameRules(run.get())) bundledMinAdj = std::min(*bundledMinAdj, AdjVant(run.get()));
    }
    return *bundledMinAdj;
}

// --- The index -----------------------------------------------------------------------------------------------------
// One line names the header's fields in order, parted by tabs; the same list serves writing and reading.

static void IndexFields(auto& a, auto& r) {
    a(r.bundled, r.version, r.seed, r.chunkCount, r.buildingCount, r.skin, r.platform, r.app, r.name, r.when, r.length,
      r.end, r.score, r.died, r.deathT, r.hurt, r.kit.speed, r.kit.power, r.kit.size, r.kit.armor, r.kit.breath,
      r.addons.k0, r.addons.l0, r.addons.k1, r.addons.l1, r.synthetic, r.mode);
}

static std::string FieldText(bool value) { return value ? "1" : "0"; }
static std::string FieldText(std::string text) {
    std::replace_if(
        text.begin(), text.end(), [](char c) { return c == '\t' || c == '\n'; }, ' ');
    return text;
}
template <class Number>
static std::string FieldText(Number number) {
    return ToText(number);
}

static bool ReadField(std::string_view text, std::string& to) { return to = text, true; }
static bool ReadField(std::string_view text, bool& to) { return to = text == "1", true; }
static bool ReadField(std::string_view text, float& to) {
    std::optional<float> number = ParseFloat(text);
    to = number.value_or(0);
    return number.has_value();
}
template <class Whole>
static bool ReadField(std::string_view text, Whole& to) {
    std::optional<int64_t> number = ParseLong(text);
    if (!number || *number < std::numeric_limits<Whole>::min() || *number > std::numeric_limits<Whole>::max())
        return false;
    to = static_cast<Whole>(*number);
    return true;
}

std::string DuelRec::IndexLine(const std::string& file) const {
    std::string line;
    auto write = [&](const auto&... fields) { ((line += (line.empty() ? "" : "\t") + FieldText(fields)), ...); };
    DuelRec named = *this;
    named.bundled = file;
    IndexFields(write, named);
    return line;
}

std::shared_ptr<DuelRec> DuelRec::FromIndexLine(std::string_view line) {
    if (line.ends_with('\r')) line.remove_suffix(1);
    std::vector<std::string_view> texts = Split(line, '\t');
    auto run = std::make_shared<DuelRec>();
    size_t at = 0;
    bool good = true;
    auto read = [&](auto&... fields) {
        good = texts.size() >= sizeof...(fields) && (ReadField(texts[at++], fields) && ...);
    };
    IndexFields(read, *run);
    return good ? run : nullptr;
}

}  // namespace vantorel
