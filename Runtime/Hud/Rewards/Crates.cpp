// Crates: the tray on the hub, the card of one that isn't ready, and what was in one.
#include <utility>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/CrateCards.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static CrateCards& Cards(Hud& hud) {
    if (!hud.crates) hud.crates = std::make_shared<CrateCards>();
    return *hud.crates;
}

static std::string NameOf(int kind) { return L::T(Chests::NAMES[static_cast<size_t>(kind)]); }

// What was in one -----------------------------------------------------------------------------------------------------

static void BuildReveal(Hud& hud) {
    CrateCards& cards = Cards(hud);
    Rect& panel = hud.Modal("reveal", 0.88f, {420, 236});
    hud.reveal = panel.Parent();
    cards.revealIcon = K::Icon(panel, K::Ic::Chest, 58, K::White, K::TL, {54, -62}, false).icon;
    cards.revealKick = &CardKick(hud, panel, 104);
    cards.revealName = &CardTitle(hud, panel, 104, 294);
    cards.revealCoins = &K::Fit(K::TxtAt(panel, "coins", K::TL, {104, -70}, {294, 18}, hud.fXBold, 16, K::Money), 0.7f);

    Rect& row = Rect::Make("parts", panel).Place(K::TL, K::TL, {104, -96}, {294, 22});
    K::Icon(row, K::Ic::Parts, 18, K::Breath, {0, 0.5f}, {9, 0}, false);
    cards.revealParts = &K::Fit(K::TxtAt(row, "t", {0, 0.5f}, {24, 0}, {270, 18}, hud.fXBold, 15, K::Breath), 0.7f);
    cards.revealPartsRow = &row;
    CardGreat(hud, panel, L::T("Great"), 120, [&hud] { hud.reveal->active = false; });
}

void Hud::ShowReveal(const ChestContents& contents, const std::string& kicker) {
    if (contents.kind < 0) return;
    if (!reveal) BuildReveal(*this);
    CrateCards& cards = Cards(*this);
    cards.revealIcon->color = CrateCards::COLORS[static_cast<size_t>(contents.kind)];
    cards.revealKick->text = kicker;
    cards.revealName->text = NameOf(contents.kind);
    cards.revealCoins->text = L::F("+{0:N0} coins", contents.coins);
    cards.revealPartsRow->active = contents.parts > 0;
    cards.revealParts->text = L::F("+{0} parts <size=75%><color=#a9bbc5>· {1} now, for any add-on</color></size>",
                                   contents.parts, Parts::Count());
    reveal->SetLast();
    reveal->active = true;
}

// The tray ------------------------------------------------------------------------------------------------------------

void Hud::BuildChestTray(Rect& tray) {
    CrateCards& cards = Cards(*this);
    for (int i = 0; i < Chests::SLOTS; ++i) {
        CrateCards::Tile& tile = cards.tiles[static_cast<size_t>(i)];
        tile.rt = &Rect::Make("crate " + ToText(i), tray).Place(BL, BL, {66 * i, 0}, {62, 46});
        tile.plate = &Img(*tile.rt, plate, White, true, true);
        tile.rt->MakeButton([this, i] { ChestTap(*this, i); });
        tile.icon = Icon(*tile.rt, Ic::Chest, 16, Ink, TC, {0, -23}, false).icon;
        tile.kind = &Fit(TxtAt(*tile.rt, "k", TC, {0, -3}, {58, 10}, fType, 7.5f, Kick, "", 2, true), 0.7f);
        tile.time = &Fit(TxtAt(*tile.rt, "t", BC, {0, 3}, {60, 12}, fTextB, 9.5f, Ink), 0.7f);
    }
    Label* count = nullptr;
    cards.waitBadge = &Badge(*cards.tiles.back().rt, count);
    cards.waitBadge->active = false;
    count->text = "+1";
}

// "1h 05m", "4m 59s", "12s".
static std::string Short(double seconds) {
    const int whole = static_cast<int>(seconds);
    if (whole >= 3600) return L::F("{0}h {1:00}m", whole / 3600, whole / 60 % 60);
    if (whole >= 60) return L::F("{0}m {1:00}s", whole / 60, whole % 60);
    return L::F("{0}s", whole);
}

static void FillTile(const CrateCards::Tile& tile, int i) {
    static constexpr std::array<const char*, 3> SHORT = {L::N("Supply"), L::N("Field"), L::N("Titan")};
    const bool ready = Chests::Ready(i);
    const Chests::Slot slot = Chests::Get(i);
    tile.plate->color = ready ? LitPlate : K::White;
    tile.icon->rect.Parent()->active = !slot.Empty();
    if (slot.Empty()) {
        tile.kind->text.clear();
        tile.time->text = L::T("Empty");
        tile.time->color = K::InkFaint;
        return;
    }
    const auto kind = static_cast<size_t>(slot.kind);
    tile.icon->color = CrateCards::COLORS[kind];
    tile.kind->text = L::T(SHORT[kind]);
    if (ready) {
        tile.time->text = L::Tc("crate", "Open");
        tile.time->color = K::Breath;
    } else if (slot.unlocking) {
        tile.time->text = Short(Chests::SecondsLeft(i));
        tile.time->color = K::Ink;
    } else {
        tile.time->text = L::F("{0:0} h", Eco::CHEST_HOURS[kind]);
        tile.time->color = K::InkDim;
    }
}

