// Duels: a minute in a city grown from a seed, against the recorded run of another player. Each topic has its own
// source file: Ladder, Gates, Settlement, Districts, Rivals, Library.
#pragma once

#include <array>
#include <filesystem>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Meta/Eco.h"

namespace vantorel {

struct SkinDef;

struct Duel {
    static constexpr float LENGTH = 60;  // seconds
    static constexpr int MODE = 0;       // the rules of today

    // --- From one scene to the next -----------------------------------------------------------------------------

    static inline int PendingSeed = -1;  // city of the duel to start after the reload
    static inline RunRef PendingReplay;  // run to watch after the reload
    static inline RunRef Watching;       // run that this scene replays
    static inline RunRef Rival;          // run to beat
    static inline bool LobbyPending = false;
    static inline int NightSeed = -1;  // city of the player's very first duel, which is fought by night
    static inline RunRef LastRun;      // the player's latest, and its file
    static inline std::filesystem::path LastPath;
    static inline bool LastUnsaved = false;  // it couldn't be written, and LastRun is the one before
    static inline RunRef LastRunAtStart;     // the player's own run, where it was chosen as the rival
    static inline float ReplaySpeed = 1;     // 1 or 2
    static inline float ReplayBest = -1;     // where to start watching; −1: at the start
    static inline int LastPool = -1;         // how many rivals the last choice had

    // --- The ladder ---------------------------------------------------------------------------------------------
    // Rank points decide the league and never fall below its threshold. Match points follow the same results without
    // that floor: by their league rivals are chosen.

    struct LeagueDef {
        const char* name;      // English, translated where shown
        int rp;                // lowest rank points
        float m;               // lowest adjusted score of a run that counts as one of this league
        int cap;               // highest stat and add-on level that counts here
        int need;              // power without which nobody is promoted into it
        float hurt;            // damage to the kaiju where no rival's run sets it
        int pay;               // coins for a win
        int loss;              // rank points for a loss
        ChestKind firstChest;  // paid once, when the league is first reached
        int firstGems;
        int firstCoins;
    };
    static const std::array<LeagueDef, 6> LEAGUES;
    static const LeagueDef& LeagueAt(int league);  // the nearest one where there is no such league

    static int RP();
    static void SetRP(int value);
    static int League();
    static int LeagueOfRP(int rp);
    static int LeagueRP(int league) { return LeagueAt(league).rp; }
    static int Floor() { return LeagueRP(League()); }
    static int MatchPoints();
    static void SetMatchPoints(int value);
    static int MatchLeague() { return LeagueOfRP(MatchPoints()); }
    static int LeagueOfVant(float m);
    static std::string LeagueName(int league);  // translated

    static int Cap(int league) { return LeagueAt(league).cap; }
    static int Need(int league) { return LeagueAt(league).need; }
    static float HurtFor(int league) { return LeagueAt(league).hurt; }
    static int Pay(int league) { return LeagueAt(league).pay; }
    static int LossRP(int league) { return LeagueAt(league).loss; }

    static constexpr int OPEN_AFTER = 0;  // the campaign city whose win opens duels
    static bool Open();
    static int Played();
    static float EarlyBite();  // damage factor of a player's first duels
    static int WinStreak();
    static bool FirstWinToday();  // today's bonus for the first win is still to be had
    static int BestEver();        // the highest league ever reached

    static void SeasonReset();  // halves what stands above the second league's threshold

    // --- Gates and rewards of the leagues -----------------------------------------------------------------------

    // Power: all stat and add-on levels, each as high as the league lets it count.
    static int PowerIn(const DuelRec* run, int league);
    static int MyPower(int league);
    static bool PowerFor(int league) { return MyPower(league) >= Need(league); }
    static int ShortFor();  // the next league where the player's power is too low for it, else 0

    // What a change of rank points may reach. Nobody is promoted without the power: the points stop below.
    struct Gate {
        int rp;
        int stopped;  // the league that refused, 0: none
    };
    static Gate Gated(int from, int to);
    static int WinFromHere(int delta);          // what a gain would really add now
    static int LossFromHere(int delta);         // what a loss would really take
    static int Underdog(const DuelRec* rival);  // bonus for a rival that the player is unlikely to beat

    struct FirstReach {
        int league = 0;
        int gems = 0;
        int coins = 0;
        ChestContents crate;  // all crates together, under the last one's kind
        bool any = false;
    };
    static FirstReach GrantFirstReach(int league);  // pays every league up to this one that was never reached before
    static std::string FirstReachWords(int league);
    static std::string CrateWords(ChestKind kind, int coins, int gems);

    // --- Settlement ---------------------------------------------------------------------------------------------

