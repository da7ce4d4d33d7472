// What a season's end brought.
#include <optional>

#include "Runtime/App/L.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/SeasonCard.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Season.h"

namespace vantorel {

void SeasonCard::Build() {
    Rect& panel = hud.cards.Modal("season over", 0.88f, {440, 210});
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("A new season"));
    head = &CardTitle(hud, panel, 22, 396, "", 26);
    sub = &Fit(TxtAt(panel, "sub", TL, {22, -72}, {396, 32}, hud.fText, 11, InkDim, "", 0, false, true), 0.7f);
    reward = &Fit(TxtAt(panel, "reward", TL, {22, -112}, {396, 36}, hud.fXBold, 14, Money, "", 0, false, true), 0.7f);
    CardGreat(hud, panel, L::T("Collect"), 130, [this] { Close(); });
}

static std::string OverText(const Season::Settled& over) {
    return L::Sentences(
        {over.peak < 0 ? L::T("No duels last season.") : L::F("You reached {0}.", Duel::LeagueName(over.peak)),
         over.rpBefore == over.rpAfter
             ? ""
             : L::F("Rampage Points come back part way for the new season: {0} → {1}.", over.rpBefore, over.rpAfter),
         Season::PassFirst() ? L::F("Your first pass goes on: {0}.", Season::PassLeftText())
                             : L::T("The pass starts again.")});
}

static std::string OverReward(const Season::Settled& over) {
    std::string words;
    auto add = [&](const std::string& more) { words += (words.empty() ? "" : " · ") + more; };
    if (over.chest && over.contents.kind >= 0)
        add(L::F("{0}: +{1:N0} coins, {2} parts", L::T(Chests::NAMES[static_cast<size_t>(over.contents.kind)]),
                 over.contents.coins, over.contents.parts));
    if (over.coins > 0) add(L::F("+{0:N0} coins", over.coins));
    if (over.gems > 0) add(L::F("+{0} gems", over.gems));
    return words.empty() ? "" : L::F("Season reward: {0}", words);
}

void SeasonCard::MaybeOpen() {
    if (!Season::Last || !hud.At(Menu::Hub)) return;
    const Season::Settled over = *std::exchange(Season::Last, std::nullopt);
    if (!card) Build();
    head->text = L::F("{0} is over", Season::Name(over.season));
    sub->text = OverText(over);
    reward->text = OverReward(over);
    Raise();
}

}  // namespace vantorel
