// The five stats, which coins raise.
#include <algorithm>
#include <cctype>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/Rewards/GemShop.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static std::string Name(Stat stat) { return L::T(Upgrades::NAMES[static_cast<std::size_t>(stat)]); }

// "11.2%": what a level gives of ten times that.
static std::string Pc(float k, int level) { return Format("{0:0.#}%", k * 10 * Kit::Share(level) * 100); }

static std::string Effect(Stat stat, int level) {
    switch (stat) {
        case Stat::Speed:
            return L::F("+{0} walking speed", Pc(Kit::SPEED, level));
        case Stat::Power:
            return L::F("+{0} blow force, +{1} reach", Pc(Kit::FORCE, level), Pc(Kit::REACH, level));
        case Stat::Size:
            return L::F("+{0} body size", Pc(Kit::SIZE, level));
        case Stat::Armor:
            return L::F("-{0} damage taken", Pc(Kit::ARMOR, level));
        default:
            return L::F("+{0} breath time, +{1} beam", Pc(Kit::BREATH_TIME, level), Pc(Kit::BEAM, level));
    }
}

// What the new level brought.
void KaijuPanel::Bought(Stat stat, int before) {
    const int at = Upgrades::Level(stat);
    const bool perk = at == Kit::PERK1 || at == Kit::PERK2;
    if (perk) {
        std::string what = Perks::What(stat, at);
        if (!what.empty()) what[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(what[0])));
        toast->text = L::F("<size=125%>{0} {1}: {2}!</size>\n<color=#eef4f7>{3}.</color>", Name(stat), at,
                           Perks::Name(stat, at), what);
        sim.sound.Sfx("unlock", 0.8f);
    } else {
        toast->text = L::F("{0} {1} → {2}: {3} → {4}", Name(stat), before, at, Effect(stat, before), Effect(stat, at));
    }
    toast->color = perk ? Breath : Money;
    toastT = perk ? 5 : 3;
    sim.sound.Sfx("route", 0.5f);
    sim.kaiju.PowerUp(perk);
}

void KaijuPanel::Buy(Stat stat) {
    if (!hud.guard.FirstClick(upRows[static_cast<std::size_t>(stat)].buy->rect)) return;
    const int before = Upgrades::Level(stat);
    if (Upgrades::Buy(stat)) {
        Bought(stat, before);
    } else if (const int cost = Upgrades::NextCost(stat); cost > 0) {
        hud.gems.Open();
        hud.gems.SayPrice(L::F("{0}: {1:N0} coins", Name(stat), cost));
    }
    RefreshUpgrades();
}

void KaijuPanel::Earn(Stat stat) {
    if (!Upgrades::CanAd(stat) || Ads::Showing()) return;
    const int before = Upgrades::Level(stat);
    Ads::Rewarded("upgrade").Then(RectRef(card), [this, stat, before](bool earned) {
        if (earned && Upgrades::GrantByAd(stat)) Bought(stat, before);
        RefreshUpgrades();
    });
}

void KaijuPanel::BuildStat(Rect& page, int i) {
    UpRow& made = upRows[static_cast<std::size_t>(i)];
    const auto stat = static_cast<Stat>(i);
    Rect& row = Rect::Make("row", page).Place(TL, TL, {0, -60 - 42 * static_cast<float>(i)}, {404, 38});
    Img(row, plate, White, true);
    made.name = &TxtAt(row, "name", TL, {10, -6}, {150, 14}, hud.fTextB, 12, Ink);
    made.effect = &Fit(TxtAt(row, "effect", TL, {10, -22}, {252, 12}, hud.fText, 9, Money), 0.8f);
    for (std::size_t j = 0; j < made.pips.size(); j++) {
        Rect& pip = Rect::Make("pip", row).Place({0, 0.5f}, {0, 0.5f}, {166 + 10 * static_cast<float>(j), 6}, {8, 8});
        made.pips[j] = &Img(pip, white, Ink);
    }
    made.buy = &hud.Btn(row, "", TR, {-5, -5}, {66, 28}, hud.fTextB, 11, 0, [this, stat] { Buy(stat); });
    made.ad = &hud.Btn(row, L::T("Free"), TR, {-75, -5}, {58, 28}, hud.fTextB, 10, 0, [this, stat] { Earn(stat); });
    Plain(*made.ad, Breath);
    hud.BtnIcon(*made.ad, Ic::Ad, 13, Breath, 8);
    for (Button* button : {made.buy, made.ad}) LabelOf(*button)->upper = false;
}

