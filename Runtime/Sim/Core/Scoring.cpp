// What the player gets for destruction, and how the simulation speaks: score, callouts, banners, shakes, tips.
#include <algorithm>
#include <cmath>

#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Bosses/Bosses.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Haptics.h"
#include "Runtime/Sim/Fx/Juice.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

float Sim::VantOf(double dollars) { return Score::VantOf(dollars); }
std::string Sim::Money(double dollars) { return Score::Money(dollars); }
int Sim::Hundredths(float score) { return Score::Hundredths(score); }
std::string Sim::VantText(float score) { return Score::VantText(score); }
std::string Sim::TargetText(float target) { return Score::TargetText(target); }
bool Sim::Reached(float score, float target) { return Score::Reached(score, target); }

float Sim::AddDamage(float v) {
    if (G.state != GS::Play || duel.duelPlay) return 0;
    constexpr float WINDOW = 2.2f;
    constexpr float HITS = 30;  // for the next quarter of the multiplier
    G.comboT = WINDOW;
    G.combo++;
    G.mult = 1 + std::min(2.0f, 0.25f * std::floor(G.combo / HITS));
    const float added = G.mult * v * powers.ScoreMul();
    G.damage += added;
    G.xp += G.mult * v * city.def.grow / std::pow(M.S, 1.2f);  // the bigger, the harder
    return added;
}

// It is no hit of a combo, but keeps one up.
void Sim::AddCarved(float v) {
    if (G.state != GS::Play) return;
    constexpr float HOLD = 1.2f;
    G.damage += v * G.mult;
    if (G.combo > 0) G.comboT = std::max(G.comboT, HOLD);
}

// --- Callouts and banners -------------------------------------------------------------------------------------------

// What a recording says in English, in the language of the one who watches: the text before a sum may be made of two.
static std::string Retold(const std::string& text) {
    if (std::string whole = L::T(text); whole != text) return whole;
    if (const size_t end = std::min(text.find(" ×"), text.find(" <em>")); end < text.size())
        return Retold(text.substr(0, end)) + text.substr(end);
    for (const std::string_view made :
         {L::N("{0} down"), L::N("{0} destroyed"), L::N("Size {0}"), L::N("{0:0} seconds")}) {
        const std::string_view before = made.substr(0, made.find('{')), after = made.substr(made.find('}') + 1);
        if (text.size() > before.size() + after.size() && text.starts_with(before) && text.ends_with(after))
            return L::F(made, L::T(text.substr(before.size(), text.size() - before.size() - after.size())));
    }
    return text;
}

// Recordings keep the English texts.
void Sim::Callout(const std::string& text, const Vec3& p, const std::string& cls) {
    if (G.state != GS::Play) return;
    if (duel.duelPlay) {
        if (duel.replayVoice) OnCallout(Retold(text), p, cls);
        return;
    }
    if (duel.duelRec && L::Lang == "en") duel.duelRec->callouts.push_back({duel.duelTr, text, cls, p});
    OnCallout(text, p, cls);
}

void Sim::Banner(const std::string& l1, const std::string& l2) {
    if (duel.duelPlay) {
        if (duel.replayVoice) OnBanner(Retold(l1), Retold(l2));
        return;
    }
    if (duel.duelRec && L::Lang == "en") duel.duelRec->banners.push_back({duel.duelTr, l1, l2, Vec3(0)});
    OnBanner(l1, l2);
}

void Sim::CalloutTally(const std::string& label, double money, const Vec3& p, const std::string& cls) {
    if (G.state != GS::Play) return;
    auto tally = std::find_if(tallies.begin(), tallies.end(), [&](const Tally& t) { return t.label == label; });
    if (tally == tallies.end()) tally = tallies.insert(tally, {.label = label, .cls = cls, .p = p});
    tally->n++;
    tally->sum += money;
}

// A combo ends when nothing has been destroyed for a while.
void Sim::UpdateHudState(float dt) {
    G.comboT -= dt;
    if (G.comboT <= 0 && G.combo > 0) {
        G.combo = 0;
        G.mult = 1;
    }
    M.flash = std::max(0.0f, M.flash - 2.2f * dt);
    const float pulse = M.hp < 25 && G.state == GS::Play ? 0.25f + 0.1f * std::sin(6 * G.t) : 0;
    vignette = std::min(0.9f, M.flash + pulse);
}

void Sim::UpdateTallies(float rdt) {
    if (G.state != GS::Play) return tallies.clear();
    for (Tally& tally : tallies) {
        tally.t += rdt;
        if (tally.t < TALLY_T) continue;
        const std::string money = Money(tally.sum);
        Callout(tally.n > 1 ? L::F("{0} ×{1} <em>+{2}</em>", tally.label, tally.n, money)
                            : tally.label + " <em>+" + money + "</em>",
                tally.p, tally.cls);
    }
    std::erase_if(tallies, [](const Tally& tally) { return tally.t >= TALLY_T; });
}

// --- The feel of hits -----------------------------------------------------------------------------------------------

// How strongly the player feels what happens at a place: in full up to 34.5 m from the view's centre, nothing from
// 264.5 m on.
static float Felt(const CamState& cam, const std::optional<Vec3>& p) {
    const float away = p ? glm::distance(*p, cam.target) : 0;
    return Juice::K() * std::clamp(1.15f - away / 230, 0.0f, 1.0f);
}

void Sim::AddShake(float a, const std::optional<Vec3>& p) {
    const float felt = a * Felt(cam, p);
    G.trauma = std::min(1.0f, G.trauma + felt);
    if (G.state == GS::Play || G.state == GS::Dying) Haptics::Impact(felt);
}

void Sim::CamJolt(float a, const std::optional<Vec3>& p) {
    const float felt = a * Felt(cam, p);
    G.joltV -= 30 * felt * cam.dist / 118;
    if (G.state == GS::Play || G.state == GS::Dying) Haptics::Impact(0.8f * felt);
}

// --- The tip about the breath ---------------------------------------------------------------------------------------

static int breathLearned = -1;  // -1 not read yet

bool Sim::BreathLearned() {
    if (breathLearned < 0) breathLearned = Store::Int(BREATH_LEARNED);
    return breathLearned == 1;
}

void Sim::ResetTips() {
    breathTipShown = breathAirKill = false;
    BreathTipT = 0;
}

void Sim::UpdateTips(float rdt) {
    if (BreathTipT > 0) BreathTipT = M.breath ? 0 : std::max(0.0f, BreathTipT - rdt);
    if (duel.Replaying() || breathTipShown || breathAirKill || G.state != GS::Play || !M.alive ||
        M.hp >= BREATH_TIP_HP || bosses.BossFight() || BreathLearned())
        return;
    const bool near = std::any_of(army.units.begin(), army.units.end(), [&](const std::unique_ptr<Unit>& u) {
        return Army::IsRotor(u->type) && u->alive && M3::GroundDistance(u->pos, M.pos) < BREATH_TIP_NEAR;
    });
    if (!near) return;
    breathTipShown = true;
    BreathTipT = BREATH_TIP_PULSE;
    OnTip("breath");
}

void Sim::BreathDowned(const Unit& u) {
    if (!Army::IsAir(u.type) || breathAirKill || duel.Replaying()) return;
    BreathTipT = 0;
    breathAirKill = true;
    if (BreathLearned()) return;
    breathLearned = 1;
    Store::SetInt(BREATH_LEARNED, 1);
    Store::Save();
}

}  // namespace vantorel
