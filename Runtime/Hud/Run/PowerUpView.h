// The power-ups in force, and those that wait on roofs.
#pragma once

#include <array>
#include <string>

#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Sim/Powers/PowerState.h"

namespace vantorel {

class PowerUpView : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Update(bool playing);
    void Announce(PU p);

    static constexpr float PILL_W = 108, PILL_GAP = 6;
    int pillsInRow = 3;  // that have room between the buttons
    Rect* rect = nullptr;
    struct Pill {
        Rect* node;
        ImageGraphic* left;  // time that remains
    };
    std::array<Pill, PowerState::POWERS> pills{};
    std::array<Label*, 8> labels{};                     // over the power-ups on the roofs
    std::array<std::string, PowerState::POWERS> names;  // translated

private:
    void ShowPills(bool playing);
};

}  // namespace vantorel
