// Construction and the frame pass: which screens are seen, and in which order everything runs.
#include <algorithm>
#include <cmath>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Globals.h"
#include "Engine/Input.h"
#include "Engine/Screen.h"
#include "Engine/Store.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/LoadClock.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Clips/Clip.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Services/Leaderboards.h"
#include "Runtime/Services/Review.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// Construction --------------------------------------------------------------------------------------------------------

HudPart::HudPart(Hud& hud) : hud(hud), sim(hud.sim) {}

Hud::Hud(Sim& sim, std::shared_ptr<const VantAssets> assets) : HudKit(std::move(assets)), sim(sim) {
    touch.gauges = !Platform::TouchUI();
    pick = Level::CityIndex;
    Build();

    sim.OnBanner += [this](const std::string& l1, const std::string& l2) {
        BeginRun();  // the first one comes before its first frame
        banner.Banner(l1, l2);
    };
    sim.OnTip += [this](const std::string& key) { banner.Tip(key); };
    sim.OnCallout +=
        [this](const std::string& text, const Vec3& p, const std::string& cls) { stamps.Callout(text, p, cls); };
    sim.OnLeapDenied += [this] { touch.denyT = 0; };
    sim.OnGameOver += [this] { end.ShowEnd(); };
    sim.OnVictory += [this] { win.WinEnded(); };
    sim.OnChallenge += [this](const std::string& text) { banner.ChallengeBanner(text); };
    sim.OnPower += [this](PU p) { powerUps.OnPower(p); };
    sim.MenuGo = [this] {
        if (gsOn) return HurryGearShow();
        if (!PressCard(*this)) MenuGo();
    };
    Clip::Overlay = [this](int w, int h, bool vertical) { return moments.ClipOverlay(w, h, vertical); };
}

Hud::~Hud() {
    if (live != this) return;
    live = nullptr;
    Clip::Overlay = nullptr;
}

// Goes on through all levels. Duels are online without anybody who counts, too; where they are off, every level tries
// again.
static void AfterTelemetry() {
    OnlineDuels::Start();
    Consent::Gather();
}

static void StartServices() {
    static const Subscription boards = Leaderboards::Changed.Subscribe([] {
        if (Hud::live) Hud::live->BoardsChanged();
    });
    Leaderboards::SignIn();
    Telemetry::Init(AfterTelemetry);
    Review::Seen();
}

void Hud::Build() {
    auto stretched = [](const char* name, Rect& parent) {
        Rect& r = Rect::Make(name, parent);
        r.Stretch();
        return &r;
    };

    LoadClock::PartsBegin();
    calloutRoot = stretched("callouts", *root);
    stamps.BuildCallouts();
    safe = stretched("safe", *root);
    hud = stretched("hud", *safe);

    LoadClock::Part("Meter", [this] { meter.BuildMeter(); });
    LoadClock::Part("PortalHud", [this] { pointer.BuildPortalHud(); });
    LoadClock::Part("BossBar", [this] { boss.BuildBossBar(); });
    LoadClock::Part("DuelHud", [this] { duel.BuildDuelHud(); });
    LoadClock::Part("Alert", [this] { alert.BuildAlert(); });
    LoadClock::Part("PauseButton", [this] { alert.BuildPauseButton(); });
    LoadClock::Part("ComboHud", [this] { combo.BuildComboHud(); });
    LoadClock::Part("Vitals", [this] { vitals.BuildVitals(); });
    banner.BuildBanner();
    LoadClock::Part("PowerHud", [this] { powerUps.BuildPowerHud(); });
    LoadClock::Part("Touch", [this] { touch.BuildTouch(); });
    LoadClock::Part("Title", [this] { BuildTitle(); });
    LoadClock::Part("End", [this] { end.BuildEnd(); });
    LoadClock::Part("DuelEnd", [this] { duelEnd.BuildDuelEnd(); });
    LoadClock::Part("Win", [this] { win.BuildWin(); });
    LoadClock::Part("Pause", [this] { pause.BuildPause(); });
    LoadClock::Part("Map", [this] { BuildMap(); });
    LoadClock::Part("Skins", [this] { BuildSkins(); });
    LoadClock::Part("Upgrades", [this] { BuildUpgrades(); });
    LoadClock::Part("Hub", [this] { BuildHub(); });
    LoadClock::Part("Lobby", [this] { BuildLobby(); });
    LoadClock::Part("Calendar", [this] { BuildCalendar(); });
    live = this;
    StartServices();

    pointer.portalPtr->SetLast();
    room.BuildRoom();
    hud->active = false;

    // Hides everything until the first pictures are ready.
    cover = stretched("cover", *root);
    Img(*cover, white, H("#070b12"), false, true);
    if (Carry) {
        cover->graphic->color.a = 0;
        coverFrame = &stretched("carry", *cover)->Show<RawGraphic>(Carry);
    }
    if (Level::Previewing) cover->SetBefore(*titleCard);

    LoadClock::Part("Intro", [this] { intro.BuildIntro(); });
    LoadClock::PartsSay("hud parts");
}

