// What gems buy: coins, parts and the season pass.
#pragma once

#include <string>
#include <vector>

#include "Runtime/Hud/Kit/MenuCard.h"

namespace vantorel {

class GemShop : public MenuCard {
public:
    using MenuCard::MenuCard;

    void Open();
    void Update();
    // Whoever opens the card because something is too dear says here what.
    void SayPrice(const std::string& text);
    void TooDear(int price);  // how many are missing

    Label* message = nullptr;  // what came of the last press; who opens the card may say something here

private:
    Button& AddTile(Rect& panel, Ic icon, const Color& color, const std::string& name, const std::string& what,
                    int price, Action buy);
    void BuildTiles(Rect& panel);
    void Build();
    void LayTiles();
    void Refresh();
    void Say(const std::string& text, const Color& color);
    void Bought(const std::string& text);
    void BuyCoins(int pack);
    void BuyParts(int pack);

    std::vector<Rect*> tiles;
    bool tall = false;       // in two columns
    Button* pass = nullptr;  // leads to the season pass
    Label* balance = nullptr;
    int shown = -1;  // Gems::Changed
};

}  // namespace vantorel
