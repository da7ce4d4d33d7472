// A screen that shows everything the interface canvas can do, over whatever the scene draws: plates, texts in all
// languages and sizes, a column, a scroller, a masked picture, a radial fill, and buttons that count their clicks.
#pragma once

#include "Engine/Canvas/Canvas.h"
#include "Engine/Canvas/Graphic.h"
#include "Engine/Canvas/Label.h"
#include "Engine/Canvas/Pointer.h"

namespace vantorel::test {

// White with rounded corners, 9-sliced.
SpriteRef RoundedSprite(int size, float radius, float pixelsPerUnit, float border);

class SampleScreen {
public:
    SampleScreen();

    Canvas canvas{"sample"};
    // Fits the canvas to the screen as the game does.
    void Fit();

    Button* button = nullptr;
    int clicks = 0;
    Rect* strip = nullptr;
    ImageGraphic* gauge = nullptr;

private:
    Rect& Plate(const char* name, Rect& parent, Vec2 anchor, Vec2 position, Vec2 size);
    Label& Text(Rect& parent, const FontRef& font, float size, std::string text, Vec2 position, Vec2 area,
                Align align = Align::TopLeft);
    void BuildTitle();
    void BuildLanguages();
    void BuildSizes();
    void BuildPictures();

    FontRef black, extraBold, type, body, bodyBold;
    SpriteRef plate, solid, disc, ring;
    Rect* pages[4] = {};
};

}  // namespace vantorel::test