void Hud::ReleaseCarry() { Carry = nullptr; }

// The frame -----------------------------------------------------------------------------------------------------------

// What a run ends on covers the left, or the lower part of a tall screen. The rest of it is the kaiju's. A boss's name
// stands there, too, and the boss beside it.
static Vec2 Stage(const Hud& hud) {
    if (const float t = hud.sim.bosses.bossCutT; t >= 0 && t < Bosses::BOSS_CUT - 0.5f)
        return hud.Portrait() ? Vec2(0) : Vec2(0.25f, 0);
    constexpr float MOST = 0.6f;  // it stands clear of the edge
    const std::pair<const Rect*, const Rect*> cards[] = {{hud.duelEnd.duelEnd, hud.duelEnd.duelEndInner},
                                                         {hud.win.winCard, hud.win.winInner},
                                                         {hud.end.endCard, hud.end.endInner}};
    for (const auto& [card, column] : cards) {
        if (!card->active) continue;
        const Vec2 covered = glm::min(column->Corners()[2] / card->Corners()[2], Vec2(MOST));
        return hud.Portrait() ? Vec2(0, covered.y) : Vec2(covered.x, 0);
    }
    return Vec2(0);
}

void Hud::Update(float dt) {
    if (Input::BackPressed()) Back();
    Refresh(dt);
    moments.CardWatch();
    moments.PreviewTick();
    if (float scale = canvas.Scale(); scale > 0) {
        sim.pxToCss = 1 / scale;
        VantPostFeature::CssHeight = canvas.Size().y;
    }
    if (pointerInput) touch.UpdatePointers();
}

void Hud::Refresh(float dt) {
    uiDt = std::max(dt, 0.0f);
    uiNow += uiDt;
    // Where all frames are slow, nothing hangs.
    showDt = std::min(uiDt, std::clamp(1.5f * Quality::FrameMs / 1000, 1 / 30.0f, 0.1f));
    ApplySafeArea();
    BeginRun();
    arrival.UpdateArrive();
    intro.UpdateIntro();
    UpdateCover();
    saveNote.Update();
    RefreshCities();
    ShowScreens();

    const bool playing = sim.G.state == GS::Play || sim.G.state == GS::Dying;
    static const PropertyId vignette = "_VantVignette";
    Globals::Set(vignette, playing ? sim.vignette : 0);
    if (playing && !sim.Paused) room.MeasureRoom();
    stamps.UpdateCallouts(uiDt);
    banner.UpdateBanner(uiDt);
    powerUps.UpdatePowerHud(playing && !sim.Paused);
    duelEnd.UpdateHeldDuelEnd();
    duelEnd.UpdateDuelEndAnim(uiDt);
    sim.cam.stage = Stage(*this);
    if (!playing) return;

    touch.UpdateGlare();
    const float udt = std::min(uiDt, 0.1f);
    meter.UpdateMeter(udt);
    pointer.UpdatePortalPointer();
    boss.UpdateBossBar();
    duel.UpdateDuelHud();
    alert.UpdateAlert(udt);
    vitals.UpdateVitals(udt);
    combo.UpdateComboHud(udt);
    touch.UpdateButtons(udt);
}

