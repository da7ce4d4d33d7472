// The panel that leads to the day's city of the region which the campaign map shows.
#pragma once

#include <string>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class DailyPanel : public HudPart {
public:
    using HudPart::HudPart;

    void Build(Rect& area);
    void Refresh();       // writes it anew
    bool Behind() const;  // a minute has passed since
    void Update();
    void Pop();  // it has just opened
    void Shake();

    Rect *rect = nullptr, *lock = nullptr;
    ImageGraphic* ring = nullptr;
    Label *tName = nullptr, *tLine = nullptr;

private:
    std::string Line(int pick, bool open) const;

    Rect* sun = nullptr;
    int minute = -1;  // of the day that were left when it was written
    // On the interface's clock.
    static constexpr float LONG_AGO = -9;
    float popT = LONG_AGO, shakeT = LONG_AGO;
};

}  // namespace vantorel
