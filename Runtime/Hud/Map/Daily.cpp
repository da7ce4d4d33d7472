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

using K = HudKit;

static Rect& Mark(Rect& panel, const char* name, Vec2 size) {
    return Rect::Make(name, panel).Place({0, 0.5f}, K::MID, {28, 0}, size);
}

static void BuildSun(Rect& sun) {
    K::Img(Rect::Make("disc", sun).Place(K::MID, K::MID, {0, 0}, {8, 8}), K::circle, K::Glint);
    for (int i = 0; i < 8; ++i) {
        const float angle = static_cast<float>(i) * std::numbers::pi_v<float> / 4;
        Rect& ray = Rect::Make("ray", sun);
        ray.Place(K::MID, K::MID, Vec2(std::cos(angle), std::sin(angle)) * 7.5f, {2, 3.5f});
        ray.degrees = static_cast<float>(i) * 45 - 90;
        K::Img(ray, K::white, K::Glint);
    }
}

std::string MapScreen::DailyLine(int pick, bool open) const {
    const int region = page;
    if (!open) {
        const bool town = Progress::PickLock(pick) == Progress::Lock::City || Shut(pick);
        return town ? L::F("Beat {0} to open", Progress::Name(Progress::DailyOpensAfter(region)))
                    : L::T("Opens with the region");
    }
    const float best = Progress::Best(pick);
    return best > 0 ? L::F("Best M {0} · {1} left", Score::VantText(best), Daily::LeftText())
                    : L::F("Today's city · {0} left", Daily::LeftText());
}

void MapScreen::BuildDaily() {
    Rect& panel = Rect::Make("daily", *area).Place(BR, BR, {-6, 22}, {200, 50});
    dailyRect = &panel;
    Img(panel, plate, White, true, true);
    Fill(panel);
    panel.Child("fill")->graphic->color = Fade(VeilC, 0.9f);
    panel.MakeButton([this] { Tap(Progress::EndlessOf(page)); });

    dailyRing = &Img(Mark(panel, "ring", {34, 34}), ringMed, Glint);
    dailySun = &Mark(panel, "sun", {20, 20});
    BuildSun(*dailySun);
    dailyLock = &Mark(panel, "lock", {12, 14});
    Padlock(*dailyLock, {0, -1}, 0.7f, InkDim);
    tDaily = &TxtAt(panel, "t", TL, {54, -8}, {0, 20}, hud.fXBold, 17, Ink, L::T("Daily"), 6, true);
    tDailySub = &TxtAt(panel, "s", TL, {54, -29}, {0, 12}, hud.fText, 9.5f, InkDim);
}

void MapScreen::RefreshDaily() {
    const int pick = Progress::EndlessOf(page);
    const bool open = Progress::IsUnlocked(pick) && !Shut(pick);
    dailySun->active = open;
    dailyLock->active = !open;
    dailyRing->color = open ? Glint : Fade(Ink, 0.4f);
    tDaily->text = L::F("Daily #{0}", Daily::Number(Daily::Today()));
    tDaily->color = open ? Ink : InkDim;
    tDailySub->text = DailyLine(pick, open);
    tDailySub->color = open ? InkDim : Violet;
    dailyRect->size.x = std::ceil(std::max(tDaily->PreferredWidth(), tDailySub->PreferredWidth())) + 70;
    dailyMinute = static_cast<int>(Daily::Left().TotalMinutes());
}

}  // namespace vantorel
