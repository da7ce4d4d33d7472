// The first screen after the start, and the keys of the menu.
#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Input.h"
#include "Runtime/App/Brand.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/Dive.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// Times are in seconds since it was shown; they stand still while the intro covers it.
struct TitleScreen {
    static constexpr int Samples = 240;

    Rect *card = nullptr, *word = nullptr, *play = nullptr, *glow = nullptr;
    Label* kick = nullptr;
    std::array<TraceGraphic*, 2> traces{};  // the line and its glow
    float t = 0;
    float quakeAt = 0;  // the next one
    float quake = -1;   // age of the last one; below 0 none
    float noise = 0;    // where the trace is in its noise
};

void Hud::BuildTitle() {
    titleCard = &Rect::Make("title", *root);
    titleCard->Stretch();
    titleCard->takesTaps = false;
    titleScreen = std::make_shared<TitleScreen>();
    frozen = std::make_shared<Dissolve>();
}

// The title screen ----------------------------------------------------------------------------------------------------

static void BuildPlay(Hud& hud, Rect& area) {
    using K = HudKit;
    TitleScreen& title = *hud.titleScreen;
    title.play = &Rect::Make("play", area).Place({0, 0.5f}, K::MID, {144, -78}, {200, 58});
    title.glow = &Rect::Make("glow", *title.play).Place(K::MID, K::MID, {0, 0}, {200, 58});
    K::Img(*title.glow, K::plate, K::Breath, true);
    Button& button =
        hud.Btn(*title.play, L::T("Play"), K::MID, {0, 0}, {200, 58}, hud.fBlack, 32, 10, [&hud] { hud.TitlePlay(); });
    K::Primary(button);
    hud.BtnIcon(button, K::Ic::Play, 24, K::OnBreath, 34);
}

static TraceGraphic& BuildTrace(Rect& card, const char* name, float thickness, float alpha) {
    Rect& r = Rect::Make(name, card);
    r.anchorMin = {0, 0};
    r.anchorMax = {1, 0};
    r.pivot = {0.5f, 0};
    r.position = {0, 10};
    r.size = {0, 46};
    TraceGraphic& trace = r.Show<TraceGraphic>(HudKit::Fade(HudKit::Breath, alpha));
    trace.count = TitleScreen::Samples;
    trace.thickness = thickness;
    return trace;
}

static void BuildTitleScreen(Hud& hud) {
    using K = HudKit;
    TitleScreen& title = *hud.titleScreen;
    title.card = &hud.Screen("title screen", true, {480, 300});
    title.card->MakeButton([&hud] { hud.TitlePlay(); }).tints = false;
    Rect& area = *title.card->Child("safe");
    Rect& name = Rect::Make("name", area).Place({0, 0.5f}, {0, 0.5f}, {40, 34}, {560, 170});
    title.kick =
        &K::TxtAt(name, "kicker", K::TL, {4, 0}, {500, 16}, hud.fType, 12, K::Kick, L::T(Brand::SUBTITLE), 16, true);
    title.kick->material = hud.matType;
    Label& word = K::TxtAt(name, "word", K::TL, {0, -18}, {560, 104}, hud.fBlack, 104, K::Ink, Brand::NAME, 1);
    word.material = hud.matShadow;
    title.word = &word.rect;
    BuildPlay(hud, area);
    title.traces = {&BuildTrace(*title.card, "trace glow", 7, 0.16f), &BuildTrace(*title.card, "trace", 2, 0.85f)};
}

void Hud::ShowTitleScreen(bool on) {
    titleOn = on;
    TitleScreen& title = *titleScreen;
    if (!title.card && !on) return;
    if (!title.card) BuildTitleScreen(*this);
    title.card->active = on;
    if (!on) return;
    title.t = 0;
    title.quakeAt = 3.2f;
    title.quake = -1;
    for (TraceGraphic* trace : title.traces) trace->ys.assign(TitleScreen::Samples, 0);
    if (intro.intro)
        title.card->SetBefore(*intro.intro);
    else
        title.card->SetLast();
}

bool Hud::TitleComesIn() const { return titleOn && titleScreen->t < 1; }

