// A plain page in the hub's place: the city behind it, and the ways to everything else.
#include <algorithm>
#include <utility>

#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// To the next city that is open.
static void Step(Hud& hud, int d) {
    for (int tries = 0; tries < Progress::Picks(); ++tries) {
        hud.Pick(d);
        if (Progress::IsUnlocked(hud.pick)) return;
    }
}

void Hud::BuildHub() {
    page = &Card("home", pageInner);
    page->active = false;
    tPageKick = &Fit(Row(*pageInner, fType, 10.5f, Kick, "", 10, true), 0.7f);
    Rect& title = Rect::Make("row", Box(*pageInner, "h1", 84));
    title.Stretch();
    tPageTitle = &Txt(title, fBlack, 88, Ink, "Vantorel", Align::BottomLeft, 0.5f);
    Rect& city = Box(*pageInner, "city", 40);
    Arrow(city, TL, {0, -2}, 180, [this] { Step(*this, -1); });
    Arrow(city, TL, {42, -2}, 0, [this] { Step(*this, 1); });
    tPageCity =
        &Txt(Rect::Make("t", city).Place(TL, TL, {92, -4}, {290, 34}), fXBold, 26, Ink, "", Align::Left, 2, true);
    tPageCity->autoSize = true;
    tPageCity->smallest = 14;

    Rect& row = Box(*pageInner, "btns", 46);
    pageBtns = {RowBtn(row, L::T("Play"), true, [this] { MenuGo(); }),
                RowBtn(row, L::T("Duel"), false, [] { MapDuel(); }),
                RowBtn(row, L::T("Settings"), false, [this] { MapSettings(); })};
    BtnIcon(*pageBtns[0].node->button, Ic::Play, 16, OnBreath, 14);
    BtnIcon(*pageBtns[1].node->button, Ic::Podium, 17, Ink, 13);
    BtnIcon(*pageBtns[2].node->button, Ic::Gear, 17, Ink, 13);

    Rect& more = Box(*pageInner, "more", 46);
    auto way = [&](const char* name, Ic icon, Action open) {
        pageMore.push_back(RowBtn(more, L::T(name), false, std::move(open)));
        BtnIcon(*pageMore.back().node->button, icon, 17, Ink, 13);
    };
    way(L::N("Map"), Ic::Pin, [this] {
        ShowHub(false);
        HomeIsMap = true;
        ShowMap(true);
    });
    way(L::N("Kaiju"), Ic::Kaiju, [this] { ShowSkins(true); });
    way(L::N("Quests"), Ic::Quest, [this] { ShowQuests(true); });
    way(L::N("Pass"), Ic::Pass, [this] { ShowPass(true); });
    way(L::N("Leagues"), Ic::Skyline, [this] { ShowLadder(true); });
    pageCrates = &Box(*pageInner, "crates", 46);
    BuildChestTray(*pageCrates);
}

void Hud::ShowHub(bool on) {
    if (on && LadderOpen()) return;
    if (on && !hubOpen) Season::Check();
    hubOpen = on;
    if (on) HomeIsMap = false;
}

void Hud::UpdateHub() {
    const bool was = std::exchange(page->active, hubOpen && !mapSettings);
    if (!page->active) return;
    MaybeLeftPrize();
    MaybeSeasonCard();
    MaybeFirstReach();
    MaybeLadder();
    UpdateChestTray();
    const bool crates = Chests::Count() > 0;
    if (was && pick == pageShown && crates == pageCrates->active) return;
    pageShown = pick;
    pageCrates->active = crates;
    pageBtns[1].node->active = pageMore[4].node->active = Duel::Open();
    LayRow(pageMore);
    FitCard(*pageInner, pageBtns);
    const std::string region = L::T(City::Regions()[Progress::RegionOf(pick)].name);
    tPageKick->text = region + " · " + SlotName(Progress::Slot(pick));
    tPageCity->text = Progress::Name(pick);
}

bool Hud::HubPopUp() const {
    const Rect* cards[] = {reveal, seasonCard, beatsCard, promoCard};
    return calOpen || gsOn || std::any_of(std::begin(cards), std::end(cards), [](auto* c) { return c && c->active; });
}

bool Hud::HubCovered() const {
    return skinOpen || mapSettings || (questCard && questCard->active) || (passCard && passCard->active);
}

void Hud::RefreshHub() {}

RunRef Hud::HubRival() { return Duel::PickRival(Duel::Bundled()); }

void Hud::HubSeen(const char*, bool) {}

// The crate of a daily run that was left. Coins need no notice.
void Hud::MaybeLeftPrize() {
    if (!sim.LeftPrize || sim.G.state != GS::Title || Ads::Showing() || (reveal && reveal->active)) return;
    const CityStreak::Prize prize = *std::exchange(sim.LeftPrize, std::nullopt);
    if (prize.chest) ShowReveal(prize.contents, L::F("Daily city streak · day {0}", prize.day));
}

void Hud::MaybeLeftNote() {}

}  // namespace vantorel
