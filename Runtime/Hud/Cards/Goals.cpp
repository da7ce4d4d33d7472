// What several screens say about goals and places.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

GoalLine Hud::GoalRow(Rect& parent, int i, float w, float size) const {
    Rect& row = Rect::Make("goal", parent).Place(TL, TL, {0, -17 * static_cast<float>(i)}, {w, 15});
    ImageGraphic& star = Img(Rect::Make("s", row).Place(TL, TL, {0, -1}, {12, 12}), starOff, StarDim);
    Label& text = Txt(Rect::Make("t", row).Place(TL, TL, {18, 0}, {w - 18, 14}), fText, size, InkDim);
    return {&star, &Fit(text, 0.6f)};
}

void Hud::ShowStars(const std::array<ImageGraphic*, 3>& stars, int mask) {
    for (int i = 0; i < 3; ++i) {
        const bool on = mask >> i & 1;
        stars[i]->rect.active = mask >= 0;
        stars[i]->sprite = on ? starOn : starOff;
        stars[i]->color = on ? Glint : StarDim;
    }
}

std::string Hud::OpenedText(int p) {
    if (Progress::IsEndless(p)) return L::T("Endless mode unlocked");
    const std::string name =
        Progress::Slot(p) == 0 ? L::T(City::Regions()[Progress::RegionOf(p)].name) : Progress::Name(p);
    return L::F("{0} unlocked", name);
}

std::string Hud::SlotName(int slot) {
    static constexpr const char* SLOTS[] = {L::N("Village"), L::N("Town"), L::N("City"), L::N("Outskirts"),
                                            L::N("Capital")};
    return L::T(slot == Progress::ENDLESS ? L::N("Daily") : SLOTS[std::clamp(slot, 0, 4)]);
}

}  // namespace vantorel