bool Hud::HidesCity() const {
    return canvas.shown && ((intro.intro && intro.intro->alpha > 0.999f) || (cover && coverA >= 1) ||
                            (dissolveStage >= 2 && dissolveA >= 1));
}

// What alarm, combo and health showed last stays, so that equal values don't jump.
void Hud::BeginRun() {
    if (std::exchange(runShown, sim.RunNo) == sim.RunNo) return;
    for (CalloutView::Co& co : stamps.callouts) {
        co.age = CalloutView::CALLOUT_LIFE;
        co.rt->active = false;
    }
    banner.bannerT = BannerView::BANNER_LIFE;
    banner.bannerRT->alpha = combo.comboRT->alpha = boss.bossBar->alpha = 0;
    duel.news = {};
    duel.newsT = 0;
    duel.tugPos = 0.5f;
    meter.ResetMeter();
    touch.ApplyCaptions();
}

// Fades as soon as the shaders are warm. A picture of the last scene grows a little while it dissolves.
void Hud::UpdateCover() {
    if (!cover || sim.warmFrames > 0) return;
    coverA = std::max(0.0f, coverA - showDt / (coverFrame ? 0.75f : 0.35f));
    if (coverFrame) {
        coverFrame->color.a = Ease::InOutS(coverA);
        coverFrame->rect.scale = Vec2(1 + 0.06f * Ease::OutQ(1 - coverA));
    } else {
        cover->graphic->color.a = coverA;
    }
    if (coverA > 0) return;
    if (std::exchange(coverFrame, nullptr)) ReleaseCarry();
    cover->Destroy();
    cover = nullptr;
}

void Hud::ShowScreens() {
    const GS state = sim.G.state;
    const bool playing = state == GS::Play || state == GS::Dying, title = state == GS::Title;
    SimSound::MenuAmbience = title && mapOpen ? MapAmbience() : "";

    if (state != GS::Over) end.endCard->active = false;
    if (state != GS::Won) win.winCard->active = false;
    const bool run = playing && !sim.Paused;
    if (hud->active != run) touch.ReleasePointers();  // who is still down then gets his role anew
    hud->active = run;
    if (!title) pause.mapSettings = false;

    const bool waits = pause.mapSettings || sim.Paused;
    if (waits != pause.pauseCard->active) {
        pause.pauseCard->active = waits;
        if (sim.Paused) {
            pause.ShowSettings(false);
            touch.ReleasePointers();
        }
        pause.restartRow->active = !sim.duel.InDuel();
    }
    if (waits) pause.UpdatePause();
    touch.touchRoot->active = !sim.duel.Replaying();
    if (touch.keys) touch.keys->active = touch.touchRoot->active;
}

// The menu ------------------------------------------------------------------------------------------------------------

void Hud::RefreshCities() {
    UpdateDissolve();
    const bool title = sim.G.state == GS::Title, warm = sim.warmFrames <= 0;
    bool wantsTitle = false;
    if (!title) {
        wasTitle = false;
        if (mapOpen) CloseMap();
        if (hubOpen) ShowHub(false);
        if (lobbyOpen) ShowLobby(false);
        TitleSeen = true;
    } else {
        if (!std::exchange(wasTitle, true)) {
            pick = Level::CityIndex;
            ShowPick();
        }
        Consent::Retry();
        if (sim.duel.InDuel() && Duel::LobbyPending && !lobbyOpen && warm) ShowLobby(true);
        wantsTitle = !TitleSeen && !mapOpen && warm;
    }
    if (wantsTitle != titleOn) ShowTitleScreen(wantsTitle);
    if (titleOn) UpdateTitleScreen();

    if (title && warm && !sim.duel.InDuel() && !mapOpen && !hubOpen && !skinOpen && !titleOn && !pause.mapSettings &&
        !LadderOpen()) {
        if (HomeIsMap || Celebrate || DuelUnlockPending())
            ShowMap(true);
        else
            ShowHub(true);
    }
    if (mapOpen) UpdateMap();
    UpdateHub();
    UpdateUpgrades();
    UpdateAddOnsTab();
    UpdateQuests();
    UpdatePass();
    UpdateGemShop();
    RefreshChestSheet();
    UpdateGearShowUi();
    if (title) {
        const SkinDef& worn = Skins::Worn();
        if (!skinOpen && !LadderOpen() && sim.kaiju.skin && !Skins::Unlocked(sim.kaiju.skin) && sim.kaiju.skin != &worn)
            sim.kaiju.SetSkin(&worn);
        if (!gsOn && !TopCard(*this)) UpdateTitleKeys();
    }
    RefreshSkins(title);
    UpdatePreview(title);

    if (sim.G.state == GS::Won && dissolveStage == 0) {
        win.winCard->alpha = std::min(1.0f, win.winCard->alpha + 2 * showDt);
        win.UpdateWinStars();
    }
    if (sim.G.state != GS::Play && sim.G.state != GS::Dying) pointer.portalPtr->active = false;
}

