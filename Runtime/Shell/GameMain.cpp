#include "Runtime/Shell/GameMain.h"

#include <algorithm>
#include <utility>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Draw.h"
#include "Engine/Format.h"
#include "Engine/Globals.h"
#include "Engine/Guard.h"
#include "Engine/Log.h"
#include "Engine/RenderSettings.h"
#include "Engine/Store.h"
#include "Engine/Window.h"
#include "Runtime/App/L.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/LocFonts.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/CityRender/CityLook.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/DevTools/Autopilot.h"
#include "Runtime/DevTools/DeviceStats.h"
#include "Runtime/DevTools/GpuProbe.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/GpuBuffers.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/Share.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Shell/Curtain.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/StateName.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

// Adds the milliseconds since `start` to a moving average.
void Fold(float& average, double start) {
    average += (static_cast<float>((Clock::Real() - start) * 1000) - average) * 0.05f;
}

// They go on through all levels. Duels are online without anybody who counts, too; where they are off, every level
// tries again.
void StartServices() {
    static const Subscription boards = Leaderboards::Changed.Subscribe([] {
        if (Hud::live) Hud::live->BoardsChanged();
    });
    Leaderboards::SignIn();
    Telemetry::Init([] {
        OnlineDuels::Start();
        Consent::Gather();
    });
    Review::Seen();
}

}  // namespace

GameMain::GameMain() = default;
GameMain::~GameMain() = default;

// --- Start-up -------------------------------------------------------------------------------------------------------

// Half a level is none: the game saves and ends.
void GameMain::OnStart() {
    if (Guarded("start", [this] { BuildLevel(); })) return;
    pilot.reset();
    hud.reset();
    sim.reset();
    cityRender.reset();
    city.reset();
    App::Fail("the city can't be built: " + Log::LastError());
}

void GameMain::BuildLevel() {
    Mats::Assets = assets;
    L::Init();
    if (L::CJK()) LocFonts::Preload(L::Chars()).Drop();
    City::SplitCap = City::SPLIT_DEFAULT;
    App::TargetFrameRate = 60;
    DrawCenter::Follow = false;
    Portal::DiveDistance = MapWorld::DiveDistance;
    const double begin = Clock::Real();
    LoadClock::Mark("awake");

    Progress::Migrate();
    CityIndex = PickCity();
    const CityDef def = ChooseDef();
    W::Beach = def.beach && !def.endless;
    W::Wet = nullptr;

    // Everything that is drawn from chance, up to the end of the simulation's constructor, follows from this one seed.
    R::Seed(def.key == "harbour" ? seed : def.seed);
    city = std::make_unique<City>(def);
    city->Generate();
    const double generated = Clock::Real();
    LoadClock::Mark("city generated");

    W::Wet = city->water;
    cityRender = std::make_unique<CityRender>(*city);
    cityRender->Build();
    const double rendered = Clock::Real();
    LoadClock::Mark("city meshes");

    sim = std::make_unique<Sim>(*city, *cityRender, *cam, *sun, GetNode());
    const double simulated = Clock::Real();
    LoadClock::Mark("sim");

    const bool wallClock = def.endless && !def.duel && def.day < 0;
    Tod::Begin(wallClock ? -1 : def.hour);
    Quality::Init();

    hud = std::make_unique<Hud>(*sim, assets);
    StartServices();
    const double interfaced = Clock::Real();
    LoadClock::Mark("hud");
    if (Autopilot::Requested) pilot = std::make_unique<Autopilot>(*sim);

    Log::Info(Format("Vantorel: {0} ({1}), {2} buildings, {3} chunks, {4} trees, {5} props", def.name, CityIndex,
                     city->buildings.size(), city->chunks.size(), city->trees.size(), sim->props.props.size()));
    curtain_ = std::make_unique<Curtain>(App::RealTime() && !Reloading);
    startPending_ = StartOnLoad || (def.duel && !Duel::LobbyPending);
    Reloading = StartOnLoad = Previewing = false;

    const double now = Clock::Real();
    Log::Info(
        Format("[boot] city {0:0} ms, render {1:0} ms, sim {2:0} ms, hud {3:0} ms, rest {4:0} ms; "
               "{5:F2} s since launch",
               (generated - begin) * 1000, (rendered - generated) * 1000, (simulated - rendered) * 1000,
               (interfaced - simulated) * 1000, (now - interfaced) * 1000, now));
}

