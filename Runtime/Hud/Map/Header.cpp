// What lies around the towns: name and progress of the region, the ways out, and those to the other regions.
#include <cmath>

#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

bool MapScreen::Resting() const { return sim.G.state == GS::Title && !hud.mapShow.on && diving < 0; }

void MapScreen::OpenKaiju() {
    if (!Resting() || hud.rivalShow.on || sim.warmFrames > 0) return;
    hud.Leave(Menu::Map);
    backTo = selected;
    hud.kaiju.Open();
}

void MapScreen::OpenShop() {
    if (Resting() && !Ads::Showing()) hud.gems.Open();
}

void MapScreen::BuildTexts() {
    auto small = [](const FontRef& font, float a) { return Underlay(font, {0, 0, 0, a}, 0.8f, -0.5f); };
    Label& kicker =
        TxtAt(*safe, "kicker", TL, {16, -11}, {220, 12}, hud.fType, 9, Ink, L::T(Brand::SUBTITLE), 10, true);
    kicker.material = small(hud.fType, 0.75f);
    TxtAt(*safe, "title", TL, {14, -21}, {260, 42}, hud.fBlack, 38, Ink, Brand::NAME, 0.5f).material = hud.matShadow;

    tRegion = &TxtAt(*safe, "region", TC, {0, -8}, {420, 34}, hud.fBlack, 31, Ink, "", 2, true);
    tRegion->material = hud.matShadow;
    tRegionSub = &TxtAt(*safe, "sub", TC, {0, -41}, {520, 13}, hud.fTextB, 11, Ink, "", 1);
    tRegionSub->material = Halo(hud.fTextB);
    hud.saveNote.AddTo(tRegionSub->rect, BC, {0, -15});
    tStars = &TxtAt(*safe, "stars", TR, {-16, -52}, {120, 22}, hud.fXBold, 19, Ink);
    tStars->material = hud.matCallout;
    starIcon = &Img(Rect::Make("star", *safe).Place(TR, TR, {-80, -54}, {18, 18}), starOn, Glint);
}

void MapScreen::BuildButtons() {
    Button& gear = hud.Btn(*safe, "", TR, {-12, -10}, {40, 36}, hud.fXBold, 14, 8, [this] { hud.OpenSettings(); });
    Icon(gear.rect, Ic::Gear, 19, Ink, MID, {0, 0}, false);

    struct Look {
        const char* label;
        Ic icon;
        float iconSize;
        Color color;
        Vec2 anchor, lying, upright, size;
        Action action;
    };
    const Look looks[] = {
        {L::N("Home"), Ic::Back, 14, Ink, TL, {14, -66}, {14, -66}, {86, 32}, [this] { Home(); }},
        {L::N("Duel"), Ic::Play, 14, Breath, TL, {14, -104}, {106, -66}, {86, 32}, [] { DuelWays::ToDuel(); }},
        {L::N("Kaiju"), Ic::Kaiju, 19, Ink, TR, {-58, -10}, {-12, -66}, {92, 36}, [this] { OpenKaiju(); }},
        {L::N("Shop"), Ic::Shop, 16, Glint, TR, {-156, -10}, {-110, -66}, {82, 36}, [this] { OpenShop(); }},
    };
    for (const Look& one : looks) {
        Button& b = hud.Btn(*safe, L::T(one.label), one.anchor, one.lying, one.size, hud.fXBold, 14, 8, one.action);
        LabelOf(b)->color = one.color;
        hud.BtnIcon(b, one.icon, one.iconSize, one.color, 10);
        moved.push_back({&b.rect, one.lying, one.upright, one.size.y});
        if (one.icon == Ic::Play) duelB = &b;
    }
}

