#include "Runtime/Meta/Chests.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Split.h"
#include "Engine/Store.h"
#include "Runtime/Meta/Currencies.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Online/Json.h"
#include "Runtime/Services/Notify.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

std::string Chests::LowerName(int kind) { return Lowered(SHORT[std::clamp(kind, 0, Eco::CHEST_KINDS - 1)]); }

// --- The tray in the store ----------------------------------------------------------------------------------------

static constexpr const char* WAITING = "vantorel.chest.wait";
static std::string SlotKey(int i) { return "vantorel.chest." + ToText(i); }

static int64_t Whole(const Json::Value& slot, const char* field, int64_t least, int64_t most) {
    const Json::Value* member = Json::Get(slot, field);
    const double* number = member ? std::get_if<double>(member) : nullptr;
    return Json::Whole(number ? *number : 0, least, most);
}

static Chests::Slot ParseSlot(const std::string& text) {
    Json::Value stored = Json::Parse(text);
    const Json::Value* kind = Json::Get(stored, "kind");
    const double* number = kind ? std::get_if<double>(kind) : nullptr;
    if (!number || *number != std::clamp(std::floor(*number), 0.0, Eco::CHEST_KINDS - 1.0)) return {};
    constexpr int MOST = std::numeric_limits<int>::max();
    const Json::Value* unlocking = Json::Get(stored, "unlocking");
    const bool* running = unlocking ? std::get_if<bool>(unlocking) : nullptr;
    Chests::Slot slot;
    slot.kind = static_cast<int>(*number);
    slot.league = static_cast<int>(Whole(stored, "league", 0, 5));
    slot.seed = static_cast<int>(Whole(stored, "seed", 0, MOST));
    slot.ads = static_cast<int>(Whole(stored, "ads", 0, Eco::AD_SKIPS));
    slot.unlocking = running && *running;
    slot.end = Whole(stored, "end", 0, DateTime::Of(9999, 12, 31).ticks);
    return slot;
}

// The hub reads the tray many times in a frame, and the text of a slot hardly ever changes.
static Chests::Slot ReadSlot(const std::string& key) {
    static std::map<std::string, std::pair<std::string, Chests::Slot>> parsed;
    std::string text = Store::Text(key);
    auto& [known, slot] = parsed[key];
    if (known != text) {
        slot = ParseSlot(text);
        known = std::move(text);
    }
    return slot;
}

static void WriteSlot(const std::string& key, const Chests::Slot& slot) {
    if (slot.Empty()) return Store::Delete(key);
    Store::SetText(
        key, Format("{{\"kind\":{0},\"league\":{1},\"seed\":{2},\"ads\":{3},\"unlocking\":{4},\"end\":{5}}}", slot.kind,
                    slot.league, slot.seed, slot.ads, slot.unlocking ? "true" : "false", slot.end));
}

static void Saved() {
    Store::Save();
    Chests::Changed++;
}

Chests::Slot Chests::Get(int i) { return i >= 0 && i < SLOTS ? ReadSlot(SlotKey(i)) : Slot{}; }
Chests::Slot Chests::Waiting() { return ReadSlot(WAITING); }

int Chests::FreeSlot() {
    for (int i = 0; i < SLOTS; i++)
        if (Empty(i)) return i;
    return -1;
}

int Chests::Count() {
    int count = 0;
    for (int i = 0; i < SLOTS; i++) count += !Empty(i);
    return count;
}

// --- Earning ------------------------------------------------------------------------------------------------------

static constexpr const char* CYCLE = "vantorel.chest.cycle";

int Chests::Won() { return Store::Int(CYCLE); }

ChestKind Chests::NextWin() {
    int cycle = Won();
    uint32_t size = cycle < 0 ? 0u - static_cast<uint32_t>(cycle) : cycle;
    return Eco::CYCLE[size % Eco::CYCLE.size()];
}

// Every crate takes a number, whether it finds room or not.
static int NextSeed() {
    if (!Store::Has("vantorel.chest.salt"))
        Store::SetInt("vantorel.chest.salt", Cosmetic::Int(1, std::numeric_limits<int>::max()));
    uint32_t serial = static_cast<uint32_t>(Store::Int("vantorel.chest.serial")) + 1;
    Store::SetInt("vantorel.chest.serial", static_cast<int>(serial));
    uint32_t x = serial * 0x9E3779B1 ^ static_cast<uint32_t>(Store::Int("vantorel.chest.salt"));
    x ^= x >> 15;
    x *= 0x2C1B3C6D;
    return static_cast<int>((x ^ x >> 12) & 0x7FFFFFFF);
}

static void ReportEarned(ChestKind kind, int league, const std::string& source) {
    Telemetry::Event("chest_earned",
                     {{"kind", Chests::LowerName(static_cast<int>(kind))}, {"source", source}, {"league", league}});
}

bool Chests::Put(ChestKind kind, int league, const std::string& source) {
    Tick();
    Slot slot = {.kind = static_cast<int>(kind), .league = std::clamp(league, 0, 5), .seed = NextSeed()};
    int free = FreeSlot();
    if (free < 0 && !Waiting().Empty()) return false;
    WriteSlot(free >= 0 ? SlotKey(free) : WAITING, slot);
    ReportEarned(kind, slot.league, source);
    Tick();
    Saved();
    return true;
}

std::optional<ChestKind> Chests::FromWin(int league) {
    ChestKind kind = NextWin();
    if (!CanTakeMore()) {
        Telemetry::Event("chest_missed", {{"kind", LowerName(static_cast<int>(kind))}});
        return std::nullopt;
    }
    Store::SetInt(CYCLE, static_cast<int>(static_cast<uint32_t>(Won()) + 1));
    Put(kind, league, "duel");
    return kind;
}

