// A frame: which screens are seen, and in which order everything acts.
#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "Engine/Globals.h"
#include "Engine/Input.h"
#include "Engine/Screen.h"
#include "Runtime/App/Ease.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/Frozen.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/TitleScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/CrateSheet.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Render/Quality.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Services/Consent.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

// The frame -----------------------------------------------------------------------------------------------------------

// What a run ends on covers the left, or the lower part of a tall screen. The rest of it is the kaiju's. A boss's name
// stands there, too, and the boss beside it.
static Vec2 Stage(const Hud& hud) {
    if (const float t = hud.sim.bosses.bossCutT; t >= 0 && t < Bosses::BOSS_CUT - 0.5f)
        return hud.Portrait() ? Vec2(0) : Vec2(0.25f, 0);
    constexpr float MOST = 0.6f;  // it stands clear of the edge
    const std::pair<const Rect*, const Rect*> cards[] = {
        {hud.duelEnd.card, hud.duelEnd.inner}, {hud.win.card, hud.win.inner}, {hud.end.card, hud.end.inner}};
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
    guard.Update();
    if (float scale = canvas.Scale(); scale > 0) {
        sim.unitsPerPixel = 1 / scale;
        VantPostFeature::CanvasHeight = canvas.Size().y;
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
    arrival.Update();
    intro.Update();
    UpdateCover();
    saveNote.Update();
    UpdateMenu();
    ShowScreens();

    const bool playing = sim.G.state == GS::Play || sim.G.state == GS::Dying;
    if (sim.G.state == GS::Won && frozen.stage == 0) win.UpdateStars();
    if (!playing) pointer.rect->active = false;
    static const PropertyId vignette = "_VantVignette";
    Globals::Set(vignette, playing ? sim.vignette : 0);
    if (playing && !sim.Paused) room.Measure();
    stamps.Update(uiDt);
    banner.Update(uiDt);
    powerUps.Update(playing && !sim.Paused);
    duelEnd.UpdateHeld();
    duelEnd.Update(uiDt);
    sim.cam.stage = Stage(*this);
    if (!playing) return;

    touch.UpdateGlare();
    const float udt = std::min(uiDt, 0.1f);
    meter.Update(udt);
    pointer.Update();
    boss.Update();
    duel.Update();
    alert.Update(udt);
    vitals.Update(udt);
    combo.Update(udt);
    touch.UpdateButtons(udt);
    // A pale house or a bright sky outshines the glass of their plates.
    for (const Label* small : {meter.tGoal, meter.tDmg, meter.tGoalChip, alert.tForce, combo.tKick, combo.tChain,
                               boss.tName, duel.tKick, duel.tTugYou, duel.tTugRiv, duel.tScoreL, duel.tScoreV})
        if (small->rect.Visible()) Ground(*small);
}

bool Hud::HidesCity() const {
    return canvas.shown && ((intro.rect && intro.rect->alpha > 0.999f) || (cover && coverA >= 1) ||
                            (frozen.stage >= 2 && frozen.alpha >= 1));
}

// What alarm, combo and health showed last stays, so that equal values don't jump.
void Hud::BeginRun() {
    if (std::exchange(runShown, sim.RunNo) == sim.RunNo) return;
    for (CalloutView::Co& co : stamps.all) {
        co.age = CalloutView::LIFE;
        co.rect->active = false;
    }
    banner.age = BannerView::LIFE;
    banner.rect->alpha = combo.rect->alpha = boss.rect->alpha = 0;
    duel.news.Reset();
    duel.tugPos = 0.5f;
    meter.Reset();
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
    SimSound::MenuAmbience = title && At(Menu::Map) ? map.Ambience() : "";

    if (state != GS::Over) end.card->active = false;
    if (state != GS::Won) win.card->active = false;
    const bool run = playing && !sim.Paused;
    if (runRoot->active != run) touch.ReleasePointers();  // who is still down then gets his role anew
    runRoot->active = run;
    if (!title) pause.mapSettings = false;

    const bool waits = pause.mapSettings || sim.Paused;
    if (waits != pause.card->active) {
        pause.card->active = waits;
        if (sim.Paused) {
            pause.ShowSettings(false);
            touch.ReleasePointers();
        }
        pause.restartRow->active = !sim.duel.InDuel();
    }
    if (waits) pause.Update();
    touch.rect->active = !sim.duel.Replaying();
    if (touch.keys) touch.keys->active = touch.rect->active;
}

// The menu ------------------------------------------------------------------------------------------------------------

void Hud::UpdateMenu() {
    frozen.Update();
    const bool home = sim.G.state == GS::Title;
    if (home)
        ChooseScreen();
    else
        Go(Menu::None);
    title.Update();
    map.Update();
    hub.Update();
    kaiju.Update();
    pops.Update();
    quests.Update();
    pass.Update();
    gems.Update();
    crateSheet.Update();
    gearShow.Update();
    if (home) {
        kaiju.KeepOwnSkin();
        if (!gearShow.on && !cards.Top()) MenuKeys();
    }
    choice.Update(home);
    wasTitle = home;
    TitleSeen |= !home;
}

namespace {

// What the menu has yet to say about the last run, while it is built anew in another language.
struct Untold {
    int retryPick;
    std::optional<Sim::LeftDailyNote> daily;
    std::optional<CityStreak::Prize> prize;
};
std::optional<Untold> untold;

}  // namespace

// In a new scene. From a run, what is seen leads over to it: the city, or the last frame of a victory.
void Hud::ChangeLanguage() {
    untold = {choice.retryPick, sim.LeftDaily, sim.LeftPrize};
    if (At(Menu::None)) {
        Carry = frozen.stage == 2 ? frozen.image->texture : frozen.Grab();
        frozen.ShowCarry(true);
    }
    Level::LoadCity(Level::CityIndex, false, false);
}

// Where nothing is open, the player is at home.
void Hud::ChooseScreen() {
    if (!wasTitle) {
        choice.Reset();
        if (L::Next() != L::Lang) return ChangeLanguage();
        if (const auto told = std::exchange(untold, std::nullopt)) {
            choice.retryPick = told->retryPick;
            sim.LeftDaily = told->daily;
            sim.LeftPrize = told->prize;
        }
    }
    Consent::Retry();
    const bool warm = sim.warmFrames <= 0;
    if (sim.duel.InDuel() && Duel::LobbyPending && warm && !At(Menu::Lobby)) lobby.Open();
    const bool first = !TitleSeen && warm && !At(Menu::Map) && !At(Menu::Lobby);
    if (!first) Leave(Menu::Title);
    if (first && !At(Menu::Title)) title.Open();
    if (!At(Menu::None) || !warm || sim.duel.InDuel() || pause.mapSettings) return;
    if (HomeIsMap || MapShow::Celebrate || RivalShow::Pending())
        map.Open();
    else
        hub.Open();
}

void Hud::Go(Menu next) {
    if (At(next)) return;
    switch (menu) {
        case Menu::None:
            break;
        case Menu::Title:
            title.Hide();
            break;
        case Menu::Hub:
            hub.Hide(next);
            break;
        case Menu::Map:
            map.Hide();
            break;
        case Menu::Lobby:
            lobby.Hide();
            break;
        case Menu::Kaiju:
            kaiju.Hide();
            break;
        case Menu::Ladder:
            ladder.Hide();
            break;
    }
    menu = next;
}

void Hud::Leave(Menu where) {
    if (At(where)) Go(Menu::None);
}

void Hud::OpenSettings() {
    if (sim.G.state != GS::Title || !(At(Menu::Title) || At(Menu::Map) || At(Menu::Hub)) || map.Playing()) return;
    pause.mapSettings = true;
    pause.ShowSettings(true);
}

void Hud::BoardsChanged() {
    if (At(Menu::Map)) map.RefreshDay();
    if (end.card->active && sim.city.def.day >= 0) end.ShowPortal(Score::VantOf(sim.G.damage));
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
        const float tall = std::max(390.0f, MIN_SAFE_WIDE / (shape * wide));
        canvas.reference = {shape * tall, tall};
        canvas.match = 1;
    }
    safeMin = Vec2(area.x, area.y) / screen;
    safeMax = Vec2(area.x + area.width, area.y + area.height) / screen;
    safeUnits = (safeMax - safeMin) * canvas.Size();
    FitScreens(Portrait());
}

