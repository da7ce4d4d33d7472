// Two lines that the whole city hears, the second typed letter by letter.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class BannerView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildBanner();
    void Banner(const std::string& l1, const std::string& l2);
    void UpdateBanner(float dt);
    void FitBanner();
    void Tip(const std::string& key);
    void ChallengeBanner(const std::string& text);

    static constexpr float BANNER_KICK = 10.5f, BANNER_SIZE = 21, BANNER_TYPE = 0.022f, BANNER_LIFE = 3.2f;
    Rect *bannerRect = nullptr, *bannerRule = nullptr;
    Label *tB1 = nullptr, *tB2 = nullptr;
    float bannerT = 99;     // seconds since it began
    bool forCombo = false;  // it takes the combo's place
    std::string bannerFull;
    std::vector<size_t> bannerLetters;  // where each letter of it begins, and its end
    int bannerShown = -1;               // twice the letters typed, plus one with the caret
    // The middle of its upper edge, from the lower left of the safe area, and where that is on its way to.
    Vec2 bannerAt{0}, bannerTo{0};
};

}  // namespace vantorel
