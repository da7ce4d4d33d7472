#include <algorithm>
#include <cmath>
#include <string>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/League/RunAge.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

// Layout --------------------------------------------------------------------------------------------------------------

// Ten pips for each stat and the level behind them, from `x` on.
static void BuildSide(LobbyScreen::Side& side, Rect& parent, float x, float levelX, float levelWidth,
                      const FontRef& font) {
    for (int i = 0; i < Kit::TRACKS; ++i) {
        const float y = -18 - 22 * static_cast<float>(i);
        for (int j = 0; j < Kit::MAX; ++j) {
            Rect& pip = Rect::Make("p", parent).Place(K::TL, K::TL, {x + 11 * static_cast<float>(j), y - 3}, {9, 8});
            side.pips[i][j] = &K::Img(pip, K::white, side.color);
        }
        side.levels[i] = &K::TxtAt(parent, "lv", K::TL, {levelX, y}, {levelWidth, 14}, font, 11, K::Ink);
    }
}

static void BuildKits(Hud& hud, Rect& kits) {
    LobbyScreen& s = *hud.lobby;
    auto ground = [](const char* name, Rect& parent, Vec2 pos, Vec2 size, const Color& c) {
        K::Img(Rect::Make(name, parent).Place(K::TL, K::TL, pos, size), K::solid,
               K::Fade(Col::Lerp(K::VeilC, c, 0.1f), 0.6f), true);
    };
    auto head = [&](const char* name, Rect& parent, Vec2 pos, float w, const Color& c) {
        return &DuelView::Shrinking(K::TxtAt(parent, name, K::TL, pos, {w, 11}, hud.fType, 8.5f, c, "", 6, true), 5.5f);
    };
    s.you.color = K::Breath;
    s.rival.color = DuelView::RivalC;
    ground("you bg", kits, {63, 5}, {166, 154}, s.you.color);
    s.you.head = head("youh", kits, {70, 0}, 150, s.you.color);
    s.lobRivCol = &Rect::Make("rivcol", kits).Place(K::TL, K::TL, {232, 0}, {168, 150});
    ground("their bg", *s.lobRivCol, {-7, 5}, {182, 154}, s.rival.color);
    s.rival.head = head("rivh", *s.lobRivCol, {0, 0}, 168, s.rival.color);

    for (int i = 0; i < Kit::TRACKS; ++i)
        K::Fit(K::TxtAt(kits, "name", K::TL, {0, -18 - 22 * static_cast<float>(i)}, {66, 14}, hud.fTextB, 11, K::Ink,
                        L::T(Upgrades::NAMES[i])),
               0.7f);
    BuildSide(s.you, kits, 70, 184, 40, hud.fTextB);
    BuildSide(s.rival, *s.lobRivCol, 0, 114, 54, hud.fTextB);
}

static void BuildSlots(Hud& hud, Rect& kits) {
    LobbyScreen& s = *hud.lobby;
    const Vec2 left(0, 0.5f);
    K::Fit(K::TxtAt(kits, "name", K::TL, {0, -128}, {66, 14}, hud.fTextB, 11, K::Ink, L::T("Add-ons")), 0.7f);
    s.tLobYouAo = &K::Fit(K::TxtAt(kits, "ao", K::TL, {70, -129}, {154, 12}, hud.fTextB, 9.5f, K::Money), 0.7f);
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const auto n = static_cast<float>(k);
        Button& b = hud.Btn(kits, "", K::TL, {70 + 79 * n, -125}, {75, 20}, hud.fTextB, 8.5f, 0,
                            [&hud, k] { hud.LobbyPick(k); });
        Label& text = DuelView::Shrinking(*K::LabelOf(b), 6);
        text.upper = false;
        s.lobSlot[k] = {&b.rect, &text, K::Icon(b.rect, K::Ic::Lock, 12, K::Money, left, {11, 0}, false)};

        Rect& theirs = Rect::Make("theirs " + std::to_string(k), *s.lobRivCol);
        theirs.Place(K::TL, K::TL, {86 * n, -125}, {82, 20});
        K::Img(theirs, K::plate, K::Fade(K::White, 0.5f), true);
        Label& t = K::TxtAt(theirs, "t", left, {20, 0}, {60, 16}, hud.fTextB, 8.5f, K::InkDim);
        s.lobRivSlot[k] = {&theirs, &DuelView::Shrinking(t, 6),
                           K::Icon(theirs, K::Ic::Lock, 12, s.rival.color, left, {11, 0}, false)};
    }
}

static Label& Stake(Hud& hud, Rect& plate, const std::string& kicker, const Color& c, float w) {
    K::TxtAt(plate, "k", K::TL, {10, -7}, {60, 10}, hud.fType, 8, c, kicker, 6, true);
    return DuelView::Shrinking(K::TxtAt(plate, "v", K::TL, {10, -20}, {w - 18, 16}, hud.fTextB, 12, K::Ink), 8);
}