// A tremor that rises at once and rings out, on a faint noise.
static void AddSample(TitleScreen& title) {
    constexpr float STEP = 1 / 60.0f;
    float swing = 0;
    if (title.quake >= 0) {
        title.quake += STEP;
        swing = std::exp(-3.2f * title.quake) * std::min(title.quake / 0.05f, 1.0f);
    }
    const float r = title.noise += 0.37f;
    const float scatter = std::sin(12.9898f * r) * 43758.547f, hash = scatter - std::floor(scatter);
    const float wave = 0.5f * std::sin(3.1f * r) + 0.3f * std::sin(7.9f * r + 1.3f) + 0.6f * (hash - 0.5f);
    const float sample = std::clamp((0.07f + 0.95f * swing) * wave, -1.0f, 1.0f);
    for (TraceGraphic* trace : title.traces) {
        std::rotate(trace->ys.begin(), trace->ys.begin() + 1, trace->ys.end());
        trace->ys.back() = sample;
        trace->Rebuild();
    }
}

void Hud::UpdateTitleScreen() {
    TitleScreen& title = *titleScreen;
    title.card->active = !pause.mapSettings;
    const float dt = showDt;
    const bool held = intro.intro && intro.intro->alpha >= 0.3f;
    const float before = title.t;
    if (!held) title.t += dt;
    const float t = title.t;

    title.word->scale = Vec2(1.35f - 0.35f * Ease::OutC(M3::Clamp01(t / 0.22f)));
    title.word->alpha = M3::Clamp01(t / 0.08f);
    title.kick->rect.alpha = M3::SmoothStep(0.25f, 0.6f, t);
    title.play->alpha = M3::SmoothStep(0.5f, 0.9f, t);
    const float breath = 0.5f + 0.5f * std::sin(2.6f * t);
    title.play->scale = Vec2(1 + 0.025f * breath);
    title.glow->scale = {1.04f + 0.12f * breath, 1.12f + 0.3f * breath};
    title.glow->graphic->color.a = 0.12f + 0.2f * (1 - breath);

    if (before <= 0 && t > 0) {
        title.quake = 0;
        Haptics::Impact(0.5f);
        sim.sound.Sfx("namecard", 0.5f);
    }
    if (!held && t >= title.quakeAt) {
        title.quake = 0;
        title.quakeAt = t + 4.5f + std::fmod(7.13f * t, 2.5f);
        sim.G.trauma = std::min(1.0f, sim.G.trauma + 0.28f);
        sim.sound.Sfx("stomp", 0.18f);
    }
    for (int n = std::min(M3::RoundEven(dt * 60), 8); n > 0; --n) AddSample(title);
}

// A new player goes to the map, whose camera comes from the city that was just seen.
static void OpenFirstMap(Hud& hud) {
    Hud::HomeIsMap = true;
    hud.ShowMap(true);
    MapScreen& map = *hud.map;
    const MapSlot* town = MapWorld::SlotOf(Level::CityIndex);
    if (map.map3d && town && Progress::RegionOf(Level::CityIndex) == map.mapPage) {
        HoldOver(*map.map3d, *town, 3);
        map.map3d->Snap();
        map.pullOut = 2;
    }
}

void Hud::TitlePlay() {
    if (!titleOn || sim.G.state != GS::Title || sim.warmFrames > 0 || (intro.intro && intro.intro->alpha > 0.3f))
        return;
    TitleSeen = true;
    ShowTitleScreen(false);
    FadeInto(*this, GrabGameFrame(), [this] {
        if (Progress::Stars() <= 0)
            OpenFirstMap(*this);
        else
            ShowHub(true);
    });
    sim.sound.Sfx("route", 0.5f);
}

// Keys ----------------------------------------------------------------------------------------------------------------

static void TitleGo(Hud& hud) {
    if (hud.sim.warmFrames > 0 || hud.pause.mapSettings) return;
    if (hud.titleOn) return hud.TitlePlay();
    if (hud.lobbyOpen) return LobbyScreen::LobbyGo(hud);
    if (hud.skinOpen) return hud.SkinWear();
    if (hud.mapOpen) return hud.MapEnter();
    if (hud.LadderOpen()) return hud.ShowLadder(false);
    if (hud.hubOpen) PressHub(hud);
}

void Hud::MenuGo() {
    if (moments.ReplayOpen() || Ads::Showing()) return;
    const GS state = sim.G.state;
    if (state == GS::Title) return TitleGo(*this);
    if (state == GS::Won) return win.WinContinue();
    if (state != GS::Over) return;
    if (!sim.duel.InDuel()) return end.RiseAgain();
    if (!BackCard()) DuelWays::Press(*this, DuelPress::First);
}

void Hud::UpdateTitleKeys() {
    const int d = Input::KeyPressed(KeyCode::Left) ? -1 : Input::KeyPressed(KeyCode::Right) ? 1 : 0;
    if (d == 0) return;
    if (skinOpen) return SkinStep(d);
    if (mapOpen) return MapStep(d);
    if (!pause.mapSettings && (titleOn || hubOpen)) Pick(d);
}

}  // namespace vantorel
