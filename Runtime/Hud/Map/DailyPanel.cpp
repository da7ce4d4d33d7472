#include "Runtime/Hud/Map/DailyPanel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

using K = HudKit;

static int MinutesLeft() { return static_cast<int>(Daily::Left().TotalMinutes()); }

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

std::string DailyPanel::Line(int pick, bool open) const {
    if (!open) {
        const bool town = Progress::PickLock(pick) == Progress::Lock::City || hud.map.told.Shut(pick);
        return town ? L::F("Beat {0} to open", Progress::Name(Progress::DailyOpensAfter(hud.map.page)))
                    : L::T("Opens with the region");
    }
    const float best = Progress::Best(pick);
    return best > 0 ? L::F("Best M {0} · {1} left", Score::VantText(best), Daily::LeftText())
                    : L::F("Today's city · {0} left", Daily::LeftText());
}

void DailyPanel::Build(Rect& area) {
    Rect& panel = Rect::Make("daily", area).Place(BR, BR, {-6, 22}, {200, 50});
    rect = &panel;
    Img(panel, plate, White, true, true);
    Fill(panel);
    panel.Child("fill")->graphic->color = Fade(VeilC, 0.9f);
    panel.MakeButton([this] { hud.map.Tap(Progress::EndlessOf(hud.map.page)); });

    ring = &Img(Mark(panel, "ring", {34, 34}), ringMed, Glint);
    sun = &Mark(panel, "sun", {20, 20});
    BuildSun(*sun);
    lock = &Mark(panel, "lock", {12, 14});
    Padlock(*lock, {0, -1}, 0.7f, InkDim);
    tName = &TxtAt(panel, "t", TL, {54, -8}, {0, 20}, hud.fXBold, 17, Ink, L::T("Daily"), 6, true);
    tLine = &TxtAt(panel, "s", TL, {54, -29}, {0, 12}, hud.fText, 9.5f, InkDim);
}

void DailyPanel::Refresh() {
    const int pick = Progress::EndlessOf(hud.map.page);
    const bool open = hud.map.told.Open(pick);
    sun->active = open;
    lock->active = !open;
    ring->color = open ? Glint : Fade(Ink, 0.4f);
    tName->text = L::F("Daily #{0}", Daily::Number(Daily::Today()));
    tName->color = open ? Ink : InkDim;
    tLine->text = Line(pick, open);
    tLine->color = open ? InkDim : Violet;
    rect->size.x = std::ceil(std::max(tName->PreferredWidth(), tLine->PreferredWidth())) + 70;
    minute = MinutesLeft();
}

bool DailyPanel::Behind() const { return MinutesLeft() != minute; }

void DailyPanel::Pop() { popT = hud.uiNow; }

void DailyPanel::Shake() { shakeT = hud.uiNow; }

void DailyPanel::Update() {
    const float shaken = hud.uiNow - shakeT, popped = hud.uiNow - popT;
    lock->degrees = shaken < 0.35f ? 14 * std::sin(70 * shaken) * (1 - shaken / 0.35f) : 0;
    rect->scale = Vec2(popped < 0.5f ? 1 + 0.12f * std::sin(M3::TAU * popped) : 1);
}

}  // namespace vantorel
