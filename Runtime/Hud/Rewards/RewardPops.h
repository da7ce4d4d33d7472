// Short texts that rise from a button and fade: what it has just paid.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct RewardPops {
    static constexpr float LIFE = 1.6f;  // seconds

    struct Pop {
        Rect* rt;
        Label* t;
        Vec2 from{0};
        float age = LIFE, rise = 0;
    };
    std::vector<Pop> pops;  // used again once they have faded

    void Update(float dt);
};

// A line for each that is more than 0, then `more`.
std::string PopText(int coins, int parts, int gems, int xp, const std::string& more = {});
// From the middle of the button, or, with `right`, ending at its right side.
void RewardPop(Hud& hud, const Rect& button, const std::string& text, bool right, float lift, float rise);

}  // namespace vantorel
