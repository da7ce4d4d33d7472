#include "Runtime/Meta/Currencies.h"

#include <algorithm>
#include <cstdint>
#include <limits>

#include "Engine/Format.h"
#include "Engine/Store.h"
#include "Runtime/Meta/Eco.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {
namespace {

constexpr int64_t MOST = std::numeric_limits<int>::max();

// A balance in the store, and the names of its events.
struct Purse {
    const char* key;
    const char* name;
    int& changed;

    int Balance() const { return std::max(0, Store::Int(key)); }

    void Add(int n, const std::string& source) const {
        if (n <= 0) return;
        Change(static_cast<int>(std::min(MOST, int64_t{Balance()} + n)));
        Telemetry::Event(name + std::string("_earned"), {{"source", source}, {"amount", n}});
    }

    bool Spend(int n, const std::string& what) const {
        if (n <= 0 || Balance() < n) return false;
        Change(Balance() - n);
        Telemetry::Event(name + std::string("_spent"), {{"what", what}, {"amount", n}});
        return true;
    }

private:
    void Change(int balance) const {
        Store::SetInt(key, balance);
        Store::Save();
        changed++;
    }
};

const Purse coins = {"vantorel.coins", "coins", Coins::Changed};
const Purse gems = {"vantorel.gems", "gems", Gems::Changed};
const Purse parts = {"vantorel.parts", "parts", Parts::Changed};

}  // namespace

int Coins::Balance() { return coins.Balance(); }
bool Coins::Spend(int n, const std::string& what) { return coins.Spend(n, what); }
void Coins::Add(int n, const std::string& source) { coins.Add(n, source); }

int Gems::Balance() { return gems.Balance(); }
void Gems::Add(int n, const std::string& source) { gems.Add(n, source); }
bool Gems::Spend(int n, const std::string& what) { return gems.Spend(n, what); }

bool Gems::BuyCoins(int pack) {
    if (pack < 0 || pack >= static_cast<int>(Eco::COIN_PACK_GEMS.size())) return false;
    int count = Eco::COIN_PACK_COINS[pack];
    if (!Spend(Eco::COIN_PACK_GEMS[pack], "coins" + ToText(count))) return false;
    Coins::Add(count, "gems");
    return true;
}

bool Gems::BuyParts(int pack) {
    if (pack < 0 || pack >= static_cast<int>(Eco::PART_PACK_GEMS.size())) return false;
    int count = Eco::PART_PACK_PARTS[pack];
    if (!Spend(Eco::PART_PACK_GEMS[pack], "parts" + ToText(count))) return false;
    Parts::Add(count, "gems");
    return true;
}

int Parts::Count() {
    Merge();
    return parts.Balance();
}

void Parts::Add(int n, const std::string& source) {
    Merge();
    parts.Add(n, source);
}

bool Parts::Spend(int n, const std::string& what) {
    Merge();
    return parts.Spend(n, what);
}

void Parts::Merge() {
    if (Store::Has(parts.key)) return;
    int64_t sum = 0;
    bool found = false;
    for (int i = 0; i < 5; i++) {
        std::string key = "vantorel.parts." + ToText(i);
        if (!Store::Has(key)) continue;
        sum += std::max(0, Store::Int(key));
        Store::Delete(key);
        found = true;
    }
    int merged = static_cast<int>(std::min(MOST, sum));
    Store::SetInt(parts.key, merged);
    if (!found) return;
    Store::Save();
    Telemetry::Event("parts_merged", {{"amount", merged}});
}

}  // namespace vantorel
