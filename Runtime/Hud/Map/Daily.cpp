// The panel that leads to the day's city of the region shown.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

namespace {

using K = HudKit;

Rect& Mark(Rect& panel, const char* name, Vec2 size) {
    return Rect::Make(name, panel).Place({0, 0.5f}, K::MID, {28, 0}, size);
}

void BuildSun(Rect& sun) {
    K::Img(Rect::Make("disc", sun).Place(K::MID, K::MID, {0, 0}, {8, 8}), K::circle, K::Glint);
    for (int i = 0; i < 8; ++i) {
        const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / 4;
        Rect& ray = Rect::Make("ray", sun);
        ray.Place(K::MID, K::MID, Vec2(std::cos(angle), std::sin(angle)) * 7.5f, {2, 3.5f});
        ray.degrees = static_cast<float>(i) * 45 - 90;
        K::Img(ray, K::white, K::Glint);
    }
}

std::string Line(const Hud& hud, int pick, bool open) {
    const int region = hud.map->mapPage;
    if (!open) {
        const bool town = Progress::PickLock(pick) == Progress::Lock::City || Shut(hud, pick);
        return town ? L::F("Beat {0} to open", Progress::Name(Progress::DailyOpensAfter(region)))
                    : L::T("Opens with the region");
    }
    const float best = Progress::Best(pick);
    return best > 0 ? L::F("Best M {0} · {1} left", Score::VantText(best), Daily::LeftText())
                    : L::F("Today's city · {0} left", Daily::LeftText());
}

}  // namespace

void BuildDaily(Hud& hud) {
    MapScreen& m = *hud.map;
    Rect& panel = Rect::Make("daily", *m.mapArea).Place(K::BR, K::BR, {-6, 22}, {200, 50});
    m.dailyRT = &panel;
    K::Img(panel, K::plate, K::White, true, true);
    K::Fill(panel);
    panel.Child("fill")->graphic->color = K::Fade(K::VeilC, 0.9f);
    panel.MakeButton([&hud] { hud.MapTap(Progress::EndlessOf(hud.map->mapPage)); });

    m.dailyRing = &K::Img(Mark(panel, "ring", {34, 34}), K::ringMed, K::Glint);
    m.dailySun = &Mark(panel, "sun", {20, 20});
    BuildSun(*m.dailySun);
    m.dailyLock = &Mark(panel, "lock", {12, 14});
    Padlock(*m.dailyLock, {0, -1}, 0.7f, K::InkDim);
    m.tDaily = &K::TxtAt(panel, "t", K::TL, {54, -8}, {150, 20}, hud.fXBold, 17, K::Ink, L::T("Daily"), 6, true);
    m.tDailySub = &K::TxtAt(panel, "s", K::TL, {54, -29}, {156, 12}, hud.fText, 9.5f, K::InkDim);
}

void RefreshDaily(Hud& hud) {
    MapScreen& m = *hud.map;
    const int pick = Progress::EndlessOf(m.mapPage);
    const bool open = Progress::IsUnlocked(pick) && !Shut(hud, pick);
    m.dailySun->active = open;
    m.dailyLock->active = !open;
    m.dailyRing->color = open ? K::Glint : K::Fade(K::Ink, 0.4f);
    m.tDaily->text = L::F("Daily #{0}", Daily::Number(Daily::Today()));
    m.tDaily->color = open ? K::Ink : K::InkDim;
    m.tDailySub->text = Line(hud, pick, open);
    m.tDailySub->color = open ? K::InkDim : K::Violet;
    m.dailyRT->size.x = std::ceil(std::max(m.tDaily->PreferredWidth(), m.tDailySub->PreferredWidth())) + 70;
    m.dailyMinute = static_cast<int>(Daily::Left().TotalMinutes());
}

}  // namespace vantorel
