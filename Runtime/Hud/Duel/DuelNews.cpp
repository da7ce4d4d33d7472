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

void DuelNews::Say(Hud& hud, const std::string& text, const Color& c, float seconds, int priority, const char* sfx) {
    if (hud.duel.newsT > 0.5f && priority < hud.duel.newsPrio) return;
    hud.duel.tNews->text = text;
    hud.duel.tNews->color = c;
    hud.duel.newsT = seconds;
    hud.duel.newsPrio = priority;
    hud.duel.newsPlate->size.x = hud.duel.tNews->PreferredWidth() + 20;
    if (sfx) hud.sim.sound.Sfx(sfx, 0.55f);
}

// Add-ons and growth.
static void TellDeeds(Hud& hud, const DuelRec& rival, const std::string& who) {
    static constexpr const char* FIRED[] = {L::N("{0} fired Spine rockets"), L::N("{0} let out a Shock roar"),
                                            L::N("{0} pounded a Quake stomp"), L::N("{0} healed with Regrowth")};
    DuelView::News& news = hud.duel.news;
    for (; news.addOn < rival.addonEvs.size() && rival.addonEvs[news.addOn].tr <= hud.sim.duel.duelTr; news.addOn++)
        if (const int kind = rival.addonEvs[news.addOn].kind; kind < 4)
            DuelNews::Say(hud, L::F(FIRED[kind], who), DuelView::RivalC, 1.8f, 1, "warn");
    for (; news.key < rival.keys.size() && rival.keys[news.key].gt <= hud.sim.G.t; news.key++) {
        const int tier = std::clamp(rival.keys[news.key].tier, 0, static_cast<int>(Sim::ROMAN.size()) - 1);
        if (news.tier >= 0 && tier > news.tier)
            DuelNews::Say(hud, L::F("{0} grew to size {1}", who, Sim::ROMAN[tier]), DuelView::RivalC, 1.8f, 1, "warn");
        news.tier = tier;
    }
}

static void TellLead(Hud& hud, double you, double theirs, const std::string& who) {
    if (std::max(you, theirs) <= 2e6) return;
    DuelView::News& news = hud.duel.news;
    const int side = you > 1.03 * theirs ? 1 : theirs > 1.03 * you ? -1 : news.lead;
    const int before = std::exchange(news.lead, side);
    if (side == before || before == 0 || hud.uiNow - news.leadSaidAt < 4) return;
    news.leadSaidAt = hud.uiNow;
    if (side > 0)
        DuelNews::Say(hud, L::T("You took the lead!"), HudKit::Breath, 2, 2, "leadup");
    else
        DuelNews::Say(hud, L::F("{0} took the lead!", who), HudKit::Alarm, 2, 2, "leaddown");
}

void DuelNews::Tell(Hud& hud, const DuelRec* rival, double you, double theirs) {
    const Sim& sim = hud.sim;
    DuelView::News& news = hud.duel.news;
    if (rival) {
        const std::string who = DuelView::RivalIsOwn() ? L::T("Your last run") : L::T("Rival");
        TellDeeds(hud, *rival, who);
        if (!news.rivalDown && rival->died && rival->deathT >= 0 && rival->deathT <= sim.duel.duelTr) {
            news.rivalDown = true;
            const std::string goal = Score::VantText(Score::VantOf(rival->score));
            const std::string text = sim.duel.Replaying() ? L::F("{0} down!", who)  // nobody plays who could use advice
                                     : you > theirs       ? L::F("{0} down! You're ahead: hold on", who)
                                                          : L::F("{0} down! Beat M {1} to win", who, goal);
            Say(hud, text, HudKit::Ink, 3.2f, 3, "siren");
        }
        TellLead(hud, you, theirs, who);
        const float left = Duel::LENGTH - sim.G.t;
        if (!news.neckSaid && std::min(you, theirs) > 1e6 && left > 1 && left <= 10 &&
            std::abs(Score::VantorelOf(you) - Score::VantorelOf(theirs)) < 0.2) {
            news.neckSaid = true;
            Say(hud, L::T("Neck and neck!"), HudKit::Ink, 2, 2, "whoosh");
        }
    }
    hud.duel.newsT -= hud.uiDt;
    hud.duel.newsPlate->alpha = std::clamp(hud.duel.newsT / 0.4f, 0.0f, 1.0f);
}

void DuelNews::BestMomentPace(Hud& hud) {
    constexpr float BEST = 9;  // seconds at normal speed
    const float clock = hud.sim.duel.duelTr;
    if (Duel::ReplayBest < 0 || hud.sim.G.state != GS::Play) return;
    DuelView::News& news = hud.duel.news;
    if (!news.paceIn && clock >= Duel::ReplayBest) {
        news.paceIn = true;
        Duel::ReplaySpeed = 1;
        Say(hud, L::T("Their best moment"), HudKit::Ink, 3, 3, "whoosh");
    } else if (!news.paceOut && clock >= Duel::ReplayBest + BEST) {
        news.paceOut = true;
        Duel::ReplaySpeed = 2;
    }
}

}  // namespace vantorel
