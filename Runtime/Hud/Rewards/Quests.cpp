// Today's three quests.
#include "Runtime/Meta/Quests.h"

#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kit/CardParts.h"
#include "Runtime/Hud/Rewards/QuestCard.h"
#include "Runtime/Hud/Rewards/RewardPops.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

using K = HudKit;

static constexpr float BAR = 70;  // units, of a full one

QuestCard::Row QuestCard::BuildRow(Rect& panel, int i) {
    Rect& plate = Rect::Make("quest " + ToText(i), panel).Place(TL, TL, {22, -72 - 52 * i}, {436, 46});
    Row row;
    row.plate = &Img(plate, K::plate, White, true);
    row.text = &Fit(TxtAt(plate, "text", TL, {12, -7}, {244, 16}, hud.fTextB, 12.5f, Ink), 0.6f);
    row.reward = &DuelView::Shrinking(TxtAt(plate, "reward", TL, {12, -26}, {244, 12}, hud.fText, 9.5f, Money), 7.5f);
    row.fill = &Bar(plate, "bar", TL, {262, -20}, {BAR, 5});
    row.count = &TxtAt(plate, "count", TL, {262, -28}, {BAR, 12}, hud.fTextB, 9, InkDim);
    row.claim = &hud.Btn(plate, L::T("Claim"), TR, {-6, -6}, {84, 34}, hud.fBlack, 15, 4, [this, i] { Claim(i); });
    Primary(*row.claim);
    return row;
}

void QuestCard::Build() {
    Rect& panel = hud.cards.Modal("quests", 0.86f, {480, 278});
    card = panel.Parent();
    CardKick(hud, panel, 22, L::T("Today's quests"));
    CardTitle(hud, panel, 22, 400, L::T("Three to do"));
    for (int i = 0; i < Quests::COUNT; ++i) rows[static_cast<size_t>(i)] = BuildRow(panel, i);
    foot = &Fit(TxtAt(panel, "foot", BL, {22, 24}, {324, 14}, hud.fText, 10, InkDim), 0.7f);
    CardClose(hud, panel, {-22, 14}, {100, 36}, [this] { Close(); });
}

static int MinutesLeft() { return static_cast<int>(Daily::Left().TotalMinutes()); }

void QuestCard::Refresh() {
    for (int i = 0; i < Quests::COUNT; ++i) {
        const Row& row = rows[static_cast<size_t>(i)];
        const Quests::Def& def = Quests::DefOf(Quests::Kind(i));
        const int have = Quests::Have(i);
        const bool claimed = Quests::Claimed(i), toClaim = Quests::Done(i) && !claimed;
        const std::string text = Quests::Text(i);
        row.text->text = claimed ? L::F("{0} <color=#6f838e>· done</color>", text) : text;
        row.reward->text = Quests::Reward(i);
        row.fill->size.x = BAR * std::clamp(static_cast<float>(have) / static_cast<float>(def.need), 0.0f, 1.0f);
        row.count->text = Format("{0:N0} / {1:N0}", have, def.need);
        row.claim->rect.active = toClaim;
        row.plate->color = toClaim ? LitPlate : White;
    }
    minuteShown = MinutesLeft();
    foot->text =
        L::F("New quests in {0} h {1} min · undone ones are simply replaced", minuteShown / 60, minuteShown % 60);
    shown = Quests::Changed;  // a new day's draw has changed it, too
}

void QuestCard::Open() {
    if (!card) Build();
    Raise();
    Refresh();
}

void QuestCard::Update() {
    if (!IsOpen()) return;
    if (Quests::Changed != shown || MinutesLeft() != minuteShown) Refresh();
}

void QuestCard::Claim(int i) {
    const Quests::Def& def = Quests::DefOf(Quests::Kind(i));
    const std::string paid = PopText(Quests::CoinsOf(def), def.parts, 0, Quests::XpOf(def));
    if (!Quests::Claim(i)) return;
    sim.sound.Sfx("claim", 0.7f);
    Haptics::Impact(0.45f);
    hud.pops.Rise(rows[static_cast<size_t>(i)].claim->rect, paid, true, 0, 24);
    Refresh();
}

}  // namespace vantorel
