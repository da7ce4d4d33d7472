// The daily reward: seven days, one claim a day.
#include "Runtime/Meta/Calendar.h"
#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/CalendarCard.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr const char* DOUBLE = "calendar_double";

// Building ------------------------------------------------------------------------------------------------------------

static CalendarCard::Tile BuildTile(const Hud& hud, Rect& panel, const Calendar::Day& day) {
    Rect& rt = Rect::Make("day", panel).Place(K::TL, K::TL, {0, 0}, {62, 74});
    CalendarCard::Tile tile{.plate = &K::Img(rt, K::plate, K::White, true)};
    tile.day =
        &DuelView::Shrinking(K::TxtAt(rt, "d", K::TC, {0, -8}, {56, 11}, hud.fType, 8.5f, K::Kick, "", 4, true), 5);
    const K::Ic icon = day.chest ? K::Ic::Chest : day.parts > 0 ? K::Ic::Parts : K::Ic::Coin;
    K::Icon(rt, icon, 18, day.parts > 0 ? K::Breath : K::Money, K::TC, {0, -36}, false);
    const std::string amount = day.chest       ? L::T("Crate")
                               : day.parts > 0 ? L::F("{0} parts", day.parts)
                                               : Format("{0:N0}", day.coins);
    tile.amount =
        &DuelView::Shrinking(K::TxtAt(rt, "n", K::BC, {0, 8}, {56, 14}, hud.fTextB, 11.5f, K::Ink, amount), 7);
    tile.tick = K::Icon(rt, K::Ic::Check, 15, K::Breath, K::TR, {-5, -6}, false).icon->rect.Parent();
    return tile;
}

// Upright, the days stand in two rows, and the last one takes two places.
static void LayCalendar(Hud& hud) {
    CalendarCard& card = *hud.calendar;
    card.tall = hud.Portrait();
    Rect& panel = *hud.calCard->Child("panel");
    panel.size = card.tall ? Vec2(376, 342) : Vec2(520, 252);
    const int columns = card.tall ? 4 : 7;
    const float pitch = card.tall ? 84 : 68;
    for (int i = 0; i < 7; ++i) {
        Rect& tile = card.tiles[static_cast<size_t>(i)].plate->rect;
        tile.position = {22 + pitch * static_cast<float>(i % columns),
                         (card.tall ? -106 : -92) - 80.0f * (i / columns)};
        tile.size.x = pitch - 6 + (card.tall && i == 6 ? pitch : 0);
    }
    card.sub->rect.size = card.tall ? Vec2(332, 28) : Vec2(476, 14);
    card.twice->rect.size.x = card.tall ? 170 : 200;
    FitPanel(hud, panel);
}

void Hud::BuildCalendar() {
    calendar = std::make_shared<CalendarCard>();
    CalendarCard& card = *calendar;
    Rect& panel = Modal("calendar", 0.86f, {520, 252});
    calCard = panel.Parent();
    calCard->active = false;
    CardKick(*this, panel, 22, L::T("Daily reward"));
    CardTitle(*this, panel, 22, 332, L::T("Come back, get more"));
    card.sub = &DuelView::Shrinking(
        TxtAt(panel, "sub", TL, {22, -68}, {476, 14}, fText, 10.5f, InkDim, "", 0, false, true), 6.5f);
    for (size_t i = 0; i < card.tiles.size(); ++i) card.tiles[i] = BuildTile(*this, panel, Calendar::DAYS[i]);

    card.claim = &Btn(panel, "", BL, {22, 18}, {150, 46}, fBlack, 22, 8, [this] { CalClaim(*this, false); });
    Primary(*card.claim);
    card.twice = &Btn(panel, "", BL, {184, 18}, {200, 46}, fXBold, 15, 4, [this] { CalClaim(*this, true); });
    Plain(*card.twice, Breath);
    DuelView::Shrinking(*LabelOf(*card.twice), 8);
    BtnIcon(*card.twice, Ic::Ad, 16, Breath, 12);
    LayCalendar(*this);
}

// What it shows -------------------------------------------------------------------------------------------------------

static std::string SubText(int step, bool open) {
    if (open) return L::F("Day {0} of 7 · miss a day and it waits for you: it never starts over", step + 1);
    return L::F("Tomorrow, day {0}: {1} · in {2} · a missed day waits for you", step + 1,
                Calendar::Words(Calendar::Today(), 1), Daily::LeftText());
}

static void FillCalendar(const Hud& hud) {
    const CalendarCard& card = *hud.calendar;
    const int step = Calendar::Step();
    const bool open = Calendar::CanClaim();
    card.sub->text = SubText(step, open);
    for (int i = 0; i < 7; ++i) {
        const CalendarCard::Tile& tile = card.tiles[static_cast<size_t>(i)];
        const bool taken = i < step, now = i == step;
        tile.plate->color = now ? LitPlate : K::White;
        tile.day->text = now && !open ? L::T("Next") : L::F("Day {0}", i + 1);
        tile.day->color = now ? K::Breath : taken ? K::InkFaint : K::Kick;
        tile.amount->color = taken ? K::InkFaint : K::Ink;
        tile.tick->active = taken;
    }
    K::LabelOf(*card.claim)->text = open ? L::T("Claim") : L::T("Close");

    Calendar::Day day = Calendar::Today();
    day.chest = false;  // never doubled
    card.twice->rect.active = open && (day.coins > 0 || day.parts > 0) && Ads::RewardedReadyFor(DOUBLE);
    K::LabelOf(*card.twice)->text = L::F("Double it: {0}", Calendar::Words(day, 2));
}

void Hud::ShowCalendar(bool on) {
    calOpen = calCard->active = on;
    if (!on) return;
    calendar->dayShown = Daily::Today();
    calCard->SetLast();
    FillCalendar(*this);
}

// By itself once a day. Open, it goes along with the time.
void Hud::MaybeCalendar() {
    if (calOpen) {
        if (calendar->tall != Portrait()) LayCalendar(*this);
        return FillCalendar(*this);
    }
    if (hubOpen && Calendar::CanClaim() && calendar->dayShown != Daily::Today() && !TopCard(*this) && !HubCovered())
        ShowCalendar(true);
}

// Claiming ------------------------------------------------------------------------------------------------------------

static void Take(Hud& hud, bool doubled) {
    if (!hud.calOpen || !Calendar::CanClaim()) return;
    Calendar::Claim(doubled);
    hud.sim.sound.Sfx("route", 0.5f);
    hud.ShowCalendar(false);
    if (Calendar::LastChest) hud.ShowReveal(*Calendar::LastChest, L::T("Daily reward · day 7"));
}

void CalClaim(Hud& hud, bool doubled) {
    if (!hud.calOpen || Ads::Showing()) return;
    if (!Calendar::CanClaim()) return hud.ShowCalendar(false);
    if (!doubled) return Take(hud, false);
    // An ad that fails or is left early costs nothing but the second half.
    Ads::Rewarded(DOUBLE).Then(RectRef(hud.calCard), [&hud](bool granted) { Take(hud, granted); });
}

}  // namespace vantorel
