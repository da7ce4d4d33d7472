// What gems buy.
#include "Runtime/Hud/Rewards/GemShop.h"

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/PassCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr Vec2 WIDE_TILE(214, 96), TALL_TILE(162, 104);

Button& GemShop::AddTile(Rect& panel, Ic icon, const Color& color, const std::string& name, const std::string& what,
                         int price, Action buy) {
    Rect& tile = Rect::Make("tile " + ToText(tiles.size()), panel);
    tiles.push_back(&tile);
    Img(tile, plate, White, true);
    Label& title = TxtAt(tile, "name", TL, {12, -12}, {-24, 20}, hud.fXBold, 17, Ink, name, 1);
    Label& line = TxtAt(tile, "what", TL, {12, -36}, {-24, 24}, hud.fText, 9, InkDim, what, 0, false, true);
    title.rect.anchorMax = line.rect.anchorMax = TR;  // as wide as the tile
    Fit(title, 0.6f);
    Fit(line, 0.8f);
    Icon(tile, icon, 28, color, BL, {26, 23}, false);
    auto press = [this, &tile, buy = std::move(buy)] {
        if (hud.guard.FirstClick(tile)) buy();
    };
    Button& button = hud.Btn(tile, Format("{0:N0}", price), BR, {-8, 8}, {92, 30}, hud.fBlack, 14, 2, press);
    Primary(button, Plasma, OnPlasma);
    hud.BtnIcon(button, Ic::Gem, 13, OnPlasma, 8);
    return button;
}

void GemShop::BuildTiles(Rect& panel) {
    for (int pack = 0; pack < static_cast<int>(Eco::COIN_PACK_GEMS.size()); ++pack) {
        const auto at = static_cast<size_t>(pack);
        AddTile(panel, Ic::Coin, Money, L::F("{0:N0} coins", Eco::COIN_PACK_COINS[at]),
                L::T("Coins for upgrades and add-ons"), Eco::COIN_PACK_GEMS[at], [this, pack] { BuyCoins(pack); });
    }
    for (int pack = 0; pack < static_cast<int>(Eco::PART_PACK_GEMS.size()); ++pack) {
        const auto at = static_cast<size_t>(pack);
        AddTile(panel, Ic::Parts, Breath, L::F("{0} parts", Eco::PART_PACK_PARTS[at]),
                L::T("For any add-on's unlock or level"), Eco::PART_PACK_GEMS[at], [this, pack] { BuyParts(pack); });
    }
    pass = &AddTile(panel, Ic::Pass, Plasma, L::T("Season pass"), L::T("The pass's paid track for this season"),
                    Eco::PASS_GEMS, [this] {
                        Close();
                        hud.pass.Open();
                    });
}

void GemShop::Build() {
    Rect& panel = hud.cards.Modal("gem shop", 0.9f, {700, 370});
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("Shop"));

    Rect& purse = Rect::Make("gems", panel).Place(TR, TR, {-22, -18}, {120, 34});
    Img(purse, plate, White, true);
    Icon(purse, Ic::Gem, 17, Plasma, {0, 0.5f}, {18, 0}, false);
    balance = &TxtAt(purse, "n", {0, 0.5f}, {32, 0}, {84, 18}, hud.fTextB, 14, Ink);

    BuildTiles(panel);
    message =
        &Fit(TxtAt(panel, "message", BL, {22, 16}, {520, 30}, hud.fText, 10.5f, Breath, "", 0, false, true), 0.7f);
    CardClose(hud, panel, {-22, 14}, {100, 36}, [this] { Close(); });
}

// Two columns where the window stands upright.
void GemShop::LayTiles() {
    tall = hud.Portrait();
    const int columns = tall ? 2 : 3;
    const Vec2 tile = tall ? TALL_TILE : WIDE_TILE, pitch = tile + Vec2(8, 6);
    for (int i = 0; i < static_cast<int>(tiles.size()); ++i)
        tiles[static_cast<size_t>(i)]->Place(
            TL, TL, Vec2(22, -74) + pitch * Vec2(static_cast<float>(i % columns), -static_cast<float>(i / columns)),
            tile);
    Rect& panel = *card->Child("panel");
    panel.size = tall ? Vec2(376, 480) : Vec2(700, 370);
    message->rect.size.x = panel.size.x - 160;
    hud.cards.Fit(panel);
}

// A pass that was bought has no price any more.
static void ShowPassPrice(const Button& pass) {
    const bool owned = Season::Premium();
    Label& text = *K::LabelOf(pass);
    text.text = owned ? L::T("Yours") : Format("{0:N0}", Eco::PASS_GEMS);
    pass.rect.Child("ic")->active = !owned;
    if (!owned) return K::Primary(pass, K::Plasma, K::OnPlasma);
    K::Plain(pass, K::Ink);
    text.rect.Stretch();
}

void GemShop::Refresh() {
    shown = Gems::Changed;
    balance->text = Format("{0:N0}", Gems::Balance());
    ShowPassPrice(*pass);
}

void GemShop::Open() {
    if (!card) Build();
    Raise();
    message->text.clear();
    LayTiles();
    Refresh();
}

void GemShop::Update() {
    if (!IsOpen()) return;
    if (shown != Gems::Changed) Refresh();
    if (tall != hud.Portrait()) LayTiles();
}

void GemShop::Say(const std::string& text, const Color& color) {
    message->text = text;
    message->color = color;
    Refresh();
}

void GemShop::Bought(const std::string& text) {
    sim.sound.Sfx("route", 0.5f);
    Say(text, Breath);
}

void GemShop::SayPrice(const std::string& text) { Say(text, InkDim); }

void GemShop::TooDear(int price) {
    const int lacking = price - Gems::Balance();
    std::string text = L::P(lacking, "{0:N0} more gem needed", "{0:N0} more gems needed");
    if (Duel::BestEver() + 1 < LeagueStrip::LEAGUES) text += " · " + L::T("each new league brings gems");
    Say(text, Alarm);
}

void GemShop::BuyCoins(int pack) {
    const auto at = static_cast<size_t>(pack);
    if (!Gems::BuyCoins(pack)) return TooDear(Eco::COIN_PACK_GEMS[at]);
    Bought(L::F("+{0:N0} coins", Eco::COIN_PACK_COINS[at]));
}

void GemShop::BuyParts(int pack) {
    const auto at = static_cast<size_t>(pack);
    if (!Gems::BuyParts(pack)) return TooDear(Eco::PART_PACK_GEMS[at]);
    Bought(L::F("+{0} parts: {1:N0} now, for any add-on", Eco::PART_PACK_PARTS[at], Parts::Count()));
}

}  // namespace vantorel
