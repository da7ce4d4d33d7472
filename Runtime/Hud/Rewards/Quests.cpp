// Today's three quests.
#include "Runtime/Meta/Quests.h"

#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr float BAR = 70;  // units, of a full one

QuestCard& QuestsOf(Hud& hud) {
    if (!hud.quests) hud.quests = std::make_shared<QuestCard>();
    return *hud.quests;
}

static QuestCard::Row BuildRow(Hud& hud, Rect& panel, int i) {
    Rect& plate = Rect::Make("quest " + ToText(i), panel).Place(K::TL, K::TL, {22, -72 - 52 * i}, {436, 46});
    QuestCard::Row row;
    row.plate = &K::Img(plate, K::plate, K::White, true);
    row.text = &K::Fit(K::TxtAt(plate, "text", K::TL, {12, -7}, {244, 16}, hud.fTextB, 12.5f, K::Ink), 0.6f);
    row.reward =
        &DuelView::Shrinking(K::TxtAt(plate, "reward", K::TL, {12, -26}, {244, 12}, hud.fText, 9.5f, K::Money), 7.5f);
    row.fill = &K::Bar(plate, "bar", K::TL, {262, -20}, {BAR, 5});
    row.count = &K::TxtAt(plate, "count", K::TL, {262, -28}, {BAR, 12}, hud.fTextB, 9, K::InkDim);
    row.claim =
        &hud.Btn(plate, L::T("Claim"), K::TR, {-6, -6}, {84, 34}, hud.fBlack, 15, 4, [&hud, i] { QuestClaim(hud, i); });
    K::Primary(*row.claim);
    return row;
}

static void BuildQuests(Hud& hud) {
    QuestCard& card = QuestsOf(hud);
    Rect& panel = hud.Modal("quests", 0.86f, {480, 278});
    hud.questCard = panel.Parent();
    CardKick(hud, panel, 22, L::T("Today's quests"));
    CardTitle(hud, panel, 22, 400, L::T("Three to do"));
    for (int i = 0; i < Quests::COUNT; ++i) card.rows[static_cast<size_t>(i)] = BuildRow(hud, panel, i);
    card.foot = &K::Fit(K::TxtAt(panel, "foot", K::BL, {22, 24}, {324, 14}, hud.fText, 10, K::InkDim), 0.7f);
    CardClose(hud, panel, {-22, 14}, {100, 36}, [&hud] { hud.ShowQuests(false); });
}

static int MinutesLeft() { return static_cast<int>(Daily::Left().TotalMinutes()); }

static void RefreshQuests(QuestCard& card) {
    for (int i = 0; i < Quests::COUNT; ++i) {
        const QuestCard::Row& row = card.rows[static_cast<size_t>(i)];
        const Quests::Def& def = Quests::DefOf(Quests::Kind(i));
        const int have = Quests::Have(i);
        const bool claimed = Quests::Claimed(i), toClaim = Quests::Done(i) && !claimed;
        const std::string text = Quests::Text(i);
        row.text->text = claimed ? L::F("{0} <color=#6f838e>· done</color>", text) : text;
        row.reward->text = Quests::Reward(i);
        row.fill->size.x = BAR * std::clamp(static_cast<float>(have) / static_cast<float>(def.need), 0.0f, 1.0f);
        row.count->text = Format("{0:N0} / {1:N0}", have, def.need);
        row.claim->rect.active = toClaim;
        row.plate->color = toClaim ? LitPlate : K::White;
    }
    card.minuteShown = MinutesLeft();
    card.foot->text = L::F("New quests in {0} h {1} min · undone ones are simply replaced", card.minuteShown / 60,
                           card.minuteShown % 60);
    card.shown = Quests::Changed;  // a new day's draw has changed it, too
}

void Hud::ShowQuests(bool on) {
    if (on && !questCard) BuildQuests(*this);
    if (!questCard) return;
    questCard->active = on;
    if (!on) return;
    questCard->SetLast();
    RefreshQuests(*quests);
}

void Hud::UpdateQuests() {
    if (!quests) return;
    if (!reveal || !reveal->active) quests->pops.Update(uiDt);  // not behind a crate
    if (!questCard || !questCard->active) return;
    if (Quests::Changed != quests->shown || MinutesLeft() != quests->minuteShown) RefreshQuests(*quests);
}

void QuestClaim(Hud& hud, int i) {
    const Quests::Def& def = Quests::DefOf(Quests::Kind(i));
    const std::string paid = PopText(Quests::CoinsOf(def), def.parts, 0, Quests::XpOf(def));
    if (!Quests::Claim(i)) return;
    hud.sim.sound.Sfx("claim", 0.7f);
    Haptics::Impact(0.45f);
    RewardPop(hud, hud.quests->rows[static_cast<size_t>(i)].claim->rect, paid, true, 0, 24);
    RefreshQuests(*hud.quests);
}

}  // namespace vantorel