// A fresh launch opens on the city to be won next; later scenes keep the stored pick.
int GameMain::PickCity() {
    int pick = Store::Int(PREF, 0);
    if (pick < 0 || pick >= Progress::Picks()) pick = 0;
    if (!Previewing && !Progress::IsUnlocked(pick)) pick = 0;
    if (!launched_) {
        launched_ = true;
        // Kept, so that a duel leads back to it; but a new player has picked nothing yet.
        if (int frontier = Progress::Frontier(); frontier >= 0 && frontier != pick)
            Store::SetInt(PREF, pick = frontier);
    }
    return pick;
}

// The city of the duel that was asked for, else today's, else the campaign's.
CityDef GameMain::ChooseDef() {
    Duel::Watching = std::exchange(Duel::PendingReplay, nullptr);
    int duelSeed = std::exchange(Duel::PendingSeed, -1);
    if (Duel::Watching) duelSeed = Duel::Watching->seed;

    Sim::TimeFreeCarve = duelSeed >= 0;
    if (duelSeed < 0) {
        if (Progress::IsEndless(CityIndex)) return Daily::Def(Daily::Today(), Progress::RegionOf(CityIndex));
        return City::Cities()[CityIndex];
    }
    CityDef def = Duel::Def(duelSeed, !(Duel::Watching && Duel::Watching->version <= 3));
    // A player's first duel is fought by night, and so it is watched.
    if (Duel::FirstDuelNight()) Duel::NightSeed = duelSeed;
    if (duelSeed == Duel::NightSeed && (Duel::FirstDuelNight() || Duel::Watching)) def.hour = Duel::FIRST_HOUR;
    return def;
}

// --- Every frame ----------------------------------------------------------------------------------------------------

void GameMain::Update() {
    if (!hud) return;  // the start-up failed
    if (firstUpdate_) {
        firstUpdate_ = false;
        LoadClock::Mark("first update");
    }
    if (!clipWarm_ && sim->warmFrames == 0 && sim->G.state == GS::Title && Clock::SceneTime > 1.5) {
        clipWarm_ = true;
        Clip::Prewarm();
    }
    LogHitch();

    // Timed also when the tick throws.
    struct Timer {
        double start = Clock::Real();
        ~Timer() { Fold(UpdMs, start); }
    } timer;
    Tick();
}

void GameMain::Tick() {
    const float dt = Clock::CaptureStep > 0 ? Clock::CaptureStep : Clock::UnscaledStep;
    if (sim->warmFrames > 0) --sim->warmFrames;

    Quality::WorkMs = UpdMs + LateMs;
    if (Clock::Real() >= heatAt_) {
        Quality::Thermal = DeviceStats::Thermal();
        heatAt_ = Clock::Real() + 10;
    }
    Quality::Update(dt);
    Quality::SetTitle(sim->G.state == GS::Title);

    // Before the interface, or the menu would open for a moment and leave its cards over the run.
    if (startPending_ && sim->warmFrames == 0 && sim->G.state == GS::Title) {
        startPending_ = false;
        sim->StartGame(Hud::Carry != nullptr);
    }

    const bool steps = autoStep && !GpuProbe::Running;
    hud->pointerInput = steps;
    hud->Update(dt);
    Share::Tick();

    if (!steps || sim->Paused) return;

    if (sim->G.state == GS::Play) {
        sim->run.Frame(dt);
        Review::Played(std::min(dt, 0.25f));
    }
    if (pilot) {
        pilot->cost = {UpdMs, LateMs, RenderMs};
        pilot->Update(dt);
    }
    sim->PollInput();
    sim->Step(dt);
    const bool fast = sim->duel.Replaying() && Duel::ReplaySpeed > 1.5f;
    if (fast && sim->G.state != GS::Over) sim->Step(dt);
}

