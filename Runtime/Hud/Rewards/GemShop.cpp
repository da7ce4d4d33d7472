// What gems buy.
#include "Runtime/Hud/Rewards/GemShop.h"

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr Vec2 WIDE_TILE(214, 96), TALL_TILE(162, 104);

static Button& Tile(Hud& hud, Rect& panel, K::Ic icon, const Color& color, const std::string& name,
                    const std::string& what, int price, K::Action buy) {
    Rect& tile = Rect::Make("tile " + ToText(hud.gems->tiles.size()), panel);
    hud.gems->tiles.push_back(&tile);
    K::Img(tile, K::plate, K::White, true);
    Label& title = K::TxtAt(tile, "name", K::TL, {12, -12}, {-24, 20}, hud.fXBold, 17, K::Ink, name, 1);
    Label& line = K::TxtAt(tile, "what", K::TL, {12, -36}, {-24, 24}, hud.fText, 9, K::InkDim, what, 0, false, true);
    title.rect.anchorMax = line.rect.anchorMax = K::TR;  // as wide as the tile
    K::Fit(title, 0.6f);
    K::Fit(line, 0.8f);
    K::Icon(tile, icon, 28, color, K::BL, {26, 23}, false);
    Button& button =
        hud.Btn(tile, Format("{0:N0}", price), K::BR, {-8, 8}, {92, 30}, hud.fBlack, 14, 2, std::move(buy));
    K::Primary(button, K::Plasma, K::OnPlasma);
    hud.BtnIcon(button, K::Ic::Gem, 13, K::OnPlasma, 8);
    return button;
}

static void BuildTiles(Hud& hud, Rect& panel) {
    for (int pack = 0; pack < static_cast<int>(Eco::COIN_PACK_GEMS.size()); ++pack) {
        const auto at = static_cast<size_t>(pack);
        Tile(hud, panel, K::Ic::Coin, K::Money, L::F("{0:N0} coins", Eco::COIN_PACK_COINS[at]),
             L::T("Coins for upgrades and add-ons"), Eco::COIN_PACK_GEMS[at], [&hud, pack] { GemBuyCoins(hud, pack); });
    }
    for (int pack = 0; pack < static_cast<int>(Eco::PART_PACK_GEMS.size()); ++pack) {
        const auto at = static_cast<size_t>(pack);
        Tile(hud, panel, K::Ic::Parts, K::Breath, L::F("{0} parts", Eco::PART_PACK_PARTS[at]),
             L::T("For any add-on's unlock or level"), Eco::PART_PACK_GEMS[at],
             [&hud, pack] { GemBuyParts(hud, pack); });
    }
    hud.gems->pass = &Tile(hud, panel, K::Ic::Pass, K::Plasma, L::T("Season pass"),
                           L::T("The pass's paid track for this season"), Eco::PASS_GEMS, [&hud] {
                               hud.ShowGemShop(false, 0, {});
                               hud.ShowPass(true);
                           });
}

static void BuildGemShop(Hud& hud) {
    hud.gems = std::make_shared<GemShop>();
    Rect& panel = hud.Modal("gem shop", 0.9f, {700, 370});
    hud.gemCard = panel.Parent();
    CardKick(hud, panel, 22, L::T("Shop"));

    Rect& purse = Rect::Make("gems", panel).Place(K::TR, K::TR, {-22, -18}, {120, 34});
    K::Img(purse, K::plate, K::White, true);
    K::Icon(purse, K::Ic::Gem, 17, K::Plasma, {0, 0.5f}, {18, 0}, false);
    hud.gems->balance = &K::TxtAt(purse, "n", {0, 0.5f}, {32, 0}, {84, 18}, hud.fTextB, 14, K::Ink);

    BuildTiles(hud, panel);
    hud.gems->message = &K::Fit(
        K::TxtAt(panel, "message", K::BL, {22, 16}, {520, 30}, hud.fText, 10.5f, K::Breath, "", 0, false, true), 0.7f);
    CardClose(hud, panel, {-22, 14}, {100, 36}, [&hud] { hud.ShowGemShop(false, 0, {}); });
}

// Two columns where the window stands upright.
static void LayTiles(Hud& hud) {
    GemShop& shop = *hud.gems;
    shop.tall = hud.Portrait();
    const int columns = shop.tall ? 2 : 3;
    const Vec2 tile = shop.tall ? TALL_TILE : WIDE_TILE, pitch = tile + Vec2(8, 6);
    for (int i = 0; i < static_cast<int>(shop.tiles.size()); ++i)
        shop.tiles[static_cast<size_t>(i)]->Place(
            K::TL, K::TL,
            Vec2(22, -74) + pitch * Vec2(static_cast<float>(i % columns), -static_cast<float>(i / columns)), tile);
    Rect& panel = *hud.gemCard->Child("panel");
    panel.size = shop.tall ? Vec2(376, 480) : Vec2(700, 370);
    shop.message->rect.size.x = panel.size.x - 160;
    FitPanel(hud, panel);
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

static void RefreshGemShop(GemShop& shop) {
    shop.shown = Gems::Changed;
    shop.balance->text = Format("{0:N0}", Gems::Balance());
    ShowPassPrice(*shop.pass);
}

void Hud::ShowGemShop(bool on, int, const std::string&) {
    if (on && !gemCard) BuildGemShop(*this);
    if (!gemCard) return;
    gemCard->active = on;
    if (!on) return;
    gemCard->SetLast();
    gems->message->text.clear();
    LayTiles(*this);
    RefreshGemShop(*gems);
}

void Hud::UpdateGemShop() {
    if (!gemCard || !gemCard->active) return;
    if (gems->shown != Gems::Changed) RefreshGemShop(*gems);
    if (gems->tall != Portrait()) LayTiles(*this);
}

static void Say(Hud& hud, const std::string& text, const Color& color) {
    hud.gems->message->text = text;
    hud.gems->message->color = color;
    RefreshGemShop(*hud.gems);
}

static void Bought(Hud& hud, const std::string& text) {
    hud.sim.sound.Sfx("route", 0.5f);
    Say(hud, text, K::Breath);
}

void SayPrice(Hud& hud, const std::string& text) { Say(hud, text, K::InkDim); }

void TooDear(Hud& hud, int price) {
    const int lacking = price - Gems::Balance();
    std::string text = L::P(lacking, "{0:N0} more gem needed", "{0:N0} more gems needed");
    if (Duel::BestEver() + 1 < LeagueStrip::LEAGUES) text += " · " + L::T("each new league brings gems");
    Say(hud, text, K::Alarm);
}

void GemBuyCoins(Hud& hud, int pack) {
    if (!FirstClick(hud)) return;
    const auto at = static_cast<size_t>(pack);
    if (!Gems::BuyCoins(pack)) return TooDear(hud, Eco::COIN_PACK_GEMS[at]);
    Bought(hud, L::F("+{0:N0} coins", Eco::COIN_PACK_COINS[at]));
}

void GemBuyParts(Hud& hud, int pack) {
    if (!FirstClick(hud)) return;
    const auto at = static_cast<size_t>(pack);
    if (!Gems::BuyParts(pack)) return TooDear(hud, Eco::PART_PACK_GEMS[at]);
    Bought(hud, L::F("+{0} parts: {1:N0} now, for any add-on", Eco::PART_PACK_PARTS[at], Parts::Count()));
}

}  // namespace vantorel
