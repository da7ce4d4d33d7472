// Three quests a day, drawn from a pool. They pay coins by league, pass XP and sometimes parts.
#pragma once

#include <string>

namespace vantorel {

enum class QKind {
    WinDuel = 0,
    WinDuels = 1,
    PlayDuels = 2,
    Flatten = 3,
    Helis = 4,
    Tanks = 5,
    BigDuel = 6,
    Daily = 7,
    WinLevel = 8,
    Stars3 = 9,
    Breath = 10,
    Stomps = 11,
    Upgrade = 12,
    COUNT
};

struct Quests {
    static inline int Changed = 0;

    struct Def {
        QKind kind;
        const char* name;  // as telemetry says it
        int need;
        int coins;
        int xp;
        int parts;
        const char* text;    // English, translated where shown
        bool duel = false;   // only while duels are open
        bool daily = false;  // only while the first region's daily city is open
    };
    static constexpr int COUNT = 3;
    static const Def& DefOf(QKind kind);

    static void Refresh();  // draws today's quests if that hasn't happened; everything below does it first

    // By place, 0 to 2.
    static QKind Kind(int i);
    static int Have(int i);
    static bool Done(int i);
    static bool Claimed(int i);
    static int Unclaimed();  // done and not claimed
    static bool Claim(int i);

    static void Note(QKind kind, int n);  // something happened n times

    static int CoinsOf(const Def& def);
    static int XpOf(const Def& def);
    static std::string Text(int i);
    static std::string Reward(int i);
};

}  // namespace vantorel