void MapScreen::BuildPages() {
    auto arrow = [&](Vec2 anchor, float degrees, int d) {
        Button& b = hud.Arrow(*area, anchor, {0, 0}, degrees, [this, d] { TurnPage(d); });
        b.rect.size = {38, 46};
        return &b;
    };
    pagePrev = arrow({0, 0.8f}, 180, -1);
    pageNext = arrow({1, 0.8f}, 0, 1);
    const auto last = static_cast<float>(City::Regions().size() - 1);
    for (float i = 0; i <= last; ++i) {
        Rect& dot = Rect::Make("pg", *area).Place(BC, MID, {(i - last / 2) * 14, 4}, {7, 7});
        pageDots.push_back(&Img(dot, circle, InkFaint));
    }
}

std::string MapScreen::RegionLine(int region) const {
    const int first = City::Regions()[region].first;
    if (Progress::RegionLock(region) != Progress::Lock::Open) return Progress::LockText(first);
    const int flying = told.pick >= first && told.pick < first + City::PER_REGION ? told.unlanded : 0;
    int beaten = 0;
    for (int slot = 0; slot < City::PER_REGION; ++slot) beaten += told.Beaten(first + slot);
    if (beaten == 0) return L::T("Five towns, village to capital");
    return L::F("{0} of {1} beaten · {2} of {3} stars", beaten, City::PER_REGION,
                Progress::RegionStars(region) - flying, 3 * City::PER_REGION);
}

void MapScreen::BuildHeader() {
    safe = &Rect::Make("safe", *card);
    safe->Stretch();
    hud.cards.Keep(*safe, {390, 390});
    BuildTexts();
    BuildButtons();
    area = &Rect::Make("area", *safe);
    BuildPages();
}

void MapScreen::RefreshHeader() {
    tStars->text = Format("{0}/{1}", Progress::Stars() - told.unlanded, 3 * City::Cities().size());
    starIcon->rect.position.x = tStars->rect.position.x - std::ceil(tStars->PreferredWidth()) - 6;
    tRegion->text = L::T(City::Regions()[page].name);
    tRegionSub->text = RegionLine(page);
    const bool locked = Progress::RegionLock(page) != Progress::Lock::Open;
    tRegionSub->color = locked ? Violet : Ink;
    Ground(*tRegionSub);

    for (int i = 0; i < static_cast<int>(pageDots.size()); ++i) {
        const bool here = i == page, open = Progress::RegionLock(i) == Progress::Lock::Open;
        pageDots[i]->rect.size = Vec2(here ? 9 : 7);
        pageDots[i]->color = here ? Ink : open ? InkDim : InkFaint;
    }
}

// The card with the goals is as high as the screen where that lies.
void MapScreen::ShowWaysOut() {
    const bool covered = town.on && town.goalsOn && !hud.Portrait() && !hud.mapShow.on;
    const int last = static_cast<int>(City::Regions().size()) - 1;
    pagePrev->rect.active = page > 0 && !hud.mapShow.on && !covered;
    pageNext->rect.active = page < last && !hud.mapShow.on;
    duelB->rect.active = Duel::Open() && !covered;
}

void MapScreen::Lay(bool portrait) {
    for (const Moved& one : moved) {
        one.rect->position = portrait ? one.upright : one.lying;
        one.rect->size.y = portrait ? 34 : one.height;
    }
    tRegion->rect.position.y = portrait ? -112 : -8;
    tRegionSub->rect.position.y = portrait ? -145 : -41;
    tStars->rect.position = portrait ? Vec2(-62, -17) : Vec2(-16, -52);
    starIcon->rect.position.y = tStars->rect.position.y - 2;
    area->Stretch({14, 14, portrait ? 166.0f : 54.0f, 12});

    // At the sides, or beside the region's name.
    const float up = portrait ? 1 : 0.8f, y = portrait ? 56 : -40;
    pagePrev->rect.Place({0, up}, {0, up}, {2, y}, {38, 46});
    pageNext->rect.Place({1, up}, {1, up}, {-2, y}, {38, 46});
    if (!hud.At(Menu::Map)) return;
    if (!hud.mapShow.on && !hud.rivalShow.on && diving < 0) world->LookAt(selected);
    Refresh();
}

}  // namespace vantorel