void Hud::UpdateChestTray() {
    if (!crates || !crates->waitBadge) return;
    const int64_t second = Daily::Now().ticks / TimeSpan::SECOND;
    if (Chests::Changed == crates->shown && second == crates->secondShown) return;
    crates->shown = Chests::Changed;
    crates->secondShown = second;
    crates->waitBadge->active = !Chests::Waiting().Empty() && Chests::Full();
    int ready = 0;
    for (int i = 0; i < Chests::SLOTS; ++i) {
        FillTile(crates->tiles[static_cast<size_t>(i)], i);
        ready += Chests::Ready(i);
    }
    if (std::exchange(crates->ready, ready) != ready) RefreshHub();  // which speaks of them, too
}

void ChestTap(Hud& hud, int slot) {
    if (!hud.hubOpen || Ads::Showing() || Chests::Empty(slot)) return;
    if (!Chests::Ready(slot)) return ShowChestSheet(hud, slot);
    const ChestContents contents = Chests::Open(slot);
    hud.sim.sound.Sfx("unlock", 0.7f);
    Haptics::Impact(0.6f);
    hud.ShowReveal(contents, L::T("Crate opened"));
}

// One that isn't ready ------------------------------------------------------------------------------------------------

static void ChestAdSkip(Hud& hud) {
    const int slot = hud.crates->slot;
    if (!Chests::CanAdSkip(slot) || Ads::Showing()) return;
    Ads::Rewarded("chest_hour").Then(RectRef(hud.chestSheet), [&hud, slot](bool granted) {
        if (granted) {
            Chests::AdSkip(slot);
            hud.sim.sound.Sfx("route", 0.5f);
        }
        hud.RefreshChestSheet();
    });
}

// The timer may run out while the card is up: then the crate on it is tapped like the one in the tray.
static void OpenFromSheet(Hud& hud) {
    const int slot = hud.crates->slot;
    if (!Chests::Ready(slot)) return;
    hud.chestSheet->active = false;
    ChestTap(hud, slot);
}

static void BuildChestSheet(Hud& hud) {
    CrateCards& cards = Cards(hud);
    Rect& panel = hud.Modal("chest sheet", 0.86f, {440, 214});
    hud.chestSheet = panel.Parent();
    Rect& crate = Rect::Make("crate", panel).Place(K::TL, K::TL, {12, -12}, {416, 86});
    K::Img(crate, nullptr, K::White, false, true);
    crate.MakeButton([&hud] { OpenFromSheet(hud); });
    cards.sheetIcon = K::Icon(panel, K::Ic::Chest, 54, K::White, K::TL, {52, -60}, false).icon;
    CardKick(hud, panel, 100, L::T("Crate"));
    cards.sheetName = &CardTitle(hud, panel, 100, 320);
    cards.sheetTime = &K::Fit(K::TxtAt(panel, "time", K::TL, {100, -70}, {320, 14}, hud.fTextB, 11.5f, K::Money), 0.7f);
    cards.sheetOdds = &K::Fit(
        K::TxtAt(panel, "odds", K::TL, {22, -104}, {396, 44}, hud.fText, 10, K::InkDim, "", 0, false, true), 0.7f);
    cards.sheetAd = &hud.Btn(panel, "", K::BL, {22, 18}, {250, 40}, hud.fXBold, 13, 4, [&hud] { ChestAdSkip(hud); });
    K::Plain(*cards.sheetAd, K::Breath);
    hud.BtnIcon(*cards.sheetAd, K::Ic::Ad, 15, K::Breath, 12);
    CardClose(hud, panel, {-22, 18}, {110, 40}, [&hud] { hud.chestSheet->active = false; });
}

void ShowChestSheet(Hud& hud, int slot) {
    if (!hud.chestSheet) BuildChestSheet(hud);
    hud.crates->slot = slot;
    hud.chestSheet->SetLast();
    hud.chestSheet->active = true;
    hud.RefreshChestSheet();
}

static std::string TimeLine(const Chests::Slot& slot, int i) {
    if (Chests::Ready(i)) return L::T("Ready: tap it to open");
    if (slot.unlocking) return L::F("Opens in {0}", Chests::LeftText(Chests::SecondsLeft(i)));
    return L::F("Unlocks in {0:0} h, after the one before it", Eco::CHEST_HOURS[static_cast<size_t>(slot.kind)]);
}

void Hud::RefreshChestSheet() {
    if (!chestSheet || !chestSheet->active) return;
    const int i = crates->slot;
    Chests::Tick();
    const Chests::Slot slot = Chests::Get(i), waiting = Chests::Waiting();
    chestSheet->active = !slot.Empty();
    if (slot.Empty()) return;
    crates->sheetIcon->color = CrateCards::COLORS[static_cast<size_t>(slot.kind)];
    crates->sheetName->text = NameOf(slot.kind);
    crates->sheetTime->text = TimeLine(slot, i);
    crates->sheetOdds->text = L::Sentences(
        {Chests::Contents(ChestKind(slot.kind), slot.league), L::T("No crate can be bought."),
         waiting.Empty() ? "" : L::F("One more waits: a {0}, into the first slot that frees.", NameOf(waiting.kind))});

    crates->sheetAd->rect.active = Chests::CanAdSkip(i) && Ads::RewardedReadyFor("chest_hour");
    LabelOf(*crates->sheetAd)->text =
        L::F("Watch an ad: {0} off ({1} left)", Eco::AdSkipWords(slot.kind), Eco::AD_SKIPS - slot.ads);
}

}  // namespace vantorel
