// The five add-ons: unlocked and raised with parts and coins, two of them worn.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

using K = HudKit;
using Show = Gear::GearShowKind;

constexpr float BarWidth = 40;

std::string Name(AddOn a) { return L::T(AddOns::NAMES[static_cast<std::size_t>(a)]); }

// The rockets on the kaiju's back before a tap, so that the launcher's show can tell what changed.
struct WornRockets {
    int level = AddOns::Current().Of(AddOn::Rockets);
    int Count() const { return Gear::RocketCount(level); }
};

void ShowLauncher(Hud& hud, const WornRockets& before, bool levelled) {
    Sim& sim = hud.sim;
    const WornRockets now;
    if (now.level > 0 && before.level == 0)
        sim.gear.BeginGearShow(Gear::GearShowPending() ? Show::Full : Show::Short, 0);
    else if (now.level == 0 && before.level > 0 && sim.gear.GearShowing())
        sim.gear.BeginGearShow(Show::Off, before.Count());
    else if (levelled && now.level > 0 && before.Count() < now.Count())
        sim.gear.BeginGearShow(Show::Slots, before.Count());
}

void Wear(Hud& hud, AddOn a, int slot) {
    if (!AddOns::Unlocked(a) || !AddOns::SlotOpen(slot)) return;
    const WornRockets before;
    if (AddOns::Worn(slot) == static_cast<int>(a))
        AddOns::TakeOff(slot);
    else
        AddOns::Wear(slot, a);
    hud.sim.sound.Sfx("route", 0.4f);
    RefreshAddOns(hud);
    ShowLauncher(hud, before, false);
}

void Cheer(Hud& hud) {
    hud.sim.sound.Sfx("route", 0.5f);
    hud.sim.kaiju.Roar(0.7f, 1.1f);
    Haptics::Impact(0.5f);
}

void BuyWithGems(Hud& hud, AddOn a) {
    KaijuPanel& panel = *hud.kaiju;
    const int price = AddOns::PriceGems(a);
    const bool again = panel.asked == static_cast<int>(a) && hud.uiNow - panel.askedAt < KaijuPanel::AskFor;
    panel.asked = -1;
    if (Gems::Balance() < price) {
        hud.ShowGemShop(true, 1, "addon");
        SayPrice(hud, L::F("{0}: {1} gems", Name(a), price));
    } else if (!again) {
        panel.asked = static_cast<int>(a);
        panel.askedAt = hud.uiNow;
    } else if (AddOns::BuyWithGems(a)) {
        Cheer(hud);
    }
}

void LevelUp(Hud& hud, AddOn a) {
    if (!FirstClick(hud)) return;
    const WornRockets before;
    if (AddOns::Premium(a) && !AddOns::Unlocked(a)) {
        BuyWithGems(hud, a);
    } else if (AddOns::LevelUp(a)) {
        Cheer(hud);
        ShowLauncher(hud, before, a == AddOn::Rockets);
    } else if (const AddOns::Cost cost = AddOns::NextCost(a); cost.parts > 0) {
        hud.ShowGemShop(true, 1, "parts");
        SayPrice(hud, Parts::Count() < cost.parts ? L::F("{0}: {1} parts", Name(a), cost.parts)
                                                  : L::F("{0}: {1:N0} coins", Name(a), cost.coins));
    }
    RefreshAddOns(hud);
}

void BuildSlot(Hud& hud, Rect& page, int n) {
    KaijuPanel::Slot& made = hud.kaiju->slots[static_cast<std::size_t>(n)];
    Rect& slot = Rect::Make("slot", page).Place(K::TL, K::TL, {206 * static_cast<float>(n), -14}, {198, 30});
    made.plate = &K::Img(slot, K::plate, K::White, true);
    K::TxtAt(slot, "n", K::TL, {10, -4}, {60, 10}, hud.fType, 7.5f, K::Kick, L::F("Slot {0}", n + 1), 4, true);
    made.text = &K::Fit(K::TxtAt(slot, "t", K::TL, {10, -14}, {184, 14}, hud.fTextB, 11, K::Ink), 0.6f);
}