// Screen and safe area ------------------------------------------------------------------------------------------------

void Hud::ApplySafeArea() {
    const PixelRect area = Screen::Safe();
    if (area == lastSafe && Screen::Width == lastWidth && Screen::Height == lastHeight) return;
    lastSafe = area;
    lastWidth = Screen::Width;
    lastHeight = Screen::Height;

    const Vec2 screen(std::max(lastWidth, 1), std::max(lastHeight, 1));
    const float shape = screen.x / screen.y;
    if (Portrait()) {
        canvas.reference = {390, 844};
        canvas.match = 0;
    } else {
        const float wide = std::clamp(area.width / screen.x, 0.5f, 1.0f);
        const float tall = std::max(390.0f, MinSafeWide / (shape * wide));
        canvas.reference = {shape * tall, tall};
        canvas.match = 1;
    }
    safeMin = Vec2(area.x, area.y) / screen;
    safeMax = Vec2(area.x + area.width, area.y + area.height) / screen;
    safeUnits = (safeMax - safeMin) * canvas.Size();
    FitScreens(Portrait());
}

void Hud::FitScreens(bool portrait) {
    for (Rect* area : {safe, end.endCard->Child("safe"), win.winCard->Child("safe"), duelEnd.duelEnd->Child("safe"),
                       pause.pauseCard->Child("safe")}) {
        area->anchorMin = safeMin;
        area->anchorMax = safeMax;
    }
    for (ImageGraphic* veil : veils) veil->sprite = portrait ? veilV : veilH;

    const bool wide = !portrait && safeUnits.x >= 640;
    if (portrait || safeUnits.x < 470)
        end.LayGrid(2, 210);
    else
        end.LayGrid(3, 146);
    for (Rect* inner : {end.endInner, win.winInner, duelEnd.duelEndInner})
        inner->Place(BL, BL, {wide ? 28 : 20, 18}, {std::min(430.0f, safeUnits.x - 40), inner->size.y});
    end.FitEnd();
    FitCard(*win.winInner, win.winBtns);
    duelEnd.FitDuelEnd();
    FitCards();

    alert.trPlate->position = portrait ? Vec2(-10, -84) : Vec2(-54, -8);
    // Upright, above the thumbs; where keys steer, there is room below the kaiju.
    const float above = touch.gauges ? 104 : 226;
    vitals.barsPlate->position = {0, portrait ? above : 8};
    // Upright, one above the other beside the kaiju.
    powerUps.puRow->Place(portrait ? BL : BC, portrait ? BL : BC, portrait ? Vec2(10, above + 52) : Vec2(0, 48),
                          {portrait ? PowerUpView::PillW : 344, 22});
    touch.LayoutTouch(portrait);
    pause.LayoutPause(portrait);
    combo.LayoutTop();
    banner.FitBanner();
    arrival.FitArrival();
    boss.FitBossCard();
    LayoutMap(portrait);
    LayHub(*this);
    LayLadder(*this);
    LayLobby(*this);
    if (intro.intro) intro.tWord->size = portrait ? 46 : 66;
}

void Hud::FitCard(Rect& inner, std::span<const RowButton> buttons) const {
    FitHeight(inner, safeUnits.y - 30);
    LayRow(buttons);
}

}  // namespace vantorel
