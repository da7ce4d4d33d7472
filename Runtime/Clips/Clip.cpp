#include "Runtime/Clips/Clip.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string>
#include <system_error>
#include <utility>

#include "Engine/App.h"
#include "Engine/Busy.h"
#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Guard.h"
#include "Engine/Log.h"
#include "Engine/Readback.h"
#include "Engine/RenderSettings.h"
#include "Runtime/App/L.h"
#include "Runtime/Clips/ClipAudio.h"
#include "Runtime/Clips/ClipEncoder.h"
#include "Runtime/Clips/ClipPass.h"
#include "Runtime/Clips/ClipScore.h"
#include "Runtime/Clips/Spectacle.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Services/Share.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"
#include "Runtime/Sim/StateName.h"

namespace vantorel {

namespace {

constexpr int BITRATE = 5000000;
constexpr float KEEP = 14;                    // seconds of film that can still become the best ones
constexpr size_t FEWEST = 3 * ClipPass::FPS;  // frames; less isn't worth a clip
constexpr double AFTERGLOW = 2;               // seconds that are still filmed after a run's end
constexpr int64_t MARGIN = 300000;            // of sound around the film, microseconds
constexpr float SPELL = 5, SLOW = 45;         // seconds between looks at the frame rate, and what is too slow

struct Recorder {
    ClipEncoder encoder;
    ClipPass pass{encoder};
    ClipAudio audio;
    std::string overlayLanguage;

    bool live = false;
    double liveUntil = 0;  // on Clock::Real
    int armedRun = -1;     // the value of Sim::Plays that all below belongs to
    int64_t runStart = 0;
    int framesBefore = 0;  // of this run
    Spectacle spectacle;
    ClipScore score;
    struct Best {
        ClipScore::Window window;
        Task<ClipSoundRef> sound;
    };
    std::optional<Best> best;

    float paceT = 0;
    int paceFrames = 0, slowSpells = 0;

