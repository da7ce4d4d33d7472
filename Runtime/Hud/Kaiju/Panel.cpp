// The panel's frame: its way in and out, its tabs, and what they share.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

using Tab = KaijuPanel::Tab;

constexpr float SHEET_HEIGHT = 390;  // in an upright window, where the kaiju stands above it
constexpr Vec2 LEAST{448, SHEET_HEIGHT};

void KaijuPanel::Lay() {
    const Vec2 window(hud.lastWidth, hud.lastHeight);
    if (laidFor == window) return;
    laidFor = window;
    const float part = SHEET_HEIGHT / card->Child("safe")->size.y;
    sheet->Stretch();
    if (hud.Portrait()) sheet->anchorMax.y = part;
    shade.Lay(hud, part);
    LayLook();
}

void KaijuPanel::RefreshCoins() {
    coinsShown = Coins::Changed;
    tCoins->text = Format("{0:N0}", Coins::Balance());
}

Button& KaijuPanel::AddTab(Rect& strip, const std::string& text, float x, float width, Tab tab) {
    return hud.TabBtn(strip, text, {x, 0}, width, [this, tab] { SetTab(tab); });
}

void KaijuPanel::Build() {
    card = &hud.cards.Full("kaiju", true, LEAST);
    card->active = false;
    sheet = &Rect::Make("sheet", *card->Child("safe"));
    shade.Take(hud, *card);
    BuildLookTab();
}

void KaijuPanel::BuildTabs() {
    Rect& strip = Rect::Make("tabs", *sheet).Place(TL, TL, {30, -14}, {270, 30});
    tabs = {&AddTab(strip, L::T("Upgrades"), 0, 96, Tab::Upgrades),
            &AddTab(strip, L::T("Add-ons"), 102, 84, Tab::AddOns), &AddTab(strip, L::T("Look"), 192, 70, Tab::Look)};

    coinBox = &Rect::Make("coins", *sheet).Place(TR, TR, {-14, -10}, {112, 36});
    Img(*coinBox, plate, White, true);
    Icon(*coinBox, Ic::Coin, 19, Money, {0, 0.5f}, {20, 0}, false);
    tCoins = &TxtAt(*coinBox, "n", {0, 0.5f}, {34, 0}, {72, 18}, hud.fTextB, 14, Ink);

    back = &hud.Btn(*sheet, L::T("Back"), BL, {30, 16}, {96, 36}, hud.fXBold, 15, 8, [this] { Close(); });
    Plain(*back, Ink);
    hud.BtnIcon(*back, Ic::Back, 14, Ink, 12);

    BuildUpgradesTab();
    BuildAddOnsTab();
}

void KaijuPanel::Open() {
    if (sim.G.state != GS::Title || sim.warmFrames > 0 || hud.At(Menu::Map)) return;
    hud.Go(Menu::Kaiju);
    card->active = true;
    sim.kaiju.SkinView(true);
    Lay();
    SetTab(Tab::Upgrades);
    sim.kaiju.Roar(0.7f, 1.1f);
}

// A run that starts closes the panel, too.
void KaijuPanel::Hide() {
    card->active = false;
    if (sim.G.state == GS::Title) return;
    sim.kaiju.SkinView(false);
    if (!Skins::Unlocked(sim.kaiju.skin)) sim.kaiju.SetSkin(&Skins::Worn());
}

void KaijuPanel::Close() {
    hud.Leave(Menu::Kaiju);
    if (!Hud::HomeIsMap) hud.hub.Open();  // the kaiju keeps its pose
    sim.kaiju.SkinView(hud.At(Menu::Hub));
    sim.kaiju.SetSkin(&Skins::Worn());
}

void KaijuPanel::LayLook() {
    LayRow(skinBtns);
    FitHeight(*pages[2], sheet->Size().y - 72);  // below the tabs
    Ground(*tSkinTier);                          // longer than the shade is wide in some languages
}

void KaijuPanel::SetTab(Tab next) {
    tab = next;
    const bool look = tab == Tab::Look, addOns = Parts::Count() > 0 || AddOns::AnyUnlocked();
    for (std::size_t i = 0; i < tabs.size(); i++) {
        const bool current = static_cast<Tab>(i) == tab;
        pages[i]->active = current;
        if (!current) {
            Plain(*tabs[i]);
            continue;
        }
        Primary(*tabs[i], Ink, OnBreath);
        tabs[i]->rect.Get<ImageGraphic>()->sprite = pill;
    }
    coinBox->active = back->rect.active = !look;
    tabs[1]->rect.active = addOns;
    tabs[2]->rect.position.x = addOns ? 192 : 102;
    HubScreen::NoteSeen("addons", addOns);
    if (!look) sim.kaiju.SetSkin(&Skins::Worn());  // what was only tried on goes
    skin = std::max(0, Skins::IndexOf(sim.kaiju.skin));
    if (tab == Tab::Upgrades) RefreshUpgrades();
    if (tab == Tab::AddOns) RefreshAddOns();
    if (look) RefreshSkin();
}

// What was only tried on, or shown by the ladder, goes.
void KaijuPanel::KeepOwnSkin() {
    const SkinDef *shown = sim.kaiju.skin, *worn = &Skins::Worn();
    if (hud.At(Menu::Kaiju) || hud.At(Menu::Ladder) || !shown || shown == worn || Skins::Unlocked(shown)) return;
    sim.kaiju.SetSkin(worn);
}

void KaijuPanel::Update() {
    UpdateUpgrades();
    UpdateAddOns();
    if (hud.At(Menu::Kaiju)) Lay();
}

void KaijuPanel::UpdateUpgrades() {
    if (toastT > 0) {
        toastT -= hud.uiDt;
        toast->rect.alpha = std::clamp(toastT / 0.6f, 0.0f, 1.0f);
    }
    if (!hud.At(Menu::Kaiju)) return;
    if (tab == Tab::Upgrades && (upShown != Upgrades::Changed || coinsShown != Coins::Changed)) RefreshUpgrades();
    if (coinsShown != Coins::Changed) RefreshCoins();
}

}  // namespace vantorel