    struct Outcome {
        bool rival = false;  // there was one
        bool own = false;    // and it was the player's own run
        bool won = false;
        bool draw = false;
        bool firstWin = false;  // the day's first win doubled the coins
        int rp = 0;             // change
        int coins = 0;
        int power = 0;
        int rivalPower = 0;
        std::optional<ChestKind> chest;  // put into the tray
        bool chestsFull = false;
        bool streakChest = false;  // this win completed a streak
        bool gift = false;         // the first add-on was given
        int streak = 0;
        int xp = 0;
        ChestContents streakContents;
        bool promoted = false;
        bool held = false;   // the league's floor held
        int league = 0;      // now
        int slotOpened = 0;  // wear slot that the promotion opened, from 1
        int stopped = 0;     // league that the power gate refused
        int underdog = 0;
        const SkinDef* earnedWay = nullptr;
        FirstReach first;
    };
    static Outcome LastOutcome;

    static constexpr int NO_SEED = -2147483648;
    // `formScore`: what counts for the player's form where that isn't the score, else negative.
    static Outcome SettleRun(double score, const DuelRec* rival, bool own, int power, int seed, bool formOk,
                             double formScore);
    static void NoteRaced(const DuelRec* run);
    static std::vector<std::string> Recent();  // keys of the runs raced lately, oldest first
    static std::set<int> RecentDistricts();

    // --- Cities -------------------------------------------------------------------------------------------------

    static constexpr const char* TEMPLATE = "harbour";  // the city of the earliest duels
    static constexpr int ARENA = 2;
    static constexpr float HURT = 2.3f;
    static constexpr float HEAT = 1.4f;
    static constexpr float FIRST_HOUR = 20;
    static constexpr std::array<float, 6> HOURS = {5.5f, 9, 12.5f, 15.5f, 17.5f, 19};
    static constexpr float ARENA_MID_X = -138;

    static CityDef Def(int seed, bool arena);
    static CityDef ArenaDef(int seed);
    static uint32_t Mix(int seed, uint32_t salt);
    static int StyleOf(int seed);  // the region whose buildings the city has
    static float HourOf(int seed);
    static int DistrictFor(int number);  // a city's seed; the numbers go round the regions
    static int NextDistrict();           // of a duel against oneself: each region in turn
    static bool FirstDuelNight() { return Played() == 0 && !Watching; }

    static std::vector<Vec3> SpotCandidates(int seed, bool arena);  // where the kaiju may start, the best first
    static float HeadingAt(const Vec3& spot, bool arena);           // toward the middle

    static std::string RivalKind(const DuelRec* run);
    static bool SameRules(const DuelRec* run);
    static float BestMoment(const DuelRec* run);  // where to watch from for a run's best seconds

    struct Race {
        int turns = 0;           // changes of the lead
        bool ledLast10 = false;  // the player led when ten seconds were left
    };
    static Race RaceStats(const DuelRec* mine, const DuelRec* rival);

    // --- Choosing a rival ---------------------------------------------------------------------------------------

    static float AdjVant(const DuelRec* run);  // the score, without what the city makes easy or hard
    static int LeagueOfRun(const DuelRec* run) { return LeagueOfVant(AdjVant(run)); }

    // Who needs a rival asks one of these. None: there isn't any run yet.
    static RunRef NextRival(const RunRef& raced = {});  // for the hub, and after a duel: not that one again
    static RunRef LocalRival();    // for the map: one of the game's own runs, or else the player's latest
    static RunRef RivalForShow();  // for the show that opens duels: one in another skin than the player's
    static RunRef PickRival(const std::vector<RunRef>& pool);  // who fits best in a list

    // To be offered when found online: hardly to be beaten, while one of the game's own runs would be a match.
    static bool TooStrong(const DuelRec* run);

    // --- Runs on this computer ----------------------------------------------------------------------------------

    static std::filesystem::path Dir();
    // Packed and written by a worker: the path is where the run will be, LastRun and LastPath say so at once and are
    // taken back if it fails.
    static std::filesystem::path Save(const RunRef& run);
    static void FinishSaves();  // waits for the worker; before the game ends
    static RunRef Load(const std::filesystem::path& path);
    static std::vector<std::filesystem::path> Own(int seed);  // newest first; a negative seed: of all cities
    static std::string KeyOf(const DuelRec* run);             // what tells one run from all others

    // The runs that ship with the game, without their samples; Full loads those.
    static std::vector<RunRef> Bundled();
    static RunRef Full(const RunRef& run);
    static float BundledMinAdj();  // the lowest adjusted score among them
};

}  // namespace vantorel
