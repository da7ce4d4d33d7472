#include <algorithm>
#include <cmath>
#include <string>

#include "Runtime/App/Col.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Level.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/League/RunAge.h"
#include "Runtime/Hud/Shell/MenuCards.h"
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

void LobbyScreen::BuildKits(Rect& kits) {
    auto ground = [](const char* name, Rect& parent, Vec2 pos, Vec2 size, const Color& c) {
        Img(Rect::Make(name, parent).Place(TL, TL, pos, size), solid, Fade(Col::Lerp(VeilC, c, 0.1f), 0.6f), true);
    };
    auto head = [&](const char* name, Rect& parent, Vec2 pos, float w, const Color& c) {
        return &DuelView::Shrinking(TxtAt(parent, name, TL, pos, {w, 11}, hud.fType, 8.5f, c, "", 6, true), 5.5f);
    };
    you.color = Breath;
    rival.color = DuelView::RivalC;
    ground("you bg", kits, {63, 5}, {166, 154}, you.color);
    you.head = head("youh", kits, {70, 0}, 150, you.color);
    rivalColumn = &Rect::Make("rivcol", kits).Place(TL, TL, {232, 0}, {168, 150});
    ground("their bg", *rivalColumn, {-7, 5}, {182, 154}, rival.color);
    rival.head = head("rivh", *rivalColumn, {0, 0}, 168, rival.color);

    for (int i = 0; i < Kit::TRACKS; ++i)
        Fit(TxtAt(kits, "name", TL, {0, -18 - 22 * static_cast<float>(i)}, {66, 14}, hud.fTextB, 11, Ink,
                  L::T(Upgrades::NAMES[i])),
            0.7f);
    BuildSide(you, kits, 70, 184, 40, hud.fTextB);
    BuildSide(rival, *rivalColumn, 0, 114, 54, hud.fTextB);
}

void LobbyScreen::BuildSlots(Rect& kits) {
    const Vec2 left(0, 0.5f);
    Fit(TxtAt(kits, "name", TL, {0, -128}, {66, 14}, hud.fTextB, 11, Ink, L::T("Add-ons")), 0.7f);
    tNoAddOns = &Fit(TxtAt(kits, "ao", TL, {70, -129}, {154, 12}, hud.fTextB, 9.5f, Money), 0.7f);
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const auto n = static_cast<float>(k);
        Button& b = hud.Btn(kits, "", TL, {70 + 79 * n, -125}, {75, 20}, hud.fTextB, 8.5f, 0, [this, k] { Pick(k); });
        Label& text = DuelView::Shrinking(*LabelOf(b), 6);
        text.upper = false;
        slots[k] = {&b.rect, &text, Icon(b.rect, Ic::Lock, 12, Money, left, {11, 0}, false)};

        Rect& theirs = Rect::Make("theirs " + std::to_string(k), *rivalColumn);
        theirs.Place(TL, TL, {86 * n, -125}, {82, 20});
        Img(theirs, plate, Fade(White, 0.5f), true);
        Label& t = TxtAt(theirs, "t", left, {20, 0}, {60, 16}, hud.fTextB, 8.5f, InkDim);
        rivalSlots[k] = {&theirs, &DuelView::Shrinking(t, 6),
                         Icon(theirs, Ic::Lock, 12, rival.color, left, {11, 0}, false)};
    }
}

Label& LobbyScreen::AddStake(Rect& plate, const std::string& kicker, const Color& c, float w) {
    TxtAt(plate, "k", TL, {10, -7}, {60, 10}, hud.fType, 8, c, kicker, 6, true);
    return DuelView::Shrinking(TxtAt(plate, "v", TL, {10, -20}, {w - 18, 16}, hud.fTextB, 12, Ink), 8);
}