void BuildRow(Hud& hud, Rect& page, int i) {
    KaijuPanel::AoRow& made = hud.kaiju->aoRows[static_cast<std::size_t>(i)];
    const auto a = static_cast<AddOn>(i);
    Rect& row = Rect::Make("row", page).Place(K::TL, K::TL, {0, -62 - 41 * static_cast<float>(i)}, {404, 39});
    K::Img(row, K::plate, K::White, true);
    made.icon = K::Icon(row, K::AddOnIcon(a), 24, K::Ink, K::TL, {20.5f, -19.5f}, false).icon;
    made.name = &K::TxtAt(row, "name", K::TL, {44, -3}, {170, 14}, hud.fTextB, 12, K::Ink);
    made.effect = &K::Fit(
        K::TxtAt(row, "effect", K::TL, {44, -16.5f}, {172, 21}, hud.fText, 8.5f, K::Money, "", 0, false, true), 0.7f);
    made.bar = &K::Bar(row, "bar", K::TL, {220, -12}, {BarWidth, 4});
    made.parts = &K::TxtAt(row, "parts", K::TL, {220, -18}, {44, 12}, hud.fTextB, 8.5f, K::InkDim);
    for (int s = 0; s < Loadout::SLOTS; s++)
        made.wear[static_cast<std::size_t>(s)] =
            &hud.Btn(row, ToText(s + 1), K::TR, {-110 + 26 * static_cast<float>(s), -6}, {24, 26}, hud.fXBold, 11, 0,
                     [&hud, a, s] { Wear(hud, a, s); });
    made.level = &hud.Btn(row, "", K::TR, {-5, -4}, {76, 31}, hud.fTextB, 9.5f, 0, [&hud, a] { LevelUp(hud, a); });
    Label& label = *K::LabelOf(*made.level);
    label.upper = false;
    label.wrap = true;
    label.lineSpacing = -8;
}

void RefreshSlot(const KaijuPanel::Slot& slot, int s) {
    const bool open = AddOns::SlotOpen(s);
    const int worn = AddOns::Worn(s);
    const auto a = static_cast<AddOn>(worn);
    slot.text->text = !open      ? AddOns::SlotLock(s)
                      : worn < 0 ? L::T("Empty: wear an add-on")
                                 : L::F("{0} · level {1}", Name(a), AddOns::Level(a));
    slot.text->size = open ? 11 : 8.5f;
    slot.text->color = !open ? K::InkFaint : worn < 0 ? K::InkDim : K::Ink;
    slot.plate->color = open && worn >= 0 ? Color(0.62f, 1, 1) : K::White;
}

std::string LevelText(const KaijuPanel& panel, AddOn a, int level, const AddOns::Cost& cost) {
    if (level >= AddOns::MAX) return L::T("Max");
    if (level > 0) return L::F("Level {0}\n<size=8>{1} parts · {2:N0}</size>", level + 1, cost.parts, cost.coins);
    if (!AddOns::Premium(a)) return L::F("Unlock\n<size=8>{0} parts</size>", cost.parts);
    if (panel.asked == static_cast<int>(a)) return L::F("Buy?\n<size=8>{0} gems</size>", AddOns::PriceGems(a));
    return L::F("Get\n<size=8>{0} gems</size>", AddOns::PriceGems(a));
}

void RefreshWear(const Button& b, AddOn a, int slot) {
    b.rect.active = AddOns::Unlocked(a);
    const bool open = AddOns::SlotOpen(slot);
    if (AddOns::Worn(slot) == static_cast<int>(a))
        K::Primary(b);
    else
        K::Plain(b, open ? K::InkDim : K::InkFaint);
}

void RefreshRow(const KaijuPanel& panel, const KaijuPanel::AoRow& row, AddOn a) {
    const int level = AddOns::Level(a), have = Parts::Count();
    const AddOns::Cost cost = AddOns::NextCost(a);
    const bool locked = level < 1, sold = locked && AddOns::Premium(a);

    row.name->text = sold     ? L::F("{0} <color=#6f838e>· premium</color>", Name(a))
                     : locked ? L::F("{0} <color=#6f838e>· locked</color>", Name(a))
                              : L::F("{0} <color=#a9bbc5>· level {1}</color>", Name(a), level);
    row.effect->text = locked ? L::F("At level 1: {0}", Hud::AddOnEffect(a, 1)) : Hud::AddOnEffect(a, level);
    row.effect->rect.size.x = sold ? 250 : 172;
    row.icon->color = locked ? K::InkDim : K::Ink;

    row.bar->Parent()->active = !sold;
    const float share = static_cast<float>(have) / static_cast<float>(std::max(cost.parts, 1));
    row.bar->size.x = cost.parts > 0 ? BarWidth * std::min(share, 1.0f) : BarWidth;
    row.parts->text = sold || cost.parts < 1 ? "" : Format("{0}/{1}", have, cost.parts);

    K::LabelOf(*row.level)->text = LevelText(panel, a, level, cost);
    if (sold ? Gems::Balance() >= AddOns::PriceGems(a) : AddOns::CanLevel(a))
        K::Primary(*row.level);
    else
        K::Plain(*row.level, K::InkFaint);
    row.level->interactable = level < AddOns::MAX;

    for (int s = 0; s < Loadout::SLOTS; s++) {
        Button& wear = *row.wear[static_cast<std::size_t>(s)];
        RefreshWear(wear, a, s);
        wear.interactable = AddOns::SlotOpen(s);
    }
}

}  // namespace

