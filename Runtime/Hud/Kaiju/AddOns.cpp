// The five add-ons: unlocked and raised with parts and coins, two of them worn.
#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;
using Show = Gear::GearShowKind;

constexpr float BAR_WIDTH = 40;

static std::string Name(AddOn a) { return L::T(AddOns::NAMES[static_cast<std::size_t>(a)]); }

// The rockets on the kaiju's back before a tap, so that the launcher's show can tell what changed.
struct KaijuPanel::WornRockets {
    int level = AddOns::Current().Of(AddOn::Rockets);
    int Count() const { return Gear::RocketCount(level); }
};

void KaijuPanel::ShowLauncher(const WornRockets& before, bool levelled) {
    const WornRockets now;
    if (now.level > 0 && before.level == 0)
        sim.gear.BeginGearShow(Gear::GearShowPending() ? Show::Full : Show::Short, 0);
    else if (now.level == 0 && before.level > 0 && sim.gear.GearShowing())
        sim.gear.BeginGearShow(Show::Off, before.Count());
    else if (levelled && now.level > 0 && before.Count() < now.Count())
        sim.gear.BeginGearShow(Show::Slots, before.Count());
}

void KaijuPanel::WearAddOn(AddOn a, int slot) {
    if (!AddOns::Unlocked(a) || !AddOns::SlotOpen(slot)) return;
    const WornRockets before;
    if (AddOns::Worn(slot) == static_cast<int>(a))
        AddOns::TakeOff(slot);
    else
        AddOns::Wear(slot, a);
    sim.sound.Sfx("route", 0.4f);
    RefreshAddOns();
    ShowLauncher(before, false);
}

void KaijuPanel::Cheer() {
    sim.sound.Sfx("route", 0.5f);
    sim.kaiju.Roar(0.7f, 1.1f);
    Haptics::Impact(0.5f);
}

void KaijuPanel::BuyWithGems(AddOn a) {
    const int price = AddOns::PriceGems(a);
    const bool again = asked == static_cast<int>(a) && hud.uiNow - askedAt < ASK_FOR;
    asked = -1;
    if (Gems::Balance() < price) {
        hud.gems.Open();
        hud.gems.SayPrice(L::F("{0}: {1} gems", Name(a), price));
    } else if (!again) {
        asked = static_cast<int>(a);
        askedAt = hud.uiNow;
    } else if (AddOns::BuyWithGems(a)) {
        Cheer();
    }
}

void KaijuPanel::LevelUp(AddOn a) {
    if (!hud.guard.FirstClick(aoRows[static_cast<std::size_t>(a)].level->rect)) return;
    const WornRockets before;
    if (AddOns::Premium(a) && !AddOns::Unlocked(a)) {
        BuyWithGems(a);
    } else if (AddOns::LevelUp(a)) {
        Cheer();
        ShowLauncher(before, a == AddOn::Rockets);
    } else if (const AddOns::Cost cost = AddOns::NextCost(a); cost.parts > 0) {
        hud.gems.Open();
        hud.gems.SayPrice(Parts::Count() < cost.parts ? L::F("{0}: {1} parts", Name(a), cost.parts)
                                                      : L::F("{0}: {1:N0} coins", Name(a), cost.coins));
    }
    RefreshAddOns();
}

void KaijuPanel::BuildSlot(Rect& page, int n) {
    Slot& made = slots[static_cast<std::size_t>(n)];
    Rect& slot = Rect::Make("slot", page).Place(TL, TL, {206 * static_cast<float>(n), -14}, {198, 30});
    made.plate = &Img(slot, plate, White, true);
    TxtAt(slot, "n", TL, {10, -4}, {60, 10}, hud.fType, 7.5f, Kick, L::F("Slot {0}", n + 1), 4, true);
    made.text = &Fit(TxtAt(slot, "t", TL, {10, -14}, {184, 14}, hud.fTextB, 11, Ink), 0.6f);
}

void KaijuPanel::BuildAddOn(Rect& page, int i) {
    AoRow& made = aoRows[static_cast<std::size_t>(i)];
    const auto a = static_cast<AddOn>(i);
    Rect& row = Rect::Make("row", page).Place(TL, TL, {0, -62 - 41 * static_cast<float>(i)}, {404, 39});
    Img(row, plate, White, true);
    made.icon = Icon(row, AddOnIcon(a), 24, Ink, TL, {20.5f, -19.5f}, false).icon;
    made.name = &Fit(TxtAt(row, "name", TL, {44, -3}, {170, 14}, hud.fTextB, 12, Ink), 0.7f);
    made.effect =
        &Fit(TxtAt(row, "effect", TL, {44, -16.5f}, {172, 21}, hud.fText, 8.5f, Money, "", 0, false, true), 0.7f);
    made.bar = &Bar(row, "bar", TL, {220, -12}, {BAR_WIDTH, 4});
    made.parts = &TxtAt(row, "parts", TL, {220, -18}, {44, 12}, hud.fTextB, 8.5f, InkDim);
    for (int s = 0; s < Loadout::SLOTS; s++)
        made.wear[static_cast<std::size_t>(s)] =
            &hud.Btn(row, ToText(s + 1), TR, {-110 + 26 * static_cast<float>(s), -6}, {24, 26}, hud.fXBold, 11, 0,
                     [this, a, s] { WearAddOn(a, s); });
    made.level = &hud.Btn(row, "", TR, {-5, -4}, {76, 31}, hud.fTextB, 9.5f, 0, [this, a] { LevelUp(a); });
    Label& label = *LabelOf(*made.level);
    label.upper = false;
    label.wrap = true;
    label.lineSpacing = -8;
}