void LobbyScreen::Build() {
    card = &hud.cards.Full("lobby", false);
    card->active = false;
    shade.Take(hud, *card);
    Rect& safe = *(sheet = &Rect::Make("sheet", *card->Child("safe")));

    Button& home = hud.Btn(safe, L::T("Home"), TL, {14, -10}, {86, 32}, hud.fXBold, 14, 8, [this] { Home(); });
    LabelOf(home)->color = Ink;
    hud.BtnIcon(home, Ic::Back, 14, Ink, 10);
    hud.Btn(safe, L::T("New name"), TL, {108, -10}, {92, 32}, hud.fTextB, 10.5f, 4, [this] {
        Names::Reroll();
        sim.sound.Sfx("route", 0.3f);
        Refresh();
    });

    tKick = &Fit(TxtAt(safe, "kick", TL, {24, -52}, {380, 12}, hud.fType, 9.5f, Breath, "", 8, true), 0.7f);
    tVs = &Below(DuelView::Shrinking(TxtAt(safe, "vs", TL, {23, -64}, {400, 34}, hud.fBlack, 32, Ink, "", 0.5f), 14));
    tSub = &Fit(TxtAt(safe, "sub", TL, {24, -100}, {400, 13}, hud.fText, 10, InkDim), 0.7f);
    Rect& kits = Rect::Make("kits", safe).Place(TL, TL, {24, -124}, {400, 150});
    BuildKits(kits);
    BuildSlots(kits);
    tCap = &Fit(TxtAt(kits, "cap", TL, {0, -150}, {400, 12}, hud.fText, 9.5f, InkDim), 0.7f);

    tStreak = &Fit(TxtAt(safe, "streak", BL, {24, 70}, {420, 13}, hud.fTextB, 10, Breath), 0.7f);
    Rect& win = *(winPlate = &Rect::Make("win", safe));
    win.size = {232, 46};
    Img(win, plate, {0.62f, 1, 1}, true);
    tWin = &AddStake(win, L::T("Win"), Breath, 232);
    losePlate = &Rect::Make("lose", safe);
    losePlate->size = {162, 46};
    Img(*losePlate, plate, White, true);
    tLose = &AddStake(*losePlate, L::T("Lose"), Kick, 162);

    go = &hud.Btn(safe, L::T("Drop in"), BR, {-20, 18}, {190, 58}, hud.fBlack, 30, 8, [this] { Go(); });
    Primary(*go);
    hud.BtnIcon(*go, Ic::Portal, 22, OnBreath, 16);
    tSwing = &Fit(TxtAt(safe, "swing", BR, {-20, 84}, {330, 13}, hud.fText, 10, Ink), 0.7f);
    tSwing->material = hud.matText;
}

// What is at stake lies beside the button or, in an upright window, above it.
void LobbyScreen::Lay() const {
    constexpr Vec2 UPRIGHT(448, 466);
    const Vec2 room = card->Child("safe")->size;
    const bool tall = hud.Portrait();
    const float scale = tall ? room.x / UPRIGHT.x : 1;
    sheet->Place(BL, BL, {0, 0}, tall ? UPRIGHT : room);
    sheet->scale = Vec2(scale);
    shade.Lay(hud, sheet->size.y * scale / room.y);

    const float up = tall ? 88 : 0;
    winPlate->Place(BL, BL, {24, 18 + up}, winPlate->size);
    losePlate->Place(BL, BL, {262, 18 + up}, losePlate->size);
    tStreak->rect.position.y = 70 + up;
    go->rect.size.x = tall ? UPRIGHT.x - 44 : 190;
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

void LobbyScreen::ShowSlots(int cap) const {
    const bool any = AddOns::AnyUnlocked();
    const int played = Duel::Played();
    tNoAddOns->rect.active = !any;
    tNoAddOns->text = played > 2    ? L::T("None yet")
                      : played == 2 ? L::T("Spine rockets after this duel")
                                    : L::F("Spine rockets after {0} duels", 3 - played);
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const Slot& slot = slots[k];
        const bool open = AddOns::SlotOpen(k);
        const int worn = AddOns::Worn(k);
        slot.node->active = any;
        slot.node->button->interactable = open;
        slot.icon.icon->rect.Parent()->active = !open || worn >= 0;
        slot.icon.Set(open ? AddOnIcon(static_cast<AddOn>(worn)) : Ic::Lock);
        slot.icon.icon->color = open ? Money : InkFaint;
        slot.text->color = !open ? InkFaint : worn < 0 ? Breath : Ink;
        slot.text->text = !open      ? L::F("{0} League", L::T(Duel::LeagueAt(Eco::SLOT_LEAGUE[k]).name))
                          : worn < 0 ? L::T("Tap to wear")
                                     : ShortName(worn, AddOns::Level(static_cast<AddOn>(worn)), cap);
        const bool icon = !open || worn >= 0;
        slot.text->rect.SetInsets({icon ? 19.0f : 4.0f, 4, 0, 0});
    }
}

