// The three currencies. Every change is saved at once and raises the currency's counter, which screens poll.
#pragma once

#include <string>

namespace vantorel {

struct Coins {
    static inline int Changed = 0;

    static int Balance();
    static void Add(int n, const std::string& source);
    static bool Spend(int n, const std::string& what);  // false, and nothing spent, where the balance is too small
};

struct Gems {
    static inline int Changed = 0;

    static int Balance();
    static void Add(int n, const std::string& source);
    static bool Spend(int n, const std::string& what);

    static bool BuyCoins(int pack);
    static bool BuyParts(int pack);
};

// One pool for every add-on.
struct Parts {
    static inline int Changed = 0;

    static int Count();
    static void Add(int n, const std::string& source);
    static bool Spend(int n, const std::string& what);

    // Early versions kept parts for each add-on apart: brings them together, once.
    static void Merge();
};

}  // namespace vantorel
