// The daily reward: seven days, one claim a day.
#include "Runtime/Meta/Calendar.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/RevealCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static constexpr const char* DOUBLE = "calendar_double";

// Building ------------------------------------------------------------------------------------------------------------

CalendarCard::Tile CalendarCard::BuildTile(Rect& panel, const Calendar::Day& day) const {
    Rect& rect = Rect::Make("day", panel).Place(TL, TL, {0, 0}, {62, 74});
    Tile tile{.plate = &Img(rect, plate, White, true)};
    tile.day = &DuelView::Shrinking(TxtAt(rect, "d", TC, {0, -8}, {56, 11}, hud.fType, 8.5f, Kick, "", 4, true), 5);
    const Ic icon = day.chest ? Ic::Chest : day.parts > 0 ? Ic::Parts : Ic::Coin;
    Icon(rect, icon, 18, day.parts > 0 ? Breath : Money, TC, {0, -36}, false);
    const std::string amount = day.chest       ? L::T("Crate")
                               : day.parts > 0 ? L::F("{0} parts", day.parts)
                                               : Format("{0:N0}", day.coins);
    tile.amount = &DuelView::Shrinking(TxtAt(rect, "n", BC, {0, 8}, {56, 14}, hud.fTextB, 11.5f, Ink, amount), 7);
    tile.tick = Icon(rect, Ic::Check, 15, Breath, TR, {-5, -6}, false).icon->rect.Parent();
    return tile;
}

// Upright, the days stand in two rows, and the last one takes two places.
void CalendarCard::Lay() {
    tall = hud.Portrait();
    Rect& panel = *card->Child("panel");
    panel.size = tall ? Vec2(376, 342) : Vec2(520, 252);
    const int columns = tall ? 4 : 7;
    const float pitch = tall ? 84 : 68;
    for (int i = 0; i < 7; ++i) {
        Rect& tile = tiles[static_cast<size_t>(i)].plate->rect;
        tile.position = {22 + pitch * static_cast<float>(i % columns), (tall ? -106 : -92) - 80.0f * (i / columns)};
        tile.size.x = pitch - 6 + (tall && i == 6 ? pitch : 0);
    }
    sub->rect.size = tall ? Vec2(332, 28) : Vec2(476, 14);
    twice->rect.size.x = tall ? 170 : 200;
    hud.cards.Fit(panel);
}

void CalendarCard::Build() {
    Rect& panel = hud.cards.Modal("calendar", 0.86f, {520, 252});
    card = panel.Parent();
    card->active = false;
    CardKick(hud, panel, 22, L::T("Daily reward"));
    CardTitle(hud, panel, 22, 332, L::T("Come back, get more"));
    sub = &DuelView::Shrinking(
        TxtAt(panel, "sub", TL, {22, -68}, {476, 14}, hud.fText, 10.5f, InkDim, "", 0, false, true), 6.5f);
    for (size_t i = 0; i < tiles.size(); ++i) tiles[i] = BuildTile(panel, Calendar::DAYS[i]);

    claim = &hud.Btn(panel, "", BL, {22, 18}, {150, 46}, hud.fBlack, 22, 8, [this] { Claim(false); });
    Primary(*claim);
    twice = &hud.Btn(panel, "", BL, {184, 18}, {200, 46}, hud.fXBold, 15, 4, [this] { Claim(true); });
    Plain(*twice, Breath);
    DuelView::Shrinking(*LabelOf(*twice), 8);
    hud.BtnIcon(*twice, Ic::Ad, 16, Breath, 12);
    Lay();
}

// What it shows -------------------------------------------------------------------------------------------------------

static std::string SubText(int step, bool open) {
    if (open) return L::F("Day {0} of 7 · miss a day and it waits for you: it never starts over", step + 1);
    return L::F("Tomorrow, day {0}: {1} · in {2} · a missed day waits for you", step + 1,
                Calendar::Words(Calendar::Today(), 1), Daily::LeftText());
}

void CalendarCard::Refresh() const {
    const int step = Calendar::Step();
    const bool open = Calendar::CanClaim();
    sub->text = SubText(step, open);
    for (int i = 0; i < 7; ++i) {
        const Tile& tile = tiles[static_cast<size_t>(i)];
        const bool taken = i < step, now = i == step;
        tile.plate->color = now ? LitPlate : White;
        tile.day->text = now && !open ? L::T("Next") : L::F("Day {0}", i + 1);
        tile.day->color = now ? Breath : taken ? InkFaint : Kick;
        tile.amount->color = taken ? InkFaint : Ink;
        tile.tick->active = taken;
    }
    LabelOf(*claim)->text = open ? L::T("Claim") : L::T("Close");

    Calendar::Day day = Calendar::Today();
    day.chest = false;  // never doubled
    twice->rect.active = open && (day.coins > 0 || day.parts > 0) && Ads::RewardedReadyFor(DOUBLE);
    LabelOf(*twice)->text = L::F("Double it: {0}", Calendar::Words(day, 2));
}

void CalendarCard::Open() {
    dayShown = Daily::Today();
    Raise();
    Refresh();
}

// By itself once a day. Open, it goes along with the time.
void CalendarCard::MaybeOpen() {
    if (IsOpen()) {
        if (tall != hud.Portrait()) Lay();
        return Refresh();
    }
    if (hud.At(Menu::Hub) && Calendar::CanClaim() && dayShown != Daily::Today() && !hud.cards.Top() &&
        !hud.hub.Covered())
        Open();
}

// Claiming ------------------------------------------------------------------------------------------------------------

void CalendarCard::Take(bool doubled) {
    if (!IsOpen() || !Calendar::CanClaim()) return;
    Calendar::Claim(doubled);
    sim.sound.Sfx("route", 0.5f);
    Close();
    if (Calendar::LastChest) hud.reveal.Show(*Calendar::LastChest, L::T("Daily reward · day 7"));
}

void CalendarCard::Claim(bool doubled) {
    if (!IsOpen() || Ads::Showing()) return;
    if (!Calendar::CanClaim()) return Close();
    if (!doubled) return Take(false);
    // An ad that fails or is left early costs nothing but the second half.
    Ads::Rewarded(DOUBLE).Then(RectRef(card), [this](bool granted) { Take(granted); });
}

}  // namespace vantorel
