// Stamps on what was destroyed.
#pragma once

#include <array>

#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Hud/Run/RoomView.h"

namespace vantorel {

class CalloutView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Show(const std::string& text, const Vec3& p, const std::string& cls);  // cls: "big", "unit" or none
    void Update(float dt);

    struct Co {
        Rect* rect;
        Label* t;
        StampFrame* frame;
        Vec2 at{0}, to{0};  // its middle, and where that is on its way to: units of the canvas
        float age = 99;     // seconds
        float tilt = 0;     // degrees
        bool big = false;
    };
    static constexpr float LIFE = 1.5f, READ = 1.38f;  // seconds; until then it can be read
    static constexpr float RISE = 16;                  // units, as it fades
    static RoomView::Box BoxOf(const Co& co);          // what it hides on its whole way
    static constexpr int BIG_MAX = 2, SMALL_MAX = 4;
    std::array<Co, 12> all{};
    int next = 0;

private:
    Co& Take(bool big);
    void GiveWay(Co& co);
    void RetireOldest(const Co& but);
};

}  // namespace vantorel
