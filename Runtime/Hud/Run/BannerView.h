// Two lines that the whole city hears, the second typed letter by letter.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class BannerView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Show(const std::string& l1, const std::string& l2);
    void Update(float dt);
    void Lay();
    void Tip(const std::string& key);
    void Challenge(const std::string& text);

    static constexpr float KICK_SIZE = 10.5f, SIZE = 21, TYPE_TIME = 0.022f, LIFE = 3.2f;
    Rect *rect = nullptr, *rule = nullptr;
    Label *t1 = nullptr, *t2 = nullptr;
    float age = 99;         // seconds since it began
    bool forCombo = false;  // it takes the combo's place
    std::string full;
    std::vector<size_t> letterAt;  // where each letter of it begins, and its end
    int written = -1;              // twice the letters typed, plus one with the caret
    // The middle of its upper edge, from the lower left of the safe area, and where that is on its way to.
    Vec2 place{0}, placeTo{0};
};

}  // namespace vantorel
