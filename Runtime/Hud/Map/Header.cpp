// What lies around the towns: name and progress of the region, the ways out, and those to the other regions.
#include <cmath>

#include "Runtime/App/Brand.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

using K = HudKit;

bool Resting(const Hud& hud) { return hud.sim.G.state == GS::Title && !hud.showOn && hud.diving < 0; }

void OpenKaiju(Hud& hud) {
    if (!Resting(hud) || hud.rshowOn || hud.sim.warmFrames > 0) return;
    hud.CloseMap();
    hud.map->backTo = hud.map->mapSel;
    hud.ShowSkins(true, true);
}

void OpenShop(Hud& hud) {
    if (Resting(hud) && !Ads::Showing()) hud.ShowGemShop(true, 0, "map");
}

void BuildTexts(Hud& hud) {
    MapScreen& m = *hud.map;
    Rect& safe = *m.mapSafe;
    auto small = [](const FontRef& font, float a) { return K::Underlay(font, {0, 0, 0, a}, 0.8f, -0.5f); };
    Label& kicker =
        K::TxtAt(safe, "kicker", K::TL, {16, -11}, {220, 12}, hud.fType, 9, K::Ink, L::T(Brand::SUBTITLE), 10, true);
    kicker.material = small(hud.fType, 0.75f);
    K::TxtAt(safe, "title", K::TL, {14, -21}, {260, 42}, hud.fBlack, 38, K::Ink, Brand::NAME, 0.5f).material =
        hud.matShadow;

    m.tRegion = &K::TxtAt(safe, "region", K::TC, {0, -8}, {420, 34}, hud.fBlack, 31, K::Ink, "", 2, true);
    m.tRegion->material = hud.matShadow;
    m.tRegionSub = &K::TxtAt(safe, "sub", K::TC, {0, -41}, {520, 13}, hud.fTextB, 11, K::Ink, "", 1);
    m.tRegionSub->material = K::Halo(hud.fTextB);
    hud.saveNote.AddTo(m.tRegionSub->rect, K::BC, {0, -15});
    m.tMapStars = &K::TxtAt(safe, "stars", K::TR, {-16, -52}, {120, 22}, hud.fXBold, 19, K::Ink);
    m.tMapStars->material = hud.matCallout;
    m.mapStarIcon = &K::Img(Rect::Make("star", safe).Place(K::TR, K::TR, {-80, -54}, {18, 18}), K::starOn, K::Glint);
}

void BuildButtons(Hud& hud) {
    MapScreen& m = *hud.map;
    Rect& safe = *m.mapSafe;
    Button& gear = hud.Btn(safe, "", K::TR, {-12, -10}, {40, 36}, hud.fXBold, 14, 8, [&hud] { hud.MapSettings(); });
    K::Icon(gear.rect, K::Ic::Gear, 19, K::Ink, K::MID, {0, 0}, false);

    struct Look {
        const char* label;
        K::Ic icon;
        float iconSize;
        Color color;
        Vec2 anchor, lying, upright, size;
        K::Action action;
    };
    const Look looks[] = {
        {L::N("Home"), K::Ic::Back, 14, K::Ink, K::TL, {14, -66}, {14, -66}, {86, 32}, [&hud] { hud.MapHome(); }},
        {L::N("Duel"), K::Ic::Play, 14, K::Breath, K::TL, {14, -104}, {106, -66}, {86, 32}, [] { Hud::MapDuel(); }},
        {L::N("Kaiju"), K::Ic::Kaiju, 19, K::Ink, K::TR, {-58, -10}, {-12, -66}, {92, 36}, [&hud] { OpenKaiju(hud); }},
        {L::N("Shop"), K::Ic::Shop, 16, K::Glint, K::TR, {-156, -10}, {-110, -66}, {82, 36}, [&hud] { OpenShop(hud); }},
    };
    for (const Look& one : looks) {
        Button& b = hud.Btn(safe, L::T(one.label), one.anchor, one.lying, one.size, hud.fXBold, 14, 8, one.action);
        K::LabelOf(b)->color = one.color;
        hud.BtnIcon(b, one.icon, one.iconSize, one.color, 10);
        m.moved.push_back({&b.rect, one.lying, one.upright, one.size.y});
        if (one.icon == K::Ic::Play) m.mapDuelB = &b;
    }
}

