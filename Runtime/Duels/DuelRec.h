// One recorded duel: who raced which city with what, how it ended, and everything that a replay needs to show it again,
// in the order in which it happened. Times `tr` are the duel's clock, which slow motion doesn't slow; `gt` is the
// run's.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Bytes.h"
#include "Engine/Math.h"
#include "Runtime/Meta/Kit.h"
#include "Runtime/Meta/Loadout.h"

namespace vantorel {

struct DuelRec;
// A finished run is never changed again, so workers may read it.
using RunRef = std::shared_ptr<const DuelRec>;

// A run that was read, or why it wasn't.
struct RunRead {
    std::shared_ptr<DuelRec> run;
    std::string failure;

    explicit operator bool() const { return run != nullptr; }
};

struct DuelRec {
    static constexpr int VERSION = 9;

    // The kaiju, about 30 times a second.
    struct Key {
        float tr = 0;
        float dtr = 0;  // real and simulated seconds since the sample before
        float dts = 0;
        float gt = 0;
        Vec3 pos;
        Vec3 aim;
        float heading = 0, speed = 0, turnVel = 0;
        float y = 0, airY = 0;
        float S = 0, St = 0;  // size, and the one it grows to
        float hp = 0, energy = 0;
        float moveX = 0, moveY = 0;
        float damage = 0;  // dollars so far
        float xp = 0, combo = 0, comboT = 0, mult = 0;
        float leap = 0;
        int tier = 0, kills = 0, leveled = 0, level = 0;
        bool breath = false, alive = false;
    };

    struct ActEv {
        float tr = 0;
        int act = 0;  // an Act
        int side = 0, chain = 0, leg = 0;
        int prey = 0;  // the unit that is grabbed
    };

    // A military unit as it appeared.
    struct UnitEv {
        float tr = 0;
        int id = 0;
        int type = 0;  // a UType
        Vec3 pos, vel, target, spot;
        float heading = 0, cd = 0, lane = 0, orbit = 0, r = 0, alt = 0, bombT = 0;
        int dir = 0, bombs = 0, toN = 0, fromN = 0, phase = 0;
        bool hasSpot = false, passed = false;
    };

    struct IdEv {
        float tr = 0;
        int id = 0;
    };

    struct TextEv {
        float tr = 0;
        std::string a, b;
        Vec3 p;
    };

    // A unit's place, about 10 times a second.
    struct UnitKey {
        float tr = 0;
        int id = 0;
        Vec3 pos;
        float heading = 0, orbit = 0;
    };

    // An add-on in use. What the points mean depends on the kind: see the makers below.
    struct AddOnEv {
        static constexpr uint8_t VOLLEY = 0, ROAR = 1, QUAKE = 2, REGROW = 3, ARM = 4;

        float tr = 0;
        uint8_t kind = 0;
        uint8_t n = 0;  // targets of a volley
        Vec3 a, b, c, d;

        static AddOnEv Volley(float tr, const std::vector<Vec3>& to);  // the first four targets
        static AddOnEv Roar(float tr, float reach) { return {tr, ROAR, 0, {reach, 0, 0}, {}, {}, {}}; }
        static AddOnEv Quake(float tr, const Vec3& at, float reach, int level) {
            return {tr, QUAKE, 0, at, {reach, static_cast<float>(level), 0}, {}, {}};
        }
        static AddOnEv Regrow(float tr, float heal) { return {tr, REGROW, 0, {heal, 0, 0}, {}, {}, {}}; }
        static AddOnEv Arm(float tr, const Vec3& to, int level) {
            return {tr, ARM, 0, to, {static_cast<float>(level), 0, 0}, {}, {}};
        }
        void Targets(std::vector<Vec3>& into) const;  // appends a volley's targets
    };

    int version = VERSION;
    int seed = 0;
    int chunkCount = 0;
    int buildingCount = 0;
    std::string skin, platform, app, name;
    int64_t when = 0;  // UTC, ticks
    float length = 60;
    float end = 0;    // the clock when it ended
    float score = 0;  // dollars
    bool died = false;
    Kit kit;
    float hurt = 2.3f;
    Loadout addons;
    bool synthetic = false;
    uint8_t mode = 0;

    std::vector<AddOnEv> addonEvs;
    std::vector<Key> keys;
    std::vector<ActEv> acts;
    std::vector<UnitEv> spawns;
    std::vector<IdEv> kills;
    std::vector<IdEv> chunks;    // counted
    std::vector<IdEv> releases;  // of power sources
    std::vector<TextEv> banners;
    std::vector<TextEv> callouts;  // b: the style
    std::vector<UnitKey> unitKeys;

    float deathT = -1;       // −1: it lived
    std::string bundled;     // name of a built-in run whose lists aren't loaded
    bool trackOnly = false;  // read from a track: only times, scores and tiers

    int Power() const { return kit.Power() + addons.Power(); }
    int KeyAt(float tr) const;  // the last sample not later than tr, or the first; −1: there are none
    float ScoreAt(float gt) const;
    float GameEnd() const { return keys.empty() ? 0 : keys.back().gt; }

    // --- The run file: a gzip stream. Versions 1 to 9 are read, 9 is written. -----------------------------------
    Bytes Write() const;
    static RunRead Read(ByteView file);
    static RunRead ReadBody(ByteView unpacked);

    // --- A built-in run's line of the index "DuelsIndex" --------------------------------------------------------
    std::string IndexLine(const std::string& file) const;
    static std::shared_ptr<DuelRec> FromIndexLine(std::string_view line);  // none where it isn't one
};

}  // namespace vantorel
