#include "Runtime/Hud/Duel/PromotionCard.h"

#include <algorithm>
#include <vector>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

static std::string SeasonLine(int league) {
    const auto i = static_cast<size_t>(std::clamp(league, 0, 5)), j = static_cast<size_t>(std::clamp(league - 1, 0, 5));
    const int gems = Season::REWARD_GEMS[i], coins = Season::REWARD_COINS[i];
    const bool better = Season::REWARD_CHEST[i] != Season::REWARD_CHEST[j] || gems > Season::REWARD_GEMS[j] ||
                        coins > Season::REWARD_COINS[j];
    if (!better) return {};
    const std::string crate = L::T(Chests::NAMES[static_cast<size_t>(Season::REWARD_CHEST[i])]);
    if (gems > 0 && coins > 0) return L::F("At the season's end: a {0}, {1} gems, {2:N0} coins", crate, gems, coins);
    if (gems > 0) return L::F("At the season's end: a {0}, {1} gems", crate, gems);
    if (coins > 0) return L::F("At the season's end: a {0}, {1:N0} coins", crate, coins);
    return L::F("At the season's end: a {0}", crate);
}

static std::vector<std::string> PromotionLines(int lg, int slotOpened, const SkinDef* way,
                                               const Duel::FirstReach& first) {
    std::vector<std::string> lines;
    if (way)
        lines.push_back(L::F("<color=#7df0ff>Earned: {0}, {1}'s kaiju. Wear it from the Kaiju card</color>",
                             L::T(way->name), Duel::LeagueName(way->league)));
    if (first.any)
        lines.push_back(L::F("<color=#7df0ff>First time here: a {0} ({1:N0} coins, {2} parts) and {3} gems</color>",
                             L::T(Chests::NAMES[static_cast<size_t>(std::max(0, first.crate.kind))]),
                             first.crate.coins + first.coins, first.crate.parts, first.gems));
    lines.push_back(L::F("A win pays {0:N0} coins (was {1:N0})", Duel::Pay(lg), Duel::Pay(lg - 1)));
    if (Duel::Cap(lg - 1) < Duel::Cap(lg))
        lines.push_back(
            L::F("Your upgrades count up to level {0} in duels (was {1})", Duel::Cap(lg), Duel::Cap(lg - 1)));
    if (slotOpened > 0) lines.push_back(L::F("Add-on slot {0} is open: wear another add-on", slotOpened));
    if (std::string season = SeasonLine(lg); !season.empty()) lines.push_back(season);
    lines.push_back(L::T("It's yours till the season ends, win or lose"));
    if (lg + 1 < LeagueStrip::LEAGUES && Duel::Need(lg + 1) > 0)
        lines.push_back(L::F("Next, {0}: {1:N0} RP and Power {2} (yours: {3})", Duel::LeagueName(lg + 1),
                             Duel::LeagueRP(lg + 1), Duel::Need(lg + 1), Duel::MyPower(lg + 1)));
    return lines;
}

void PromotionCard::Build() {
    Rect& panel = hud.cards.Modal("promotion", 0.88f, {450, 316});
    card = panel.Parent();
    Icon(panel, Ic::Podium, 58, Breath, TL, {54, -62}, false);
    auto text = [&](const char* name, Vec2 pos, Vec2 size, const FontRef& font, float em) -> Label& {
        return DuelView::Shrinking(Txt(Rect::Make(name, panel).Place(TL, TL, pos, size), font, em, Ink), 0.6f * em);
    };
    Label& kick = text("kick", {104, -18}, {320, 13}, hud.fType, 9.5f);
    kick.text = L::T("Promoted");
    kick.color = Breath;
    kick.upper = true;
    tName = &text("name", {103, -32}, {330, 36}, hud.fBlack, 30);
    strip = LeagueStrip::Build(panel, {105, -72}, 236, 6, true);
    tLines = &text("lines", {104, -88}, {326, 164}, hud.fTextB, 12.5f);
    tLines->wrap = true;
    tLines->lineSpacing = 10;
    CardGreat(hud, panel, L::T("Great"), 120, [this] { Close(); });
    Button& leagues = hud.Btn(panel, L::T("All leagues"), BR, {-152, 18}, {128, 42}, hud.fXBold, 15, 6,
                              [this] { DuelWays::Press(hud, DuelPress::Leagues); });
    Plain(leagues, Ink);
}

void PromotionCard::Show(int league, int slotOpened) {
    if (!card) Build();
    const Duel::Outcome& o = Duel::LastOutcome;
    tName->text = Duel::LeagueName(league);
    LeagueStrip::Set(strip, league, 0);
    tLines->text.clear();
    for (const std::string& line : PromotionLines(league, slotOpened, o.earnedWay, o.first))
        tLines->text += (tLines->text.empty() ? "" : "\n") + line;
    Raise();
    sim.sound.Sfx("unlock", 0.9f);
    sim.kaiju.Roar(0.8f, 1.05f);
    Haptics::Impact(0.7f);
}

}  // namespace vantorel