static void RefreshSlot(const KaijuPanel::Slot& slot, int s) {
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

std::string KaijuPanel::LevelText(AddOn a, int level, const AddOns::Cost& cost) const {
    if (level >= AddOns::MAX) return L::T("Max");
    if (level > 0) return L::F("Level {0}\n<size=8>{1} parts · {2:N0}</size>", level + 1, cost.parts, cost.coins);
    if (!AddOns::Premium(a)) return L::F("Unlock\n<size=8>{0} parts</size>", cost.parts);
    if (asked == static_cast<int>(a)) return L::F("Buy?\n<size=8>{0} gems</size>", AddOns::PriceGems(a));
    return L::F("Get\n<size=8>{0} gems</size>", AddOns::PriceGems(a));
}

static void RefreshWear(const Button& b, AddOn a, int slot) {
    b.rect.active = AddOns::Unlocked(a);
    const bool open = AddOns::SlotOpen(slot);
    if (AddOns::Worn(slot) == static_cast<int>(a))
        K::Primary(b);
    else
        K::Plain(b, open ? K::InkDim : K::InkFaint);
}

void KaijuPanel::RefreshAddOn(const AoRow& row, AddOn a) const {
    const int level = AddOns::Level(a), have = Parts::Count();
    const AddOns::Cost cost = AddOns::NextCost(a);
    const bool locked = level < 1, sold = locked && AddOns::Premium(a);

    row.name->text = sold     ? L::F("{0} <color=#6f838e>· premium</color>", Name(a))
                     : locked ? L::F("{0} <color=#6f838e>· locked</color>", Name(a))
                              : L::F("{0} <color=#a9bbc5>· level {1}</color>", Name(a), level);
    row.effect->text = locked ? L::F("At level 1: {0}", EffectOf(a, 1)) : EffectOf(a, level);
    row.effect->rect.size.x = sold ? 250 : 172;
    row.icon->color = locked ? InkDim : Ink;

    row.bar->Parent()->active = !sold;
    const float share = static_cast<float>(have) / static_cast<float>(std::max(cost.parts, 1));
    row.bar->size.x = cost.parts > 0 ? BAR_WIDTH * std::min(share, 1.0f) : BAR_WIDTH;
    row.parts->text = sold || cost.parts < 1 ? "" : Format("{0}/{1}", have, cost.parts);

    LabelOf(*row.level)->text = LevelText(a, level, cost);
    if (sold ? Gems::Balance() >= AddOns::PriceGems(a) : AddOns::CanLevel(a))
        Primary(*row.level);
    else
        Plain(*row.level, InkFaint);
    row.level->interactable = level < AddOns::MAX;

    for (int s = 0; s < Loadout::SLOTS; s++) {
        Button& wear = *row.wear[static_cast<std::size_t>(s)];
        RefreshWear(wear, a, s);
        wear.interactable = AddOns::SlotOpen(s);
    }
}

std::string KaijuPanel::EffectOf(AddOn a, int level) {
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

void KaijuPanel::BuildAddOnsTab() {
    Rect& page = Rect::Make("add-ons", *sheet).Place(TL, TL, {30, -50}, {404, 330});
    pages[1] = &page;
    hud.Lab(page, L::T("Add-ons"), TL, {0, 0}, 200, 9);
    for (int n = 0; n < Loadout::SLOTS; n++) BuildSlot(page, n);
    Rect& parts = Rect::Make("parts", page).Place(TL, TL, {0, -47}, {404, 14});
    parts.SetFirst();
    Icon(parts, Ic::Parts, 12, Breath, {0, 0.5f}, {6, 0}, false);
    tParts = &Fit(TxtAt(parts, "t", {0, 0.5f}, {16, 0}, {388, 14}, hud.fText, 9, InkDim), 0.7f);
    for (int i = 0; i < AddOns::KINDS; i++) BuildAddOn(page, i);
    page.active = false;
}

void KaijuPanel::RefreshAddOns() {
    aoShown = AddOns::Changed;
    aoPartsShown = Parts::Changed;
    aoCoinsShown = Coins::Changed;
    aoGemsShown = Gems::Balance();
    for (int s = 0; s < Loadout::SLOTS; s++) RefreshSlot(slots[static_cast<std::size_t>(s)], s);
    const int league = Duel::League();
    tParts->text = L::P(
        Parts::Count(),
        "<color=#7df0ff><b>{0:N0} part</b></color>, for any add-on's unlock or level · {1} counts levels up to {2}",
        "<color=#7df0ff><b>{0:N0} parts</b></color>, for any add-on's unlock or level · {1} counts levels up to {2}",
        Duel::LeagueName(league), Duel::Cap(league));
    Ground(*tParts);
    for (int i = 0; i < AddOns::KINDS; i++) RefreshAddOn(aoRows[static_cast<std::size_t>(i)], static_cast<AddOn>(i));
}

void KaijuPanel::UpdateAddOns() {
    if (asked >= 0 && hud.uiNow - askedAt >= ASK_FOR) asked = aoShown = -1;
    if (!hud.At(Menu::Kaiju) || tab != Tab::AddOns) return;
    if (aoShown != AddOns::Changed || aoPartsShown != Parts::Changed || aoCoinsShown != Coins::Changed ||
        aoGemsShown != Gems::Balance())
        RefreshAddOns();
}

}  // namespace vantorel
