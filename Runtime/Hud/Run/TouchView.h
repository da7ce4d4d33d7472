// What steers the kaiju: on a touchscreen a stick and six buttons, elsewhere four gauges beside the keys they are named
// after. Each finger, and the mouse, keeps the role that it began with.
#pragma once

#include <array>
#include <limits>
#include <vector>

#include "Engine/Canvas/Label.h"
#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Sim/MState.h"

namespace vantorel {

class TouchView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Lay(bool portrait);
    void UpdatePointers();
    void ReleasePointers();
    void UpdateButtons(float udt);
    void UpdateGlare();
    void ApplyCaptions();
    void AbilityDenied(int slot);
    static bool AnyPress();  // a finger, the mouse or a key went down in this frame

    struct TBtn {
        Rect* rect;
        ImageGraphic *bg, *ring;  // the disc, and the charge around it where it has one
        IconPair icon;
        Label* label;
        Act act;         // queued by a press
        bool hold;       // acts as long as it is held
        float r;         // radius
        Color fg, edge;  // of icon and caption, and of the ring
        int ability;     // slot of an add-on, or -1
    };

    // Early: it came down before the run could be seen, and gets its role then.
    enum class Role { UI = 0, Stick = 1, Button = 2, Camera = 3, None = 4, Early = 5 };
    static constexpr int MOUSE_ID = -1000, NO_ID = std::numeric_limits<int>::min();
    struct Ptr {
        int id = NO_ID;
        Role role = Role::None;
        int button = -1;
        Vec2 last{0};     // pixels
        float moved = 0;  // units
    };

    Rect* rect = nullptr;
    Rect* keys = nullptr;  // what they do; none on a touchscreen
    std::vector<TBtn> buttons;
    std::vector<Ptr> ptrs;
    int stickId = NO_ID, camId = NO_ID;

    Rect *stickBase = nullptr, *stickKnob = nullptr;  // none where there are keys
    ImageGraphic* stickDisc = nullptr;
    static constexpr float STICK_R = 62, STICK_HIT = 1.4f;

    static constexpr const char* RUNS = "vantorel.hud.runs";  // finished
    static constexpr int CAPTION_RUNS = 4;                    // so many runs the buttons are captioned
    bool captions = false;
    bool gauges = false;  // keys and mouse steer

    float denyT = 99;  // since a leap was refused
    std::array<float, 2> abilityDenyT = {9, 9};
    std::array<int, 2> abilityShown = {-1, -1};  // twice the add-on, plus one when it is used up
    FillTw twLeap, twEn;

    float glare = 0;
    Color btnIdleNow = HudPalette::BtnIdle;
    inline static float GlareOverride = -1;  // 0 or more stands in for the measured one

private:
    struct ButtonPlan;
    void BuildStick();
    void BuildButton(const ButtonPlan& plan);
    void BuildKeys();
    int ButtonAt(Vec2 pos) const;
    bool OnStick(Vec2 pos) const;
    const Rect* Picture() const;
    void ChooseRole(Ptr& ptr);
    void MoveStick(Vec2 pos, bool ended);
    void MoveCamera(Ptr& ptr, Vec2 pos, bool ended, bool cancelled);
    void Pointer(int id, Vec2 pos, bool began, bool ended, bool cancelled, bool& breath);
    void ShowAbility(const TBtn& b, float udt);
};

}  // namespace vantorel