void Hud::FitScreens(bool portrait) {
    for (Rect* area : {safe, end.card->Child("safe"), win.card->Child("safe"), duelEnd.card->Child("safe"),
                       pause.card->Child("safe")}) {
        area->anchorMin = safeMin;
        area->anchorMax = safeMax;
    }
    for (ImageGraphic* veil : veils) veil->sprite = portrait ? veilV : veilH;

    const bool wide = !portrait && safeUnits.x >= 640;
    if (portrait || safeUnits.x < 470)
        end.LayGrid(2, 210);
    else
        end.LayGrid(3, 146);
    for (Rect* inner : {end.inner, win.inner, duelEnd.inner})
        inner->Place(BL, BL, {wide ? 28 : 20, 18}, {std::min(430.0f, safeUnits.x - 40), inner->size.y});
    end.Lay();
    FitCard(*win.inner, win.buttons);
    duelEnd.Lay();
    cards.FitAll();

    alert.rect->position = portrait ? Vec2(-10, -84) : Vec2(-54, -8);
    // Upright, above the thumbs; where keys steer, there is room below the kaiju.
    const float above = touch.gauges ? 104 : 226;
    vitals.rect->position = {0, portrait ? above : 8};
    // Upright, one above the other beside the kaiju.
    powerUps.rect->Place(portrait ? BL : BC, portrait ? BL : BC, portrait ? Vec2(10, above + 52) : Vec2(0, 48),
                         {portrait ? PowerUpView::PILL_W : 344, 22});
    touch.Lay(portrait);
    pause.Lay(portrait);
    combo.LayTop();
    banner.Lay();
    arrival.Lay();
    boss.Lay();
    map.Lay(portrait);
    hub.Lay();
    ladder.Lay();
    lobby.Lay();
    if (intro.rect) intro.tWord->size = portrait ? 46 : 66;
}

void Hud::FitCard(Rect& inner, std::span<const RowButton> buttons) const {
    FitHeight(inner, safeUnits.y - 30);
    LayRow(buttons);
}

}  // namespace vantorel
