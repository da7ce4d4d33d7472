// The cards of the menu: what they stand on, how they keep to any window, and which one is in front.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MenuCards : public HudPart {
public:
    using HudPart::HudPart;

    // Covers the screen with the dark veil. Its child "safe" keeps to the safe area and has at least `least` units:
    // where there is less room it is scaled down as a whole.
    Rect& Full(const char* name, bool takesTaps, Vec2 least = {750, 390});
    // A panel in the middle, above a veil that takes all taps. Answers the panel; its parent is the card. Back hides
    // the card, or does what it is told here.
    Rect& Modal(const char* name, float veil, Vec2 size, Action back = {});
    void OnBack(Rect& card, Action back);

    void Keep(Rect& part, Vec2 least);  // to the safe area, as Full does
    void Fit(Rect& panel) const;        // into the room of the screen: again, where a panel's size has changed
    void FitAll() const;

    Rect* Top() const;  // the modal card in front of all others, or none
    // Both are false where none is open.
    bool Press();  // Enter on the card in front: what it wants pressed, else it closes
    bool Back();   // closes the card in front

private:
    struct Part {
        RectRef area;
        Vec2 least;
    };
    void Fit(const Part& part) const;

    struct Closable {
        Rect* card;
        Action back;
    };
    std::vector<Closable> closables;
    std::vector<Part> parts;
    std::vector<RectRef> panels;
};

}  // namespace vantorel