void Hud::BuildLobby() {
    lobby = std::make_shared<LobbyScreen>();
    LobbyScreen& s = *lobby;
    s.lobbyCard = &Screen("lobby", false);
    s.lobbyCard->active = false;
    s.shade.Take(*this, *s.lobbyCard);
    Rect& safe = *(s.sheet = &Rect::Make("sheet", *s.lobbyCard->Child("safe")));

    Button& home = Btn(safe, L::T("Home"), TL, {14, -10}, {86, 32}, fXBold, 14, 8, [this] { LobbyHome(); });
    LabelOf(home)->color = Ink;
    BtnIcon(home, Ic::Back, 14, Ink, 10);
    Btn(safe, L::T("New name"), TL, {108, -10}, {92, 32}, fTextB, 10.5f, 4, [this] {
        Names::Reroll();
        sim.sound.Sfx("route", 0.3f);
        RefreshLobby();
    });

    s.tLobKick = &Fit(TxtAt(safe, "kick", TL, {24, -52}, {380, 12}, fType, 9.5f, Breath, "", 8, true), 0.7f);
    s.tLobVs = &Below(DuelView::Shrinking(TxtAt(safe, "vs", TL, {23, -64}, {400, 34}, fBlack, 32, Ink, "", 0.5f), 14));
    s.tLobSub = &Fit(TxtAt(safe, "sub", TL, {24, -100}, {400, 13}, fText, 10, InkDim), 0.7f);
    Rect& kits = Rect::Make("kits", safe).Place(TL, TL, {24, -124}, {400, 150});
    BuildKits(*this, kits);
    BuildSlots(*this, kits);
    s.tLobCap = &Fit(TxtAt(kits, "cap", TL, {0, -150}, {400, 12}, fText, 9.5f, InkDim), 0.7f);

    s.tLobStreak = &Fit(TxtAt(safe, "streak", BL, {24, 70}, {420, 13}, fTextB, 10, Breath), 0.7f);
    Rect& win = *(s.lobWin = &Rect::Make("win", safe));
    win.size = {232, 46};
    Img(win, plate, {0.62f, 1, 1}, true);
    s.tLobWin = &Stake(*this, win, L::T("Win"), Breath, 232);
    s.lobLose = &Rect::Make("lose", safe);
    s.lobLose->size = {162, 46};
    Img(*s.lobLose, plate, White, true);
    s.tLobLose = &Stake(*this, *s.lobLose, L::T("Lose"), Kick, 162);

    Button& go = *(s.go = &Btn(safe, L::T("Drop in"), BR, {-20, 18}, {190, 58}, fBlack, 30, 8,
                               [this] { LobbyScreen::LobbyGo(*this); }));
    Primary(go);
    BtnIcon(go, Ic::Portal, 22, OnBreath, 16);
    s.tLobSwing = &Fit(TxtAt(safe, "swing", BR, {-20, 84}, {330, 13}, fText, 10, Ink), 0.7f);
    s.tLobSwing->material = matText;
}

// What is at stake lies beside the button or, in an upright window, above it.
void LayLobby(const Hud& hud) {
    constexpr Vec2 UPRIGHT(448, 466);
    const LobbyScreen& s = *hud.lobby;
    const Vec2 room = s.lobbyCard->Child("safe")->size;
    const bool tall = hud.Portrait();
    const float scale = tall ? room.x / UPRIGHT.x : 1;
    s.sheet->Place(K::BL, K::BL, {0, 0}, tall ? UPRIGHT : room);
    s.sheet->scale = Vec2(scale);
    s.shade.Lay(hud, s.sheet->size.y * scale / room.y);

    const float up = tall ? 88 : 0;
    s.lobWin->Place(K::BL, K::BL, {24, 18 + up}, s.lobWin->size);
    s.lobLose->Place(K::BL, K::BL, {262, 18 + up}, s.lobLose->size);
    s.tLobStreak->rect.position.y = 70 + up;
    s.go->rect.size.x = tall ? UPRIGHT.x - 44 : 190;
}

// Texts ---------------------------------------------------------------------------------------------------------------

static std::string PlaceAt(const std::string& place, float hour) {
    return L::F(hour < 7      ? L::N("{0} at dawn")
                : hour < 11   ? L::N("{0} at morning")
                : hour < 14   ? L::N("{0} at midday")
                : hour < 17   ? L::N("{0} at afternoon")
                : hour < 18.5 ? L::N("{0} at golden hour")
                              : L::N("{0} at dusk"),
                place);
}