static void RefreshRow(const KaijuPanel::UpRow& row, Stat stat, int level, int cap, bool adReady) {
    const int cost = Upgrades::NextCost(stat), next = Perks::Next(level);
    row.name->text = L::F("{0} <color=#a9bbc5>· level {1}</color>", Name(stat), level);
    row.effect->text =
        next < 1 ? Effect(stat, level)
                 : L::F("{0} <color=#a9bbc5>· at {1}: {2}</color>", Effect(stat, level), next, Perks::Name(stat, next));
    for (int j = 0; j < Kit::MAX; j++) {
        const bool counts = j < cap;
        row.pips[static_cast<std::size_t>(j)]->color =
            j < level ? K::Fade(K::Breath, counts ? 1 : 0.35f) : K::Fade(K::Ink, counts ? 0.2f : 0.07f);
    }
    const bool last = level >= Kit::MAX;
    K::LabelOf(*row.buy)->text = last ? L::T("Max") : Format("{0:N0}", cost);
    if (!last && Coins::Balance() >= cost)
        K::Primary(*row.buy);
    else
        K::Plain(*row.buy, K::InkFaint);
    row.buy->interactable = !last;
    row.ad->rect.active = adReady && Upgrades::CanAd(stat);
}

void KaijuPanel::BuildUpgradesTab() {
    Rect& page = Rect::Make("upgrades", *sheet).Place(TL, TL, {30, -50}, {404, 330});
    pages[0] = &page;
    hud.Lab(page, L::T("Your kaiju"), TL, {0, 0}, 200, 9);
    tName = &Below(TxtAt(page, "name", TL, {-1, -12}, {240, 36}, hud.fBlack, 34, Ink, "", 0.5f));
    tPower = &TxtAt(page, "power", TR, {0, -14}, {160, 26}, hud.fBlack, L::CJK() ? 20 : 24, Money, "", 0.5f);
    tCap = &Fit(TxtAt(page, "cap", TR, {0, -40}, {240, 12}, hud.fText, 9, InkDim), 0.7f);
    tPower->material = hud.matShadow;
    tCap->material = hud.matText;
    for (int i = 0; i < Kit::TRACKS; i++) BuildStat(page, i);
    toast = &TxtAt(page, "toast", TL, {108, -284}, {296, 44}, hud.fXBold, 12.5f, Money, "", 0, false, true);
    toast->align = Align::Left;
    toast->material = hud.matCallout;
    toast->autoSize = true;
    toast->smallest = 9;
    page.active = false;
}

void KaijuPanel::RefreshUpgrades() {
    upShown = Upgrades::Changed;
    const Kit kit = Upgrades::Current();
    const int league = Duel::League(), cap = Duel::Cap(league), weak = Duel::ShortFor();
    tName->text = L::T(Skins::Worn().name);
    tPower->text = L::F("Power {0}", kit.Power() + AddOns::Current().Power());
    tCap->text = weak < 1 ? L::F("{0} counts each level up to {1}", Duel::LeagueName(league), cap)
                          : L::F("{0} needs Power {1} (yours there: {2})", Duel::LeagueName(weak), Duel::Need(weak),
                                 Duel::MyPower(weak));
    tCap->color = weak < 1 ? InkDim : Money;
    Ground(*tCap);
    const bool adReady = Ads::RewardedReadyFor("upgrade");
    for (std::size_t i = 0; i < upRows.size(); i++) {
        const auto stat = static_cast<Stat>(i);
        RefreshRow(upRows[i], stat, kit[stat], cap, adReady);
    }
}

}  // namespace vantorel
