#include "Runtime/Hud/Duel/DuelNews.h"

#include <algorithm>
#include <cmath>

#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

void DuelNews::Build(Rect& top) {
    rect = &Rect::Make("news", top).Place(TC, TC, {0, -82}, {200, 20});
    rect->alpha = 0;
    Img(*rect, white, Fade(GlassC, DarkA(0.7f)));
    Rect& line = Rect::Make("t", *rect);
    line.Stretch();
    tLine = &Txt(line, hud.fXBold, 12.5f, DuelView::RivalC, "", Align::Center);
}

void DuelNews::Reset() {
    told = {};
    left = 0;
}

void DuelNews::Say(const std::string& text, const Color& c, float seconds, int priority, const char* sfx) {
    if (left > 0.5f && priority < rank) return;
    tLine->text = text;
    tLine->color = c;
    left = seconds;
    rank = priority;
    rect->size.x = tLine->PreferredWidth() + 20;
    if (sfx) sim.sound.Sfx(sfx, 0.55f);
}

// Add-ons and growth.
void DuelNews::TellDeeds(const DuelRec& rival, const std::string& who) {
    static constexpr const char* FIRED[] = {L::N("{0} fired Spine rockets"), L::N("{0} let out a Shock roar"),
                                            L::N("{0} pounded a Quake stomp"), L::N("{0} healed with Regrowth")};
    for (; told.addOn < rival.addonEvs.size() && rival.addonEvs[told.addOn].tr <= sim.duel.duelTr; told.addOn++)
        if (const int kind = rival.addonEvs[told.addOn].kind; kind < 4)
            Say(L::F(FIRED[kind], who), DuelView::RivalC, 1.8f, 1, "warn");
    for (; told.key < rival.keys.size() && rival.keys[told.key].gt <= sim.G.t; told.key++) {
        const int tier = std::clamp(rival.keys[told.key].tier, 0, static_cast<int>(Sim::ROMAN.size()) - 1);
        if (told.tier >= 0 && tier > told.tier)
            Say(L::F("{0} grew to size {1}", who, Sim::ROMAN[tier]), DuelView::RivalC, 1.8f, 1, "warn");
        told.tier = tier;
    }
}

void DuelNews::TellLead(double you, double theirs, const std::string& who) {
    if (std::max(you, theirs) <= 2e6) return;
    const int side = you > 1.03 * theirs ? 1 : theirs > 1.03 * you ? -1 : told.lead;
    const int before = std::exchange(told.lead, side);
    if (side == before || before == 0 || hud.uiNow - told.leadSaidAt < 4) return;
    told.leadSaidAt = hud.uiNow;
    if (side > 0)
        Say(L::T("You took the lead!"), Breath, 2, 2, "leadup");
    else
        Say(L::F("{0} took the lead!", who), Alarm, 2, 2, "leaddown");
}

void DuelNews::Tell(const DuelRec* rival, double you, double theirs) {
    if (rival) {
        const std::string who = DuelView::RivalIsOwn() ? L::T("Your last run") : L::T("Rival");
        TellDeeds(*rival, who);
        if (!told.rivalDown && rival->died && rival->deathT >= 0 && rival->deathT <= sim.duel.duelTr) {
            told.rivalDown = true;
            const std::string goal = Score::VantText(Score::VantOf(rival->score));
            const std::string text = sim.duel.Replaying() ? L::F("{0} down!", who)  // nobody plays who could use advice
                                     : you > theirs       ? L::F("{0} down! You're ahead: hold on", who)
                                                          : L::F("{0} down! Beat M {1} to win", who, goal);
            Say(text, Ink, 3.2f, 3, "siren");
        }
        TellLead(you, theirs, who);
        const float rest = Duel::LENGTH - sim.G.t;
        if (!told.neckSaid && std::min(you, theirs) > 1e6 && rest > 1 && rest <= 10 &&
            std::abs(Score::VantorelOf(you) - Score::VantorelOf(theirs)) < 0.2) {
            told.neckSaid = true;
            Say(L::T("Neck and neck!"), Ink, 2, 2, "whoosh");
        }
    }
    left -= hud.uiDt;
    rect->alpha = std::clamp(left / 0.4f, 0.0f, 1.0f);
}

void DuelNews::BestMomentPace() {
    constexpr float BEST = 9;  // seconds at normal speed
    const float clock = sim.duel.duelTr;
    if (Duel::ReplayBest < 0 || sim.G.state != GS::Play) return;
    if (!told.paceIn && clock >= Duel::ReplayBest) {
        told.paceIn = true;
        Duel::ReplaySpeed = 1;
        Say(L::T("Their best moment"), Ink, 3, 3, "whoosh");
    } else if (!told.paceOut && clock >= Duel::ReplayBest + BEST) {
        told.paceOut = true;
        Duel::ReplaySpeed = 2;
    }
}

}  // namespace vantorel