    bool StartEncoder() { return encoder.Start(Clip::W, Clip::H, ClipPass::FPS, BITRATE, KEEP); }
    void DrawOverlay();
    bool Arm(const Sim& sim);
    void Film(const Sim& sim);
    void Pace(const Sim& sim);
    void Stop(const Sim& sim, const char* reason);
    void Commit(bool atOnce);
    Footage Last(float seconds);
};

// Until the app ends. After a failure nothing is tried again, and a machine that was too slow stays so.
std::unique_ptr<Recorder> recorder;
bool failed = false, tooSlow = false, exporting = false;

void Forget() {
    recorder = nullptr;
    failed = tooSlow = false;
    SimSound::OnSound = nullptr;
}

bool SetUp() {
    static const Subscription quitting = App::Quitting.Subscribe(Forget);
    recorder = std::make_unique<Recorder>();
    if (!recorder->StartEncoder()) {
        recorder = nullptr;
        return false;
    }
    SimSound::OnSound = [](std::string_view name, float vol) {
        if (recorder && recorder->live) recorder->spectacle.Sound(name, vol);
    };
    return true;
}

void Recorder::DrawOverlay() {
    if (!Clip::Overlay || std::exchange(overlayLanguage, L::Lang) == L::Lang) return;
    Guarded("clip", [this] { pass.overlay = Clip::Overlay(Clip::W, Clip::H, true); });
}

// Recording -----------------------------------------------------------------------------------------------------------

// Begins a run, or goes on with it after a pause or a revive.
bool Recorder::Arm(const Sim& sim) {
    if (!encoder.Ok()) {
        best.reset();
        if (!StartEncoder()) {
            Log::Error("[clip] the encoder couldn't be started again");
            return false;
        }
        Log::Info("[clip] the encoder started again");
    }
    DrawOverlay();
    live = true;
    pass.Rest();
    paceT = 0;
    paceFrames = slowSpells = 0;
    spectacle.Restart(sim);
    score.Restart();
    encoder.Mark(Clip::NowUs());
    if (sim.Plays != armedRun) {
        armedRun = sim.Plays;
        runStart = Clip::NowUs();
        framesBefore = pass.frames;
        score = {};
        best.reset();
        encoder.ClearBest();
    }
    Log::Info(Format("[clip] recording {0}x{1}", Clip::W, Clip::H));
    return true;
}

void Recorder::Film(const Sim& sim) {
    const int64_t now = Clip::NowUs();
    if (sim.camera) pass.Order(*sim.camera, now);
    score.Add(spectacle.Frame(sim, std::min(Clock::UnscaledStep, 0.1f)), now);
    Commit(false);
    Pace(sim);
}

// Two slow spells in a row, and the game needs the time for itself.
void Recorder::Pace(const Sim& sim) {
    paceT += Clock::UnscaledStep;
    ++paceFrames;
    if (paceT < SPELL) return;
    const float rate = static_cast<float>(paceFrames) / paceT;
    paceT = 0;
    paceFrames = 0;
    slowSpells = rate < SLOW ? slowSpells + 1 : 0;
    if (slowSpells < 2) return;
    tooSlow = true;
    Stop(sim, "too slow");
    Log::Error(Format("[clip] off for this session: {0:0} fps while recording", rate));
}

void Recorder::Stop(const Sim& sim, const char* reason) {
    Log::Info(Format("[clip] stopped: {0} ({1}), {2} frames this run", reason, StateName(sim.G.state),
                     pass.frames - framesBefore));
    live = false;
    Commit(true);
}

void Recorder::Commit(bool atOnce) {
    const std::optional<ClipScore::Window> window = score.Take(Clip::NowUs(), atOnce);
    if (!window || !encoder.KeepBest(window->from, window->to)) return;
    best = Best{*window, audio.Range(window->from - MARGIN, window->to + MARGIN)};
    Log::Info(Format("[clip] best so far: score {0:0} from {1:0.0} s into the run", window->score,
                     static_cast<double>(window->from - runStart) / 1e6));
}

Footage Recorder::Last(float seconds) {
    Footage last = encoder.Last(seconds);
    return last.packets.size() < FEWEST ? Footage() : last;
}

// Export --------------------------------------------------------------------------------------------------------------

Task<void> Write(Footage footage, Task<ClipSoundRef> soundOnItsWay, std::filesystem::path file, Clip::Done done) {
    const double begun = Clock::Real();
    bool good = false;
    double heard = 0;
    try {
        const Busy busy(exporting);
        const ClipSoundRef sound = co_await soundOnItsWay;
        heard = sound->Length();
        auto write = [footage, sound, file] { return WriteClip(file, footage, *sound); };
        good = co_await Tasks::OnWorker(std::move(write));
    } catch (...) {
        LogException("clip", std::current_exception());
    }

    std::error_code error;
    const auto size = good ? std::filesystem::file_size(file, error) : 0;
    Log::Info(Format("[clip] export {0} in {1:0} ms: {2} ({3} KB, sound {4:0} s)", good ? "done" : "failed",
                     (Clock::Real() - begun) * 1000, good ? file.string() : "", error ? 0 : size / 1024, heard));
    done(good ? file : std::filesystem::path());
}

}  // namespace

bool Clip::Export(float seconds, Done done, bool best) {
    const char* refusal = !recorder                    ? "not started"
                          : recorder->pass.frames == 0 ? "no frames"
                          : exporting                  ? "one is being made"
                                                       : nullptr;
    if (refusal) {
        Log::Info(std::string("[clip] no export: ") + refusal);
        if (done && !exporting) done({});
        return false;
    }
    Recorder& r = *recorder;
    if (r.live) r.Commit(true);
    const bool useBest = best && r.best;
    const std::filesystem::path file = Share::Dir() / (useBest ? "vantorel-clip.mp4" : "vantorel-clip-last.mp4");
    std::error_code error;
    std::filesystem::remove(file, error);
    if (useBest)
        Log::Info(Format("[clip] exporting the run's best: score {0:0}, from {1:0.0} s", r.best->window.score,
                         static_cast<double>(r.best->window.from - r.runStart) / 1e6));
    const int64_t now = NowUs(), longest = static_cast<int64_t>((seconds + 2) * 1e6f);
    Write(
        useBest ? r.encoder.Best() : r.Last(seconds), useBest ? r.best->sound : r.audio.Range(now - longest, now), file,
        done ? std::move(done) : [](const std::filesystem::path&) {})
        .Drop();
    return true;
}

// The rest of the interface -------------------------------------------------------------------------------------------

// Where the processor draws, a film would take the run's own time.
static bool TooSlow() {
    if (!tooSlow && RenderSettings::ProcessorDraws() && Quality::FrameMs > 1.5f * 1000 / SLOW) {
        tooSlow = true;
        Log::Info("[clip] off for this session: the processor draws");
    }
    return tooSlow;
}

void Clip::Prewarm() {
    if (!Wanted() || failed || TooSlow()) return;
    if (!recorder) failed = !SetUp();
    if (recorder) recorder->DrawOverlay();
}

void Clip::Tick(Sim& sim) {
    if (!Wanted() || failed) return;
    const GS state = sim.G.state;
    const bool running =
        !sim.Paused && !sim.duel.InDuel() && (state == GS::Play || state == GS::Dying || state == GS::Escape);
    if (running && !TooSlow() && (!recorder || !recorder->live || recorder->armedRun != sim.Plays)) {
        failed = (!recorder && !SetUp()) || !recorder->Arm(sim);
        if (failed) return;
    }
    if (!recorder || !recorder->live) return;
    if (running) {
        recorder->liveUntil = Clock::Real() + AFTERGLOW;
    } else if (sim.Paused || Clock::Real() > recorder->liveUntil) {
        return recorder->Stop(sim, sim.Paused ? "paused" : "the run's end");
    }
    recorder->Film(sim);
}

void Clip::CatchUp() {
    if (recorder) recorder->encoder.CatchUp();
}

bool Clip::Wanted() { return Films && Compute::Supported() && ClipEncoder::Available(); }
bool Clip::Busy() { return exporting; }

bool Clip::Ready() {
    if (!Wanted() || !recorder || failed || recorder->armedRun != Sim::Plays) return false;
    return recorder->best || !recorder->Last(CLIP_SECONDS).packets.empty();
}

int Clip::Frames() { return recorder ? recorder->pass.frames : 0; }
int64_t Clip::NowUs() { return static_cast<int64_t>(Clock::Real() * 1e6); }

}  // namespace vantorel