static std::string RecordedAgo(const std::string& place, int64_t when) {
    constexpr const char* TEXTS[] = {L::N("{0} · their run is recorded: played {1} min ago"),
                                     L::N("{0} · their run is recorded: played {1} h ago"),
                                     L::N("{0} · their run is recorded: played {1} days ago")};
    const RunAge age = RunAge::Of(when);
    return L::F(TEXTS[age.unit], place, age.count);
}

static std::string PlaceLine(const CityDef& def, const DuelRec* rival) {
    std::string place = L::T("the harbour");
    if (def.arena > 0) {
        const int region = std::clamp(def.region, 0, static_cast<int>(City::Regions().size()) - 1);
        place = PlaceAt(L::T(City::Regions()[region].name), def.hour);
    }
    if (!rival) return L::F("{0} · no rival yet: your run sets the bar here", place);
    return rival->synthetic ? L::F("{0} · a bot kaiju's recorded run", place) : RecordedAgo(place, rival->when);
}

static std::string LvCap(int level, int cap) {
    return level > cap ? std::to_string(level) + "→" + std::to_string(cap) : std::to_string(level);
}

// True where the league doesn't count all of it.
static bool ShowKit(const LobbyScreen::Side& side, const Kit& kit, int cap) {
    bool above = false;
    for (int i = 0; i < Kit::TRACKS; ++i) {
        const int level = kit[static_cast<Stat>(i)];
        above = above || level > cap;
        side.levels[i]->text = level > cap ? L::F("{0} → {1}", level, cap) : std::to_string(level);
        for (int j = 0; j < Kit::MAX; ++j)
            side.pips[i][j]->color =
                j >= level ? K::Fade(K::Ink, j < cap ? 0.2f : 0.07f) : K::Fade(side.color, j < cap ? 1.0f : 0.35f);
    }
    return above;
}

static std::string ShortName(int addOn, int level, int cap) {
    return L::T(AddOns::SHORT[addOn]) + " " + LvCap(level, cap);
}

static void ShowSlots(const LobbyScreen& s, int cap) {
    const bool any = AddOns::AnyUnlocked();
    const int played = Duel::Played();
    s.tLobYouAo->rect.active = !any;
    s.tLobYouAo->text = played > 2    ? L::T("None yet")
                        : played == 2 ? L::T("Spine rockets after this duel")
                                      : L::F("Spine rockets after {0} duels", 3 - played);
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const LobbyScreen::Slot& slot = s.lobSlot[k];
        const bool open = AddOns::SlotOpen(k);
        const int worn = AddOns::Worn(k);
        slot.node->active = any;
        slot.node->button->interactable = open;
        slot.icon.icon->rect.Parent()->active = !open || worn >= 0;
        slot.icon.Set(open ? K::AddOnIcon(static_cast<AddOn>(worn)) : K::Ic::Lock);
        slot.icon.icon->color = open ? K::Money : K::InkFaint;
        slot.text->color = !open ? K::InkFaint : worn < 0 ? K::Breath : K::Ink;
        slot.text->text = !open      ? L::F("{0} League", L::T(Duel::LeagueAt(Eco::SLOT_LEAGUE[k]).name))
                          : worn < 0 ? L::T("Tap to wear")
                                     : ShortName(worn, AddOns::Level(static_cast<AddOn>(worn)), cap);
        const bool icon = !open || worn >= 0;
        slot.text->rect.SetInsets({icon ? 19.0f : 4.0f, 4, 0, 0});
    }
}

static void ShowTheirSlots(const LobbyScreen& s, const Loadout& theirs, int cap) {
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const LobbyScreen::Slot& slot = s.lobRivSlot[k];
        const int kind = theirs.Kind(k), level = theirs.Level(k);
        const bool worn = kind >= 0 && kind < AddOns::KINDS && level > 0;
        slot.icon.icon->rect.Parent()->active = worn;
        if (worn) slot.icon.Set(K::AddOnIcon(static_cast<AddOn>(kind)));
        slot.text->text = worn ? ShortName(kind, level, cap) : L::T("None");
        slot.text->color = worn ? K::Ink : K::InkFaint;
    }
}

static std::string StreakLine() {
    std::string line = Chests::CanTakeMore()
                           ? L::F("A win brings a {0}", L::T(Chests::NAMES[static_cast<int>(Chests::NextWin())]))
                           : L::T("Crate slots full: open one to get a crate for a win");
    if (const int s = Duel::WinStreak(); s > 0)
        line +=
            " · " + L::P(s, "{0} win in a row: {1} more for a bonus {2}", "{0} wins in a row: {1} more for a bonus {2}",
                         3 - s, L::T(Chests::NAMES[static_cast<int>(ChestKind::Field)]));
    return line;
}