void BuildPages(Hud& hud) {
    MapScreen& m = *hud.map;
    auto arrow = [&](Vec2 anchor, float degrees, int d) {
        Button& b = hud.Arrow(*m.mapArea, anchor, {0, 0}, degrees, [&hud, d] { hud.TurnPage(d); });
        b.rect.size = {38, 46};
        return &b;
    };
    m.pagePrev = arrow({0, 0.8f}, 180, -1);
    m.pageNext = arrow({1, 0.8f}, 0, 1);
    const auto last = static_cast<float>(City::Regions().size() - 1);
    for (float i = 0; i <= last; ++i) {
        Rect& dot = Rect::Make("pg", *m.mapArea).Place(K::BC, K::MID, {(i - last / 2) * 14, 4}, {7, 7});
        m.pageDots.push_back(&K::Img(dot, K::circle, K::InkFaint));
    }
}

std::string RegionLine(const Hud& hud, int region) {
    const int first = City::Regions()[region].first;
    if (Progress::RegionLock(region) != Progress::Lock::Open) return Progress::LockText(first);
    const MapScreen::Told& told = hud.map->told;
    const int flying = told.pick >= first && told.pick < first + City::PerRegion ? told.unlanded : 0;
    int beaten = 0;
    for (int slot = 0; slot < City::PerRegion; ++slot) beaten += ShownBeaten(hud, first + slot);
    if (beaten == 0) return L::T("Five towns, village to capital");
    return L::F("{0} of {1} beaten · {2} of {3} stars", beaten, City::PerRegion, Progress::RegionStars(region) - flying,
                3 * City::PerRegion);
}

}  // namespace

void BuildHeader(Hud& hud) {
    MapScreen& m = *hud.map;
    m.mapSafe = &Rect::Make("safe", *m.mapCard);
    m.mapSafe->Stretch();
    hud.safeParts.push_back({RectRef(m.mapSafe), {390, 390}});
    BuildTexts(hud);
    BuildButtons(hud);
    m.mapArea = &Rect::Make("area", *m.mapSafe);
    BuildPages(hud);
}

void RefreshHeader(Hud& hud) {
    MapScreen& m = *hud.map;
    m.tMapStars->text = Format("{0}/{1}", Progress::Stars() - m.told.unlanded, 3 * City::Cities().size());
    m.mapStarIcon->rect.position.x = m.tMapStars->rect.position.x - std::ceil(m.tMapStars->PreferredWidth()) - 6;
    m.tRegion->text = L::T(City::Regions()[m.mapPage].name);
    m.tRegionSub->text = RegionLine(hud, m.mapPage);
    const bool locked = Progress::RegionLock(m.mapPage) != Progress::Lock::Open;
    m.tRegionSub->color = locked ? K::Violet : K::Ink;
    K::Ground(*m.tRegionSub);

    for (int i = 0; i < static_cast<int>(m.pageDots.size()); ++i) {
        const bool here = i == m.mapPage, open = Progress::RegionLock(i) == Progress::Lock::Open;
        m.pageDots[i]->rect.size = Vec2(here ? 9 : 7);
        m.pageDots[i]->color = here ? K::Ink : open ? K::InkDim : K::InkFaint;
    }
    UpdatePageArrows(hud);
}

// The card with the goals is as high as the screen where that lies.
void UpdatePageArrows(Hud& hud) {
    MapScreen& m = *hud.map;
    const bool covered = m.popOpen && m.popGoalsOn && !hud.Portrait() && !hud.showOn;
    const int last = static_cast<int>(City::Regions().size()) - 1;
    m.pagePrev->rect.active = m.mapPage > 0 && !hud.showOn && !covered;
    m.pageNext->rect.active = m.mapPage < last && !hud.showOn;
    m.mapDuelB->rect.active = Duel::Open() && !covered;
}

void Hud::LayoutMap(bool portrait) {
    MapScreen& m = *map;
    for (const MapScreen::Moved& one : m.moved) {
        one.rect->position = portrait ? one.upright : one.lying;
        one.rect->size.y = portrait ? 34 : one.height;
    }
    m.tRegion->rect.position.y = portrait ? -112 : -8;
    m.tRegionSub->rect.position.y = portrait ? -145 : -41;
    m.tMapStars->rect.position = portrait ? Vec2(-62, -17) : Vec2(-16, -52);
    m.mapStarIcon->rect.position.y = m.tMapStars->rect.position.y - 2;
    m.mapArea->Stretch({14, 14, portrait ? 166.0f : 54.0f, 12});

    // At the sides, or beside the region's name.
    const float up = portrait ? 1 : 0.8f, y = portrait ? 56 : -40;
    m.pagePrev->rect.Place({0, up}, {0, up}, {2, y}, {38, 46});
    m.pageNext->rect.Place({1, up}, {1, up}, {-2, y}, {38, 46});
    if (!mapOpen) return;
    if (!showOn && !rshowOn && diving < 0) m.map3d->LookAt(m.mapSel);
    RefreshMap();
}

}  // namespace vantorel
