// What gems buy: coins, parts and the season pass.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudKit.h"

namespace vantorel {

class Hud;

struct GemShop {
    std::vector<Rect*> tiles;
    bool tall = false;       // in two columns
    Button* pass = nullptr;  // leads to the season pass
    Label* balance = nullptr;
    Label* message = nullptr;  // what came of the last press; who opens the card may say something here
    int shown = -1;            // Gems::Changed
};

// Whoever opens the card because something is too dear says here what.
void SayPrice(Hud& hud, const std::string& text);
void TooDear(Hud& hud, int gems);  // how many are missing

void GemBuyCoins(Hud& hud, int pack);
void GemBuyParts(Hud& hud, int pack);

}  // namespace vantorel
