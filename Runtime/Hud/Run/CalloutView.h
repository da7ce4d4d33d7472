// Stamps on what was destroyed.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class CalloutView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildCallouts();
    void Callout(const std::string& text, const Vec3& p, const std::string& cls);  // cls: "big", "unit" or none
    void UpdateCallouts(float dt);

    struct Co {
        Rect* rt;
        Label* t;
        StampFrame* frame;
        Vec2 vp{0};      // its middle, as a part of the screen
        float age = 99;  // seconds
        float tilt = 0;  // degrees
        bool big = false;
    };
    static constexpr float CALLOUT_LIFE = 1.5f;
    static constexpr int BIG_MAX = 2, SMALL_MAX = 4;
    std::array<Co, 12> callouts{};
    int coNext = 0;

private:
    Vec2 FreePlace(Vec2 vp, Vec2 size) const;
};

}  // namespace vantorel
