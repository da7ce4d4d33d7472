// The panel's frame: its way in and out, its tabs, and what they share.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

using K = HudKit;
using Tab = KaijuPanel::Tab;

constexpr float SheetHeight = 390;  // in an upright window, where the kaiju stands above it
constexpr Vec2 Least{448, SheetHeight};

void LayPanel(Hud& hud, KaijuPanel& panel) {
    const Vec2 window(hud.lastWidth, hud.lastHeight);
    if (panel.laidFor == window) return;
    panel.laidFor = window;
    const float part = SheetHeight / panel.card->Child("safe")->size.y;
    panel.sheet->Stretch();
    if (hud.Portrait()) panel.sheet->anchorMax.y = part;
    panel.shade.Lay(hud, part);
    LayLook(hud);
}

void RefreshCoins(KaijuPanel& panel) {
    panel.coinsShown = Coins::Changed;
    panel.tCoins->text = Format("{0:N0}", Coins::Balance());
}

Button& AddTab(Hud& hud, Rect& strip, const std::string& text, float x, float width, Tab tab) {
    return hud.TabBtn(strip, text, {x, 0}, width, [&hud, tab] { SetKaijuTab(hud, tab); });
}

}  // namespace

void Hud::BuildSkins() {
    kaiju = std::make_shared<KaijuPanel>();
    KaijuPanel& panel = *kaiju;
    panel.card = &Screen("kaiju", true, Least);
    panel.card->active = false;
    panel.sheet = &Rect::Make("sheet", *panel.card->Child("safe"));
    panel.shade.Take(*this, *panel.card);
    BuildLookTab(*this);
}

void Hud::BuildUpgrades() {
    KaijuPanel& panel = *kaiju;
    Rect& sheet = *panel.sheet;
    Rect& strip = Rect::Make("tabs", sheet).Place(TL, TL, {30, -14}, {270, 30});
    panel.tabs = {&AddTab(*this, strip, L::T("Upgrades"), 0, 96, Tab::Upgrades),
                  &AddTab(*this, strip, L::T("Add-ons"), 102, 84, Tab::AddOns),
                  &AddTab(*this, strip, L::T("Look"), 192, 70, Tab::Look)};

    panel.coinBox = &Rect::Make("coins", sheet).Place(TR, TR, {-14, -10}, {112, 36});
    Img(*panel.coinBox, plate, White, true);
    Icon(*panel.coinBox, Ic::Coin, 19, Money, {0, 0.5f}, {20, 0}, false);
    panel.tCoins = &TxtAt(*panel.coinBox, "n", {0, 0.5f}, {34, 0}, {72, 18}, fTextB, 14, Ink);

    panel.back = &Btn(sheet, L::T("Back"), BL, {30, 16}, {96, 36}, fXBold, 15, 8, [this] { ShowSkins(false); });
    Plain(*panel.back, Ink);
    BtnIcon(*panel.back, Ic::Back, 14, Ink, 12);

    BuildUpgradesTab(*this);
    BuildAddOnsTab(*this);
}

void Hud::ShowSkins(bool on, bool upgrades) {
    if (on && (sim.G.state != GS::Title || sim.warmFrames > 0 || mapOpen)) return;
    KaijuPanel& panel = *kaiju;
    skinOpen = on;
    if (on && hubOpen) ShowHub(false);
    panel.card->active = on;
    if (!on && !HomeIsMap) ShowHub(true);  // the kaiju keeps its pose
    sim.kaiju.SkinView(on || hubOpen);
    if (!on) return sim.kaiju.SetSkin(&Skins::Worn());

    LayPanel(*this, panel);
    SetKaijuTab(*this, upgrades ? Tab::Upgrades : Tab::Look);
    sim.kaiju.Roar(0.7f, 1.1f);
}

void LayLook(Hud& hud) {
    const KaijuPanel& panel = *hud.kaiju;
    K::LayRow(panel.skinBtns);
    K::FitHeight(*panel.pages[2], panel.sheet->Size().y - 72);  // below the tabs
}

void SetKaijuTab(Hud& hud, Tab tab) {
    KaijuPanel& panel = *hud.kaiju;
    panel.tab = tab;
    const bool look = tab == Tab::Look, addOns = Parts::Count() > 0 || AddOns::AnyUnlocked();
    for (std::size_t i = 0; i < panel.tabs.size(); i++) {
        const bool current = static_cast<Tab>(i) == tab;
        panel.pages[i]->active = current;
        if (!current) {
            K::Plain(*panel.tabs[i]);
            continue;
        }
        K::Primary(*panel.tabs[i], K::Ink, K::OnBreath);
        panel.tabs[i]->rect.Get<ImageGraphic>()->sprite = K::pill;
    }
    panel.coinBox->active = panel.back->rect.active = !look;
    panel.tabs[1]->rect.active = addOns;
    panel.tabs[2]->rect.position.x = addOns ? 192 : 102;
    Hud::HubSeen("addons", addOns);
    if (!look) hud.sim.kaiju.SetSkin(&Skins::Worn());  // what was only tried on goes
    panel.skin = std::max(0, Skins::IndexOf(hud.sim.kaiju.skin));
    if (tab == Tab::Upgrades) RefreshUpgrades(hud);
    if (tab == Tab::AddOns) RefreshAddOns(hud);
    if (look) RefreshSkin(hud);
}

// A run that starts closes the panel.
void Hud::RefreshSkins(bool onTitle) {
    if (!skinOpen) return;
    if (onTitle) return LayPanel(*this, *kaiju);
    skinOpen = kaiju->card->active = false;
    sim.kaiju.SkinView(false);
    if (!Skins::Unlocked(sim.kaiju.skin)) sim.kaiju.SetSkin(&Skins::Worn());
}

void Hud::UpdateUpgrades() {
    KaijuPanel& panel = *kaiju;
    if (panel.toastT > 0) {
        panel.toastT -= uiDt;
        panel.toast->rect.alpha = std::clamp(panel.toastT / 0.6f, 0.0f, 1.0f);
    }
    if (!skinOpen) return;
    if (panel.tab == Tab::Upgrades && (panel.upShown != Upgrades::Changed || panel.coinsShown != Coins::Changed))
        RefreshUpgrades(*this);
    if (panel.coinsShown != Coins::Changed) RefreshCoins(panel);
}

}  // namespace vantorel
