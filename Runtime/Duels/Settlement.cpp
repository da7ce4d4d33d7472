#include <algorithm>
#include <cmath>

#include "Engine/Format.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Season.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

Duel::Outcome Duel::LastOutcome;

static constexpr float DRAW_SHARE = 0.4f;  // of a win's pay
static constexpr float LOSS_SHARE = 0.2f;
static constexpr int GIFT_AT = 3;  // duels after which the first add-on is given
static constexpr size_t KEEP_RECENT = 8;

// Rank and match points after a duel against somebody else.
static void SettleRank(Duel::Outcome& out, const DuelRec* rival) {
    int league = Duel::League(), from = Duel::RP(), match = Duel::MatchPoints(), floor = Duel::Floor();
    out.underdog = Duel::Underdog(rival);
    auto change = [&](int inLeague) { return out.draw ? 5 : (out.won ? 30 : Duel::LossRP(inLeague)) + out.underdog; };
    int target = from + change(league);
    int matchChange = change(Duel::LeagueOfRP(match));

    Duel::Gate gate = Duel::Gated(from, std::max(target, floor));
    out.stopped = gate.stopped;
    out.held = league >= 1 && target < floor;
    // Before the points rise: reading what is worn opens the slots of the league, and the promotion shall announce
    // them.
    int power = out.stopped > 0 ? Duel::MyPower(out.stopped) : 0;
    Duel::SetRP(gate.rp);
    out.rp = Duel::RP() - from;
    Duel::SetMatchPoints(match + matchChange);

    int now = Duel::League();
    if (now != league)
        Telemetry::Event(now > league ? "league_up" : "league_down",
                         {{"from", league}, {"to", now}, {"rp", Duel::RP()}});
    if (out.stopped > 0)
        Telemetry::Event("league_stopped", {{"to", out.stopped},
                                            {"need", Duel::Need(out.stopped)},
                                            {"power", power},
                                            {"rp", Duel::RP()},
                                            {"coins", Coins::Balance()}});
    out.promoted = now > league;
}

static void PayCoins(Duel::Outcome& out, int league, bool ranked) {
    int pay = Duel::Pay(league);
    bool won = out.won && ranked;
    float share = out.draw && ranked ? DRAW_SHARE : LOSS_SHARE;
    out.coins = won ? pay : M3::RoundEven(static_cast<float>(pay) * share);
    if (won && Duel::FirstWinToday()) {
        out.coins *= 2;
        out.firstWin = true;
        Store::SetInt("vantorel.duel.firstwin", Daily::Today());
        Store::Save();
    }
    Coins::Add(out.coins, "duel");
}

static void SettleStreak(Duel::Outcome& out, int league, bool ranked) {
    int streak = Duel::WinStreak();
    if (ranked && out.won) {
        out.chest = Chests::FromWin(league);
        out.chestsFull = !out.chest;
        streak++;
        out.streakChest = streak >= Eco::WIN_STREAK;
        if (out.streakChest) out.streakContents = Chests::Grant(Eco::WIN_STREAK_CHEST, league, "streak");
    } else if (ranked && !out.draw) {
        streak = 0;
    }
    out.streak = out.streakChest ? Eco::WIN_STREAK : streak;
    Store::SetInt("vantorel.duel.streak", out.streakChest ? 0 : streak);
    Store::Save();
    out.xp = !ranked    ? Eco::XP_DUEL_LOSS
             : out.won  ? Eco::XP_DUEL_WIN
             : out.draw ? Eco::XP_DUEL_DRAW
                        : Eco::XP_DUEL_LOSS;
}

static void RewardPromotion(Duel::Outcome& out, int before) {
    DuelMatch::NotePromotion(Duel::Played());
    out.earnedWay = Skins::GrantLeagueWays(out.league, Season::Id());
    out.first = Duel::GrantFirstReach(out.league);
    for (int slot = 0; slot < Loadout::SLOTS && out.slotOpened == 0; slot++)
        if (!AddOns::SlotOpenAt(slot, before) && AddOns::SlotOpenAt(slot, out.league)) out.slotOpened = slot + 1;
}

static void NoteForm(const Duel::Outcome& out, double score, int seed, bool counts) {
    if (!counts) {
        DuelMatch::NoteDay();
        Store::Save();
        return;
    }
    float m = Score::VantOf(score);
    if (seed != Duel::NO_SEED) m -= DuelMatch::Offset(seed);
    DuelMatch::Note(m, !out.rival ? 'S' : out.own ? 'O' : out.draw ? 'D' : out.won ? 'W' : 'L');
}

Duel::Outcome Duel::SettleRun(double score, const DuelRec* rival, bool own, int power, int seed, bool formOk,
                              double formScore) {
    Outcome out = {.rival = rival != nullptr, .own = own, .power = power, .rivalPower = rival ? rival->Power() : 0};
    int league = League();
    if (rival) {
        out.draw = std::abs(score - rival->score) < 1'000'000;
        out.won = !out.draw && rival->score < score;
    }
    // Without a rival, or against oneself, nothing is won or lost but the smallest share.
    bool ranked = rival && !own;
    if (ranked) SettleRank(out, rival);
    PayCoins(out, league, ranked);
    SettleStreak(out, league, ranked);

    Season::AddXP(out.xp, "duel");
    Quests::Note(QKind::PlayDuels, 1);
    if (out.won && ranked) {
        Quests::Note(QKind::WinDuel, 1);
        Quests::Note(QKind::WinDuels, 1);
    }
    Season::NoteLeague(League());

    Store::SetInt("vantorel.duel.played", Played() + 1);
    if (Played() == GIFT_AT && !AddOns::AnyEarned()) out.gift = AddOns::GiveFirst();
    out.league = League();
    if (out.promoted) RewardPromotion(out, league);
    Store::Save();

    if (ranked) NoteRaced(rival);
    NoteForm(out, formScore >= 0 ? formScore : score, seed, formOk);
    return LastOutcome = out;
}

// --- What was raced lately ----------------------------------------------------------------------------------------

static std::vector<std::string> Words(const char* key) {
    std::vector<std::string> words;
    std::string text = Store::Text(key);
    for (std::string_view word : Split(text, ' '))
        if (!word.empty()) words.emplace_back(word);
    return words;
}

// Only the newest ones stay.
static void StoreWords(const char* key, const std::vector<std::string>& words, size_t keep) {
    std::string text;
    for (size_t i = words.size() > keep ? words.size() - keep : 0; i < words.size(); i++)
        text += (text.empty() ? "" : " ") + words[i];
    Store::SetText(key, text);
}

std::vector<std::string> Duel::Recent() { return Words("vantorel.duel.recent"); }

std::set<int> Duel::RecentDistricts() {
    std::set<int> seeds;
    for (const std::string& word : Words("vantorel.duel.recentd"))
        if (std::optional<int> seed = ParseInt(word)) seeds.insert(*seed);
    return seeds;
}

void Duel::NoteRaced(const DuelRec* run) {
    if (!run) return;
    std::vector<std::string> keys = Recent();
    std::erase(keys, KeyOf(run));
    keys.push_back(KeyOf(run));
    StoreWords("vantorel.duel.recent", keys, KEEP_RECENT);

    std::vector<std::string> seeds = Words("vantorel.duel.recentd");
    seeds.push_back(ToText(run->seed));
    StoreWords("vantorel.duel.recentd", seeds, DuelMatch::RECENT_DISTRICTS);
    Store::Save();
}

}  // namespace vantorel