ChestContents Chests::Roll(ChestKind kind, int league) {
    int k = static_cast<int>(kind);
    return {k, Eco::CHEST_COINS[k][std::clamp(league, 0, 5)], Eco::CHEST_PARTS[k]};
}

static void Give(const ChestContents& contents, const char* how, int ads) {
    Coins::Add(contents.coins, "chest");
    Parts::Add(contents.parts, "chest");
    Telemetry::Event("chest_opened", {{"kind", Chests::LowerName(contents.kind)},
                                      {"how", how},
                                      {"ads", ads},
                                      {"coins", contents.coins},
                                      {"parts", contents.parts}});
    Saved();
}

ChestContents Chests::Grant(ChestKind kind, int league, const std::string& source) {
    ReportEarned(kind, league, source);
    NextSeed();
    ChestContents contents = Roll(kind, league);
    Give(contents, "instant", 0);
    return contents;
}

// --- Unlocking ----------------------------------------------------------------------------------------------------

static TimeSpan FullTime(const Chests::Slot& slot) { return TimeSpan::Hours(Eco::CHEST_HOURS[slot.kind]); }

void Chests::Tick() {
    int64_t now = Daily::Now().ticks;
    for (int round = 0; round < SLOTS; round++) {
        int next = -1;
        int64_t lastEnd = 0;
        Slot shortest;
        for (int i = 0; i < SLOTS; i++) {
            Slot slot = Get(i);
            if (slot.Empty()) continue;
            if (slot.unlocking) {
                // An end beyond the full time was set by a clock that ran ahead.
                int64_t latest = now + FullTime(slot).ticks;
                if (slot.end > latest + TimeSpan::Seconds(1).ticks) {  // stored ends are a little inexact
                    slot.end = latest;
                    WriteSlot(SlotKey(i), slot);
                    Notify::ChestReady({slot.end});
                    Saved();
                }
                if (slot.end > now) return;
                lastEnd = std::max(lastEnd, slot.end);
            } else if (next < 0 || FullTime(slot) < FullTime(shortest)) {
                next = i;
                shortest = slot;
            }
        }
        if (next < 0) return;

        // Crates go on unlocking one after the other while the game is closed, but for a month at most.
        int64_t start = lastEnd < now - TimeSpan::Days(30).ticks ? now : lastEnd;
        TimeSpan duration = FullTime(shortest);
        if (!Store::Has("vantorel.chest.fast")) {
            duration = TimeSpan::Minutes(Eco::FIRST_CHEST_MINUTES);
            Store::SetInt("vantorel.chest.fast", 1);
        }
        shortest.unlocking = true;
        shortest.end = start + duration.ticks;
        WriteSlot(SlotKey(next), shortest);
        Notify::ChestReady({shortest.end});
        Changed++;
        if (shortest.end > now) return;
    }
}

double Chests::SecondsLeft(int i) {
    Tick();
    Slot slot = Get(i);
    if (slot.Empty() || !slot.unlocking) return std::numeric_limits<double>::max();
    return std::max(0.0, (DateTime{slot.end} - Daily::Now()).TotalSeconds());
}

bool Chests::Ready(int i) {
    Tick();
    Slot slot = Get(i);
    return !slot.Empty() && slot.unlocking && slot.end <= Daily::Now().ticks;
}

ChestContents Chests::Open(int i) {
    if (!Ready(i)) return {};
    Slot opened = Get(i);
    for (int k = i; k < SLOTS - 1; k++) WriteSlot(SlotKey(k), Get(k + 1));
    WriteSlot(SlotKey(SLOTS - 1), Waiting());
    Store::Delete(WAITING);

    ChestContents contents = Roll(ChestKind(opened.kind), opened.league);
    Give(contents, opened.ads > 0 ? "ad" : "wait", opened.ads);
    Tick();
    Saved();
    return contents;
}

bool Chests::CanAdSkip(int i) {
    Slot slot = Get(i);
    return !slot.Empty() && slot.unlocking && slot.end > Daily::Now().ticks && slot.ads < Eco::AD_SKIPS;
}

void Chests::AdSkip(int i) {
    Slot slot = Get(i);
    if (slot.Empty() || !slot.unlocking || slot.ads >= Eco::AD_SKIPS) return;
    slot.ads++;
    slot.end -= TimeSpan::Minutes(Eco::AdSkipMinutes(slot.kind)).ticks;
    WriteSlot(SlotKey(i), slot);
    Saved();
    Telemetry::Event("chest_ad_skip", {{"kind", LowerName(slot.kind)}, {"n", slot.ads}});
    Notify::ChestReady({std::max(slot.end, Daily::Now().ticks)});
}

// --- Words --------------------------------------------------------------------------------------------------------

std::string Chests::Contents(ChestKind kind, int league) {
    ChestContents contents = Roll(kind, league);
    return L::F("{0}: {1:N0} coins and {2} parts, for any add-on.", L::T(NAMES[contents.kind]), contents.coins,
                contents.parts);
}

std::string Chests::LeftText(double seconds) {
    if (!(seconds >= 60)) return L::T("under a minute");
    int minutes = static_cast<int>(std::min(seconds, 1e9) / 60);
    return minutes >= 60 ? L::F("{0} h {1} min", minutes / 60, minutes % 60) : L::F("{0} min", minutes);
}

}  // namespace vantorel
