// The celebration after a won run: the kaiju walks through the town that it just wrecked, the new stars fly into the
// town's pin, and what the victory opened is opened. Any tap skips to the end.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

class MapKaiju;
class MapWorld;
struct MapTownOut;
struct SkinDef;

// When everything happens, in seconds of the show.
struct ShowTimes {
    static constexpr float STAR_GAP = 0.38f, STAR_FLY = 0.5f;

    // What it tells.
    struct Story {
        float walk = -1;  // seconds of the way through the town; negative: it looks as before
        int stars = 0;    // new ones
        bool next = false, home = false, conquered = false, nextRegion = false;
    };
    explicit ShowTimes(const Story& story);
    ShowTimes() = default;

    float walk0 = 0, walkEnd = 0, pull = 0;
    float star0 = 0, starsEnd = 0;
    float route0 = 0, leap0 = 0, land = 0;                        // to the next town, or home
    float region0 = 0, dive = 0, fly = 0, ashore = 0, land2 = 0;  // a region is conquered
    float end = 0;
};

// What the map celebrates after a won run.
struct Celebration {
    int pick = 0;
    int from = 0, to = 0;  // stars on the map before, and now
    int newMask = 0;
    int opened = -1, next = -1;  // picks
    const SkinDef* skin = nullptr;
};

// One show, from its beginning.
struct MapStory {
    Celebration c;
    std::shared_ptr<const MapTownOut> o;  // the town as it is torn down, or none
    ShowTimes at;
    float t = 0;
    int next = -1, nextRegion = -1;  // towns that this victory opened, on this isle and on the next
    int home = -1;                   // where the kaiju goes when it opened none
    bool conquered = false;          // a capital was won for the first time
    bool daily = false;              // and its region's daily city is open

    enum Beat {
        B_ROAR = 1,
        B_PULL = 2,
        B_ROUTE = 4,
        B_LEAP = 8,
        B_BREAK = 16,
        B_BANNER = 32,
        B_ENDLESS = 64,
        B_DIVE = 128,
        B_FLY = 256,
        B_ASHORE = 512,
        B_LEAP2 = 1024,
        B_BREAK2 = 2048,
        B_SHAKE = 8192,
        B_SHAKE2 = 16384,
        B_SHAKE3 = 32768,
    };
    int beat = 0;  // that were

    std::vector<int> stars;   // the new ones, 0 to 2
    std::vector<Vec4> falls;  // of houses: map x, map z, size, time
    size_t burst = 0;         // the next of them
    Vec3 mid{0}, sea{0};      // the town, and the water before it
};

class MapShow : public HudPart, public MapStory {
public:
    using HudPart::HudPart;

    inline static std::optional<Celebration> Celebrate;  // as soon as the map opens

    void Begin(const Celebration& c);
    void Update();
    void End();

    bool on = false;

private:
    MapWorld& World();
    MapKaiju& Monster();
    bool Once(Beat which, float when);
    float MapClock();
    void Look(const Vec3& focus, float zoom, float rate);
    void LookAtIsle();
    void FollowKaiju();
    void Build();
    void ReadVictory();
    void Untell() const;
    void PlaceKaiju();
    void Walk();
    void SoundFalls();
    void Landed(int slot);
    void FlyStar(int j, float u);
    void Land();
    void BreakLock(int pick);
    void Shake(int pick);
    void GoHome();
    void GoNext();
    void Splash(const Vec3& at, float size, int puffs);
    void TurnToNextRegion();
    void Conquer();
    void Arrive();
    void PlayBeats();

    Rect* taps = nullptr;
    Rect* hint = nullptr;
    std::array<Rect*, 3> flyStar{};
};

}  // namespace vantorel
