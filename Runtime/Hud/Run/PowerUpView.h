// The power-ups in force, and those that wait on roofs.
#pragma once

#include <array>
#include <string>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

enum class PU;

class PowerUpView : public HudPart {
public:
    using HudPart::HudPart;

    void BuildPowerHud();
    void UpdatePowerHud(bool playing);
    void OnPower(PU p);

    static constexpr float PillW = 108, PillGap = 6;
    int pillsInRow = 3;  // that have room between the buttons
    Rect* puRow = nullptr;
    struct Pill {
        Rect* node;
        ImageGraphic* left;  // time that remains
    };
    std::array<Pill, 6> puPills{};
    std::array<Label*, 8> puLabels{};       // over the power-ups on the roofs
    std::array<std::string, 6> powerNames;  // translated
};

}  // namespace vantorel