static std::string Advice(int league, int underdog, bool winCut, bool lossCut) {
    if (const int n = Duel::ShortFor(); winCut && n > 0)
        return L::F("{0} needs Power {1}: yours is {2}. Upgrade to go up", Duel::LeagueName(n), Duel::Need(n),
                    Duel::MyPower(n));
    if (league > 0 && lossCut)
        return L::F("{0} is safe till the season ends: a loss can't drop you", Duel::LeagueName(league));
    if (underdog < 1) return {};
    return L::F("Tough rival: a win pays {0} RP more, a loss costs {1} less", underdog, underdog);
}

static void ShowStakes(const LobbyScreen& s, const DuelRec* rival, bool own, int league) {
    const int pay = Duel::Pay(league), small = static_cast<int>(std::nearbyint(0.2 * pay));
    const bool real = rival && !own;
    s.lobLose->active = real;
    s.tLobSwing->text.clear();
    s.tLobStreak->text = real ? StreakLine() : "";
    if (!real) {
        s.tLobWin->text =
            own ? L::F("Beat your own run · {0:N0} coins", small) : L::F("{0:N0} coins, and the first run here", small);
        return;
    }
    const int underdog = Duel::Underdog(rival), loss = underdog + Duel::LossRP(league);
    const int won = Duel::WinFromHere(underdog + 30), lost = Duel::LossFromHere(loss);
    const bool twice = Duel::FirstWinToday();
    s.tLobWin->text = L::F("+{0} RP · {1:N0} coins", won, twice ? 2 * pay : pay) + (twice ? " (2×)" : "");
    s.tLobLose->text = L::F("{0} RP · {1:N0} coins", lost, small);
    s.tLobSwing->text = Advice(league, underdog, won < underdog + 30, loss < lost);
}

void Hud::RefreshLobby() {
    const LobbyScreen& s = *lobby;
    const DuelRec* theirs = Duel::Rival.get();
    const bool own = DuelView::RivalIsOwn();
    const int league = Duel::League(), cap = Duel::Cap(league);
    s.tLobKick->text = L::F("Rampage duel · {0} · {1} RP", Duel::LeagueName(league), Duel::RP());
    s.tLobVs->text = L::T(Skins::Worn().name);
    if (theirs)
        s.tLobVs->text = L::F("{0} <size=70%><color=#a9bbc5>vs</color></size> {1}", s.tLobVs->text,
                              DuelView::RivalName(theirs, own));
    s.tLobSub->text = PlaceLine(sim.city.def, theirs);
    s.you.head->text = L::F("You, {0} · Power {1}", Names::Current(), Duel::MyPower(league));
    s.lobRivCol->active = theirs;
    if (theirs) {
        s.rival.head->text = L::F("{0} · Power {1}", DuelView::RivalShort(theirs, own), Duel::PowerIn(theirs, league));
        ShowTheirSlots(s, theirs->addons, cap);
    }
    const bool mineAbove = ShowKit(s.you, Upgrades::Current(), cap);
    const bool theirsAbove = ShowKit(s.rival, theirs ? theirs->kit : Kit::Stock, cap);
    s.tLobCap->text =
        L::F(mineAbove || theirsAbove ? L::N("{0} counts every level up to {1}: the rest waits for a higher league.")
                                      : L::N("{0} counts every level up to {1}."),
             Duel::LeagueName(league), cap);
    ShowSlots(s, cap);
    ShowStakes(s, theirs, own, league);
    K::Ground(*s.tLobSub);
    K::Ground(*s.tLobSwing);
}

// Ways out ------------------------------------------------------------------------------------------------------------

void Hud::ShowLobby(bool on) {
    lobbyOpen = on;
    lobby->lobbyCard->active = on;
    sim.portal.HideKaiju(on);
    LobbyPick(-1);
    if (on) RefreshLobby();
}

void LobbyScreen::LobbyGo(Hud& hud) {
    if (hud.lobPickSlot >= 0) return hud.LobbyPick(-1);  // Enter, below the picker
    if (!hud.lobbyOpen || hud.sim.warmFrames > 0 || hud.sim.G.state != GS::Title || Ads::Showing()) return;
    Duel::LobbyPending = false;
    hud.ShowLobby(false);
    hud.sim.StartGame(false);
}

void Hud::LobbyHome() {
    if (!lobbyOpen) return;
    const DuelRec* theirs = Duel::Rival.get();
    Telemetry::Event("lobby_exit", {{"rival_kind", Duel::RivalKind(theirs)},
                                    {"power_gap", theirs ? theirs->Power() - Duel::MyPower(Duel::League()) : 0}});
    Duel::LobbyPending = false;
    ShowLobby(false);
    HomeIsMap = false;
    DuelToMap();
}

}  // namespace vantorel
