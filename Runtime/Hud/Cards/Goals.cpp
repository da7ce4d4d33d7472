// What several screens say about goals and places.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

using K = HudKit;

GoalLine GoalLine::Row(const HudKit& kit, Rect& parent, int i, float w, float size) {
    Rect& row = Rect::Make("goal", parent).Place(K::TL, K::TL, {0, -17 * static_cast<float>(i)}, {w, 15});
    ImageGraphic& star = K::Img(Rect::Make("s", row).Place(K::TL, K::TL, {0, -1}, {12, 12}), K::starOff, K::StarDim);
    Label& text = K::Txt(Rect::Make("t", row).Place(K::TL, K::TL, {18, 0}, {w - 18, 14}), kit.fText, size, K::InkDim);
    return {&star, &K::Fit(text, 0.6f)};
}

void GoalLine::ShowStars(const std::array<ImageGraphic*, 3>& stars, int mask) {
    for (int i = 0; i < 3; ++i) {
        const bool on = mask >> i & 1;
        stars[i]->rect.active = mask >= 0;
        stars[i]->sprite = on ? K::starOn : K::starOff;
        stars[i]->color = on ? K::Glint : K::StarDim;
    }
}

std::string OpenedText(int p) {
    if (Progress::IsEndless(p)) return L::T("Endless mode unlocked");
    const std::string name =
        Progress::Slot(p) == 0 ? L::T(City::Regions()[Progress::RegionOf(p)].name) : Progress::Name(p);
    return L::F("{0} unlocked", name);
}

std::string SlotName(int slot) {
    static constexpr const char* SLOTS[] = {L::N("Village"), L::N("Town"), L::N("City"), L::N("Outskirts"),
                                            L::N("Capital")};
    return L::T(slot == Progress::ENDLESS ? L::N("Daily") : SLOTS[std::clamp(slot, 0, 4)]);
}

}  // namespace vantorel
