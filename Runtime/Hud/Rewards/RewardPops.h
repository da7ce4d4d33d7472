// Short texts that rise from a button and fade: what it has just paid.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class RewardPops : public HudPart {
public:
    using HudPart::HudPart;

    static constexpr float LIFE = 1.6f;  // seconds

    struct Pop {
        Rect* rect;
        Label* t;
        Vec2 from{0};
        float age = LIFE, rise = 0;
    };

    // From the middle of the button, or, with `right`, ending at its right side.
    void Rise(const Rect& button, const std::string& text, bool right, float lift, float rise);

    void Update();

    std::vector<Pop> all;  // used again once they have faded

private:
    Pop& Free(Rect& parent);
};

// A line for each that is more than 0, then `more`.
std::string PopText(int coins, int parts, int gems, int xp, const std::string& more = {});

}  // namespace vantorel