std::string Hud::AddOnEffect(AddOn a, int level) {
    switch (a) {
        case AddOn::Rockets:
            return L::F("Tap: {0} rockets at the tallest building ahead · ready every {1:0.#} s",
                        Gear::RocketCount(level), Gear::RocketReload(level));
        case AddOn::Roar:
            return L::P(Gear::RoarDrops(level), "Tap: drops {0} helicopter, stalls tanks {1:0.#} s · every {2:0.#} s",
                        "Tap: drops {0} helicopters, stalls tanks {1:0.#} s · every {2:0.#} s", Gear::RoarStall(level),
                        Gear::RoarCooldown(level));
        case AddOn::Quake:
            return L::F("Tap: a ground-pound, topples up to {0} towers · every {1:0.#} s", Gear::QuakeTopples(level),
                        Gear::QuakeCooldown(level));
        case AddOn::ArmRocket:
            if (Gear::ArmTopples(level) < 2)
                return L::F("One shot a run: fells the tallest building ahead · blast {0:0}", Gear::ArmBlastAt(level));
            return L::F("One shot a run: fells the tallest building ahead and up to {0} more round it · blast {1:0}",
                        Gear::ArmTopples(level) - 1, Gear::ArmBlastAt(level));
        default:
            return L::F("Tap: heals {0:0}% over 3 s · every {1:0.#} s", Gear::RegrowHeal(level),
                        Gear::RegrowCooldown(level));
    }
}

void BuildAddOnsTab(Hud& hud) {
    KaijuPanel& panel = *hud.kaiju;
    Rect& page = Rect::Make("add-ons", *panel.sheet).Place(K::TL, K::TL, {30, -50}, {404, 330});
    panel.pages[1] = &page;
    hud.Lab(page, L::T("Add-ons"), K::TL, {0, 0}, 200, 9);
    for (int n = 0; n < Loadout::SLOTS; n++) BuildSlot(hud, page, n);
    Rect& parts = Rect::Make("parts", page).Place(K::TL, K::TL, {0, -47}, {404, 14});
    parts.SetFirst();
    K::Icon(parts, K::Ic::Parts, 12, K::Breath, {0, 0.5f}, {6, 0}, false);
    panel.tParts = &K::Fit(K::TxtAt(parts, "t", {0, 0.5f}, {16, 0}, {388, 14}, hud.fText, 9, K::InkDim), 0.7f);
    for (int i = 0; i < AddOns::KINDS; i++) BuildRow(hud, page, i);
    page.active = false;
}

void RefreshAddOns(Hud& hud) {
    KaijuPanel& panel = *hud.kaiju;
    panel.aoShown = AddOns::Changed;
    panel.aoPartsShown = Parts::Changed;
    panel.aoCoinsShown = Coins::Changed;
    panel.aoGemsShown = Gems::Balance();
    for (int s = 0; s < Loadout::SLOTS; s++) RefreshSlot(panel.slots[static_cast<std::size_t>(s)], s);
    const int league = Duel::League();
    panel.tParts->text = L::F(
        "<color=#7df0ff><b>{0:N0} parts</b></color>, for any add-on's unlock or level · {1} counts levels up to {2}",
        Parts::Count(), Duel::LeagueName(league), Duel::Cap(league));
    K::Ground(*panel.tParts);
    for (int i = 0; i < AddOns::KINDS; i++)
        RefreshRow(panel, panel.aoRows[static_cast<std::size_t>(i)], static_cast<AddOn>(i));
}

void Hud::UpdateAddOnsTab() {
    KaijuPanel& panel = *kaiju;
    if (panel.asked >= 0 && uiNow - panel.askedAt >= KaijuPanel::AskFor) panel.asked = panel.aoShown = -1;
    if (!skinOpen || panel.tab != KaijuPanel::Tab::AddOns) return;
    if (panel.aoShown != AddOns::Changed || panel.aoPartsShown != Parts::Changed ||
        panel.aoCoinsShown != Coins::Changed || panel.aoGemsShown != Gems::Balance())
        RefreshAddOns(*this);
}

}  // namespace vantorel