void GameMain::LateUpdate() {
    if (!hud) return;
    const double start = Clock::Real();
    curtain_->Frame(*hud, *cam);
    if (MapWorld::Covering()) {
        MapWorld::Active->ApplyLook();
    } else {
        ApplyLook();
        sim->Draw();
        Draw::Finished();  // pictures taken from here on show this frame
        hud->moments.LateCard();
        Clip::Tick(*sim);
    }
    Fold(LateMs, start);
    renderStart_ = Clock::Real();
}

void GameMain::EndRender() {
    if (renderStart_ < 0) return;
    Fold(RenderMs, renderStart_);
    renderStart_ = -1;
}

void GameMain::ApplyLook() {
    static const PropertyId fogRange = "_VantFogRange";
    const TodState& look = CityLook::Apply(city->def, sun.Get(), cam.Get(), static_cast<float>(Clock::Real()));
    if (sim->portal.Arriving()) {  // the fog opens far out and comes in as the dive ends
        float m = std::max(1.0f, 560 / std::max(look.far, 1.0f));
        m = M3::Lerp(m, 1, std::clamp(sim->portal.ArriveEase(), 0.0f, 1.0f));
        Globals::Set(fogRange, Vec4(m * look.near, m * look.far, 0, 0));
    }
}

void GameMain::LogHitch() const {
    const float ms = Clock::UnscaledStep * 1000;
    const bool planned = RenderSettings::scenery == Scenery::Renewed;  // it drew the menu's city for the next ones, too
    // Where all frames are slow, only the worst are worth a line.
    if (planned || ms <= std::max(40.0f, 3 * Quality::FrameMs) || Clock::Frame <= 120) return;
    Log::Info(Format("[hitch] {0:0} ms frame, upd {1:F1} late {2:F1} rend {3:F1}, bodies {4}, frags {5}, state {6}", ms,
                     UpdMs, LateMs, RenderMs, sim->wreck.dynList.size(), sim->wreck.FragCount(),
                     StateName(sim->G.state)));
}

// --- The application around it --------------------------------------------------------------------------------------

void GameMain::OnEnable() {
    rendered_ = App::Rendered.Subscribe([this] { EndRender(); });
    paused_ = App::Paused.Subscribe([this](bool paused) { Paused(paused); });
    focused_ = App::Focused.Subscribe([this](bool focused) { Focused(focused); });
    quitting_ = App::Quitting.Subscribe([this] { Quitting(); });
}

void GameMain::OnDisable() {
    for (Subscription* subscription : {&rendered_, &paused_, &focused_, &quitting_}) subscription->Reset();
}

void GameMain::Paused(bool paused) {
    Share::Focus(!paused);
    if (!paused) return Notify::Resumed();
    Review::Keep();
    Ads::Seen();
    if (sim && !Ads::Showing() && !sim->goals.ReviveOffer()) sim->SettleDefeat();  // a revive may still take it back
    Notify::Schedule();
    if (sim && !pilot) sim->SetPaused(true);
}

void GameMain::Focused(bool focused) {
    Share::Focus(focused);
    if (!focused && !App::Development && !pilot && sim) sim->SetPaused(true);
}

void GameMain::Quitting() {
    Store::SetInt(FULL_SCREEN, Window::FillsScreen());
    Store::Save();
    Review::Keep();
    Ads::Seen();
    if (sim) sim->SettleDefeat();
    Notify::Schedule();
    Duel::FinishSaves();
}

void GameMain::OnDestroy() {
    LoadClock::Mark("old GameMain destroyed");
    if (MapWorld::Active) MapWorld::Active->Destroy();
    GpuBuffers::ReleaseAll();
    LoadClock::Mark("map and buffers released");
}

}  // namespace vantorel