void LobbyScreen::ShowTheirSlots(const Loadout& theirs, int cap) const {
    for (int k = 0; k < Loadout::SLOTS; ++k) {
        const Slot& slot = rivalSlots[k];
        const int kind = theirs.Kind(k), level = theirs.Level(k);
        const bool worn = kind >= 0 && kind < AddOns::KINDS && level > 0;
        slot.icon.icon->rect.Parent()->active = worn;
        if (worn) slot.icon.Set(AddOnIcon(static_cast<AddOn>(kind)));
        slot.text->text = worn ? ShortName(kind, level, cap) : L::T("None");
        slot.text->color = worn ? Ink : InkFaint;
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

void LobbyScreen::ShowStakes(const DuelRec* rival, bool own, int league) const {
    const int pay = Duel::Pay(league), small = static_cast<int>(std::nearbyint(0.2 * pay));
    const bool real = rival && !own;
    losePlate->active = real;
    tSwing->text.clear();
    tStreak->text = real ? StreakLine() : "";
    if (!real) {
        tWin->text =
            own ? L::F("Beat your own run · {0:N0} coins", small) : L::F("{0:N0} coins, and the first run here", small);
        return;
    }
    const int underdog = Duel::Underdog(rival), loss = underdog + Duel::LossRP(league);
    const int won = Duel::WinFromHere(underdog + 30), lost = Duel::LossFromHere(loss);
    const bool twice = Duel::FirstWinToday();
    tWin->text = L::F("+{0} RP · {1:N0} coins", won, twice ? 2 * pay : pay) + (twice ? " (2×)" : "");
    tLose->text = L::F("{0} RP · {1:N0} coins", lost, small);
    tSwing->text = Advice(league, underdog, won < underdog + 30, loss < lost);
}

void LobbyScreen::Refresh() {
    const DuelRec* theirs = Duel::Rival.get();
    const bool own = DuelView::RivalIsOwn();
    const int league = Duel::League(), cap = Duel::Cap(league);
    tKick->text = L::F("Rampage duel · {0} · {1} RP", Duel::LeagueName(league), Duel::RP());
    tVs->text = L::T(Skins::Worn().name);
    if (theirs)
        tVs->text =
            L::F("{0} <size=70%><color=#a9bbc5>vs</color></size> {1}", tVs->text, DuelView::RivalName(theirs, own));
    tSub->text = PlaceLine(sim.city.def, theirs);
    you.head->text = L::F("You, {0} · Power {1}", Names::Current(), Duel::MyPower(league));
    rivalColumn->active = theirs;
    if (theirs) {
        rival.head->text = L::F("{0} · Power {1}", DuelView::RivalShort(theirs, own), Duel::PowerIn(theirs, league));
        ShowTheirSlots(theirs->addons, cap);
    }
    const bool mineAbove = ShowKit(you, Upgrades::Current(), cap);
    const bool theirsAbove = ShowKit(rival, theirs ? theirs->kit : Kit::Stock, cap);
    tCap->text =
        L::F(mineAbove || theirsAbove ? L::N("{0} counts every level up to {1}: the rest waits for a higher league.")
                                      : L::N("{0} counts every level up to {1}."),
             Duel::LeagueName(league), cap);
    ShowSlots(cap);
    ShowStakes(theirs, own, league);
    Ground(*tSub);
    Ground(*tSwing);
}

// Ways out ------------------------------------------------------------------------------------------------------------

void LobbyScreen::Open() {
    hud.Go(Menu::Lobby);
    card->active = true;
    sim.portal.HideKaiju(true);
    Pick(-1);
    Refresh();
}

void LobbyScreen::Hide() {
    card->active = false;
    sim.portal.HideKaiju(false);
    Pick(-1);
}

void LobbyScreen::Go() {
    if (slot >= 0) return Pick(-1);  // Enter, below the picker
    if (!hud.At(Menu::Lobby) || sim.warmFrames > 0 || sim.G.state != GS::Title || Ads::Showing()) return;
    Duel::LobbyPending = false;
    hud.Leave(Menu::Lobby);
    sim.StartGame(false);
}

void LobbyScreen::Home() {
    if (!hud.At(Menu::Lobby)) return;
    const DuelRec* theirs = Duel::Rival.get();
    Telemetry::Event("lobby_exit", {{"rival_kind", Duel::RivalKind(theirs)},
                                    {"power_gap", theirs ? theirs->Power() - Duel::MyPower(Duel::League()) : 0}});
    Duel::LobbyPending = false;
    hud.Leave(Menu::Lobby);
    Hud::HomeIsMap = false;
    DuelWays::ToHub();
}

}  // namespace vantorel
