#include <algorithm>
#include <array>
#include <cmath>

#include "Runtime/App/Brand.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/LossCard.h"
#include "Runtime/Hud/Home/TitleScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

void TitleScreen::BuildPlay(Rect& area) {
    play = &Rect::Make("play", area).Place({0, 0.5f}, MID, {144, -78}, {200, 58});
    glow = &Rect::Make("glow", *play).Place(MID, MID, {0, 0}, {200, 58});
    Img(*glow, plate, Breath, true);
    Button& button = hud.Btn(*play, L::T("Play"), MID, {0, 0}, {200, 58}, hud.fBlack, 32, 10, [this] { Play(); });
    Primary(button);
    hud.BtnIcon(button, Ic::Play, 24, OnBreath, 22);
}

static TraceGraphic& BuildTrace(Rect& card, const char* name, float thickness, float alpha) {
    Rect& r = Rect::Make(name, card);
    r.anchorMin = {0, 0};
    r.anchorMax = {1, 0};
    r.pivot = {0.5f, 0};
    r.position = {0, 10};
    r.size = {0, 46};
    TraceGraphic& trace = r.Show<TraceGraphic>(HudKit::Fade(HudKit::Breath, alpha));
    trace.count = TitleScreen::SAMPLES;
    trace.thickness = thickness;
    return trace;
}

void TitleScreen::Build() {
    card = &hud.cards.Full("title screen", true, {480, 300});
    card->MakeButton([this] { Play(); }).tints = false;
    Rect& area = *card->Child("safe");
    Rect& name = Rect::Make("name", area).Place({0, 0.5f}, {0, 0.5f}, {40, 34}, {560, 170});
    kick = &TxtAt(name, "kicker", TL, {4, 0}, {500, 16}, hud.fType, 12, Kick, L::T(Brand::SUBTITLE), 16, true);
    kick->material = hud.matType;
    Label& big = TxtAt(name, "word", TL, {0, -18}, {560, 104}, hud.fBlack, 104, Ink, Brand::NAME, 1);
    big.material = hud.matShadow;
    word = &big.rect;
    BuildPlay(area);
    traces = {&BuildTrace(*card, "trace glow", 7, 0.16f), &BuildTrace(*card, "trace", 2, 0.85f)};
}

void TitleScreen::Hide() { card->active = false; }

void TitleScreen::Open() {
    hud.Go(Menu::Title);
    if (!card) Build();
    card->active = true;
    t = 0;
    quakeAt = 3.2f;
    quake = -1;
    for (TraceGraphic* trace : traces) trace->ys.assign(SAMPLES, 0);
    if (hud.intro.rect)
        card->SetBefore(*hud.intro.rect);
    else
        card->SetLast();
}

bool TitleScreen::ComesIn() const { return hud.At(Menu::Title) && t < 1; }

// A tremor that rises at once and rings out, on a faint noise.
void TitleScreen::AddSample() {
    constexpr float STEP = 1 / 60.0f;
    float swing = 0;
    if (quake >= 0) {
        quake += STEP;
        swing = std::exp(-3.2f * quake) * std::min(quake / 0.05f, 1.0f);
    }
    const float r = noise += 0.37f;
    const float scatter = std::sin(12.9898f * r) * 43758.547f, hash = scatter - std::floor(scatter);
    const float wave = 0.5f * std::sin(3.1f * r) + 0.3f * std::sin(7.9f * r + 1.3f) + 0.6f * (hash - 0.5f);
    const float sample = std::clamp((0.07f + 0.95f * swing) * wave, -1.0f, 1.0f);
    for (TraceGraphic* trace : traces) {
        std::rotate(trace->ys.begin(), trace->ys.begin() + 1, trace->ys.end());
        trace->ys.back() = sample;
        trace->Rebuild();
    }
}

void TitleScreen::Update() {
    if (!hud.At(Menu::Title)) return;
    card->active = !hud.pause.mapSettings;
    const float dt = hud.showDt;
    const bool held = hud.intro.rect && hud.intro.rect->alpha >= 0.3f;
    const float before = t;
    if (!held) {
        t += dt;
        hud.loss.MaybeOpen();
    }

    word->scale = Vec2(1.35f - 0.35f * Ease::OutC(M3::Clamp01(t / 0.22f)));
    word->alpha = M3::Clamp01(t / 0.08f);
    kick->rect.alpha = M3::SmoothStep(0.25f, 0.6f, t);
    play->alpha = M3::SmoothStep(0.5f, 0.9f, t);
    const float breath = 0.5f + 0.5f * std::sin(2.6f * t);
    play->scale = Vec2(1 + 0.025f * breath);
    glow->scale = {1.04f + 0.12f * breath, 1.12f + 0.3f * breath};
    glow->graphic->color.a = 0.12f + 0.2f * (1 - breath);

    if (before <= 0 && t > 0) {
        quake = 0;
        Haptics::Impact(0.5f);
        sim.sound.Sfx("namecard", 0.5f);
    }
    if (!held && t >= quakeAt) {
        quake = 0;
        quakeAt = t + 4.5f + std::fmod(7.13f * t, 2.5f);
        sim.G.trauma = std::min(1.0f, sim.G.trauma + 0.28f);
        sim.sound.Sfx("stomp", 0.18f);
    }
    for (int n = std::min(M3::RoundEven(dt * 60), 8); n > 0; --n) AddSample();
}

// A new player goes to the map, whose camera comes from the city that was just seen.
void TitleScreen::OpenFirstMap() {
    Hud::HomeIsMap = true;
    hud.map.Open();
    MapScreen& map = hud.map;
    const MapSlot* town = MapWorld::SlotOf(Level::CityIndex);
    if (map.world && town && Progress::RegionOf(Level::CityIndex) == map.page) {
        map.HoldOver(*town, 3);
        map.world->Snap();
        map.pullOut = 2;
    }
}

void TitleScreen::Play() {
    if (!hud.At(Menu::Title) || sim.G.state != GS::Title || sim.warmFrames > 0 ||
        (hud.intro.rect && hud.intro.rect->alpha > 0.3f))
        return;
    Hud::TitleSeen = true;
    hud.Leave(Menu::Title);
    hud.frozen.FadeInto(hud.frozen.Grab(), [this] {
        if (Progress::Stars() <= 0)
            OpenFirstMap();
        else
            hud.hub.Open();
    });
    sim.sound.Sfx("route", 0.5f);
}

}  // namespace vantorel
