// The city that the menu is about. The pick can be stepped through; when it rests on another city than the loaded one,
// that one is loaded behind the menu.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class CityPick : public HudPart {
public:
    using HudPart::HudPart;

    void Step(int d);
    void Reset();  // to the loaded city
    void Update(bool onTitle);

    int pick = 0;
    int retryPick = -1;  // lost last, and offered again

private:
    static constexpr float PREVIEW_WAIT = 0.4f, PREVIEW_DIM = 0.15f;  // seconds

    void KeepValid();
    void BuildOrder();
    bool Elsewhere() const;

    std::vector<int> order;  // in which picks follow each other
    int settledPick = -1;
    float pickAt = 0;
    RectRef previewDim;
    bool previewLoading = false;
};

}  // namespace vantorel
