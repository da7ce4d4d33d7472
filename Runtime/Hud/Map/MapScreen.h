// The campaign map's interface: pins over the towns of one region, the card about the chosen one, and the day's city.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Map/MapWorld.h"

namespace vantorel {

class Hud;

// Times are on the interface's clock.
struct MapPin {
    static constexpr float LONG_AGO = -9;
    int pick;
    bool cap;  // its region's capital
    float d;   // the badge's diameter
    float popT = LONG_AGO, shakeT = LONG_AGO;
    std::array<float, 3> starPopT{LONG_AGO, LONG_AGO, LONG_AGO};
    float under = 0;  // how far it has grown below the mouse, up to 1

    Rect *rt = nullptr, *badge = nullptr, *starsRT = nullptr, *nameRT = nullptr, *lockIcon = nullptr;
    ImageGraphic *ring = nullptr, *halo = nullptr, *pulse = nullptr, *stem = nullptr;
    Graphic* mark = nullptr;  // its number, or a capital's star
    std::array<ImageGraphic*, 3> stars{};
};

struct MapScreen {
    std::unique_ptr<MapWorld> map3d;  // none until the map is first opened

    int mapSel = 0;   // the chosen pick, a town or a daily city
    int mapPage = 0;  // the region shown
    int backTo = -1;  // chosen when the player left for the kaiju's panel
    bool popOpen = false, popGoalsOn = false;
    float popInAt = 0;    // when it opened last
    int pullOut = 0;      // frames until the close-up of the title screen is let go
    float reviewAt = -1;  // when to ask for a review
    std::string ambience;

    // What a running show has yet to tell: the map shows it as it was before.
    struct Told {
        int pick = -1;  // the town that was won, with these stars so far
        int mask = 0;
        int unlanded = 0;       // its new stars that are still in the air
        std::vector<int> shut;  // picks whose locks are still to break
    } told;
    Rect* toast = nullptr;  // about a new skin; made when it is first shown

    // That a daily run which was left has counted; made when it is first shown.
    static constexpr float LeftNoteFor = 4.6f;  // seconds
    Rect* leftNote = nullptr;
    Label* tLeftNote = nullptr;
    float leftNoteT = 0;  // seconds that it still shows

    // Under the fingers: the way of this drag, and the distance of two fingers, in pixels.
    Vec2 dragSum{0};
    float pinchD = 0;
    float diveT = 0, diveLand = 0;  // seconds since the dive began, and of the kaiju's leap in it

    // The pins fade as one (pinsRT->alpha), and so does what lies in the safe area (mapSafe->alpha).
    Rect *mapCard = nullptr, *touch = nullptr, *pinsRT = nullptr, *mapSafe = nullptr, *mapArea = nullptr;
    Label *tRegion = nullptr, *tRegionSub = nullptr, *tMapStars = nullptr;
    ImageGraphic* mapStarIcon = nullptr;
    Button *pagePrev = nullptr, *pageNext = nullptr, *mapDuelB = nullptr;
    std::vector<ImageGraphic*> pageDots;
    struct Moved {
        Rect* rect;
        Vec2 lying, upright;
        float height;
    };
    std::vector<Moved> moved;  // have another place on an upright screen, all in one row
    std::vector<MapPin> pins;  // by campaign city

    // The card about the chosen pick.
    static constexpr float PopW = 236;
    Rect *pop = nullptr, *popStars = nullptr, *popGoalBox = nullptr, *popBtnRow = nullptr;
    Label *tPopRegion = nullptr, *tPopName = nullptr, *tPopLock = nullptr, *tPopInfo = nullptr, *tPopBest = nullptr;
    std::array<ImageGraphic*, 3> popStar{};
    std::array<GoalLine, 3> popGoal{};
    std::vector<HudKit::RowButton> popBtns;  // Play, Goals, Leaderboard
    ImageGraphic* popPlayIcon = nullptr;

    // The daily city of the region shown.
    Rect *dailyRT = nullptr, *dailySun = nullptr, *dailyLock = nullptr;
    ImageGraphic* dailyRing = nullptr;
    Label *tDaily = nullptr, *tDailySub = nullptr;
    int dailyMinute = -1;  // of the day that were left when it was written
    float dailyPopT = MapPin::LONG_AGO, dailyShakeT = MapPin::LONG_AGO;

    MapPin* PinOf(int pick) { return pick >= 0 && pick < static_cast<int>(pins.size()) ? &pins[pick] : nullptr; }
};

// After a show the map is the player's again, as it was, with a town and its card.
void FreeMap(Hud& hud);
void ShowTown(Hud& hud, int pick);

// The screen's parts, each in a source file of its name.
void BuildHeader(Hud& hud);
void RefreshHeader(Hud& hud);
void UpdatePageArrows(Hud& hud);
void BuildPins(Hud& hud);
void RefreshPins(Hud& hud);
void UpdatePins(Hud& hud);
void BuildPop(Hud& hud);
void RefreshPop(Hud& hud);
void BuildDaily(Hud& hud);
void RefreshDaily(Hud& hud);

// The campaign as the map tells it.
int ShownMask(const Hud& hud, int pick);
bool ShownBeaten(const Hud& hud, int pick);
bool Shut(const Hud& hud, int pick);
int NextTown(const Hud& hud, int region);  // the first that is open and not won, or -1

// Of two pieces, "shackle" and "body".
void Padlock(Rect& parent, Vec2 at, float k, const Color& c);

}  // namespace vantorel
