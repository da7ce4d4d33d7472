// The campaign map's interface: pins over the towns of one region, the card about the chosen one, and the day's city.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Map/MapWorld.h"

namespace vantorel {

// Times are on the interface's clock.
struct MapPin {
    static constexpr float LONG_AGO = -9;
    int pick;
    bool cap;  // its region's capital
    float d;   // the badge's diameter
    float popT = LONG_AGO, shakeT = LONG_AGO;
    std::array<float, 3> starPopT{LONG_AGO, LONG_AGO, LONG_AGO};
    float under = 0;  // how far it has grown below the mouse, up to 1

    Rect *rect = nullptr, *badge = nullptr, *starsRect = nullptr, *nameRect = nullptr, *lockIcon = nullptr;
    ImageGraphic *ring = nullptr, *halo = nullptr, *pulse = nullptr, *stem = nullptr;
    Graphic* mark = nullptr;  // its number, or a capital's star
    std::array<ImageGraphic*, 3> stars{};
};

class MapScreen : public HudPart {
public:
    using HudPart::HudPart;

    void Build();
    void Lay(bool portrait);
    void Open();
    void Hide();
    void Update();
    void Refresh();
    void RefreshDay();  // what the time of the day and the leaderboards change

    // What the player does.
    void Tap(int p);
    void Step(int d);
    void TurnPage(int d);
    void Press();  // Enter
    void Go();     // into the chosen town
    void Home();

    void ShowTown(int pick);
    void HoldOver(const MapSlot& town, float rate);  // leads the camera close above it; 3 to 7 is a good rate
    // After a show the map is the player's again, as it was, with a town and its card.
    void GiveBack();
    int PageTown(int region) const;  // that a page chooses first
    bool Playing() const;            // a show, or the dive into a town
    const char* Ambience() const { return ambience.c_str(); }
    MapPin* PinOf(int pick) { return pick >= 0 && pick < static_cast<int>(pins.size()) ? &pins[pick] : nullptr; }

    // The campaign as the map tells it. What a running show has yet to tell is shown as it was before.
    struct Told {
        int pick = -1;  // the town that was won, with these stars so far
        int mask = 0;
        int unlanded = 0;       // its new stars that are still in the air
        std::vector<int> shut;  // picks whose locks are still to break
    } told;
    int ShownMask(int pick) const;
    bool Shut(int pick) const;

    std::unique_ptr<MapWorld> world;  // none until the map is first opened
    int selected = 0;                 // the chosen pick, a town or a daily city
    int page = 0;                     // the region shown
    int diving = -1;                  // the pick into which the camera dives
    int pullOut = 0;                  // frames until the close-up of the title screen is let go
    float reviewAt = -1;              // when to ask for a review
    bool popOpen = false, popGoalsOn = false;
    float popInAt = 0;  // when it opened last

    // The pins fade as one (pinsRect->alpha), and so does what lies in the safe area (safe->alpha).
    Rect *card = nullptr, *pinsRect = nullptr, *safe = nullptr, *area = nullptr;
    Rect* toast = nullptr;     // about a new skin; made when it is first shown
    std::vector<MapPin> pins;  // by campaign city
    Label *tRegionSub = nullptr, *tStars = nullptr;
    Button *pagePrev = nullptr, *pageNext = nullptr, *duelB = nullptr;

    // The card about the chosen pick.
    Rect *pop = nullptr, *popGoalBox = nullptr;
    Label *tPopRegion = nullptr, *tPopName = nullptr, *tPopInfo = nullptr, *tPopBest = nullptr;
    std::array<GoalLine, 3> popGoal{};
    std::vector<RowButton> popBtns;  // Play, Goals, Leaderboard

    // The daily city of the region shown.
    Rect *dailyRect = nullptr, *dailyLock = nullptr;
    ImageGraphic* dailyRing = nullptr;
    Label *tDaily = nullptr, *tDailySub = nullptr;
    float dailyPopT = MapPin::LONG_AGO, dailyShakeT = MapPin::LONG_AGO;

private:
    // Screen.cpp
    bool Covered() const;
    void OpenPop();
    void Select(int pick);
    void Opaque();
    void WireTouch();
    void ReleaseCloseUp();
    void AskForReview();
    void RefreshClocks();
    bool ShownBeaten(int pick) const;
    int NextTown(int region) const;  // the first that is open and not won, or -1

    int backTo = -1;  // chosen when the player left for the kaiju's panel
    std::string ambience;

    // Header.cpp
    bool Resting() const;
    void OpenKaiju();
    void OpenShop();
    void BuildTexts();
    void BuildButtons();
    void BuildPages();
    std::string RegionLine(int region) const;
    void BuildHeader();
    void RefreshHeader();
    void UpdatePageArrows();

    Label* tRegion = nullptr;
    ImageGraphic* starIcon = nullptr;
    std::vector<ImageGraphic*> pageDots;
    struct Moved {
        Rect* rect;
        Vec2 lying, upright;
        float height;
    };
    std::vector<Moved> moved;  // have another place on an upright screen, all in one row

    // Pins.cpp
    void BuildBadge(MapPin& pin);
    void BuildPin(int pick);
    void BuildPins();
    void RefreshPin(MapPin& pin, bool next) const;
    void RefreshPins();
    void PlacePin(MapPin& pin) const;
    void UpdatePins();

    // Pop.cpp
    void AddPopButton(const char* label, bool primary, Action action);
    void BuildPopButtons();
    void BuildPop();
    void FillGoals(int pick) const;
    void FillButtons(bool open, bool daily) const;
    float LayButtons() const;
    void PlacePop() const;
    void RefreshPop();

    Rect *popStars = nullptr, *popBtnRow = nullptr;
    Label* tPopLock = nullptr;
    std::array<ImageGraphic*, 3> popStar{};
    ImageGraphic* popPlayIcon = nullptr;

    // Daily.cpp
    std::string DailyLine(int pick, bool open) const;
    void BuildDaily();
    void RefreshDaily();

    Rect* dailySun = nullptr;
    int dailyMinute = -1;  // of the day that were left when it was written

    // Dive.cpp: the map under the player's fingers, and the way from it into a town.
    bool Fixed() const;
    void Drag(Vec2 pixels);
    void DragEnd(Vec2 pixels);
    void Zoom(float factor);
    void Pinch();
    void BeginDive(int p);
    void UpdateDive();

    Rect* touch = nullptr;
    Vec2 dragSum{0};                // the way of this drag, in pixels
    float pinchD = 0;               // the distance of two fingers, in pixels
    float diveT = 0, diveLand = 0;  // seconds since the dive began, and of the kaiju's leap in it

    // LeftNote.cpp: that a daily run which was left has counted; made when it is first shown.
    void BuildNote();
    void MaybeLeftNote();

    static constexpr float LEFT_NOTE_FOR = 4.6f;  // seconds
    Rect* leftNote = nullptr;
    Label* tLeftNote = nullptr;
    float leftNoteT = 0;  // seconds that it still shows
};

// Of two pieces, "shackle" and "body".
void Padlock(Rect& parent, Vec2 at, float k, const Color& c);

}  // namespace vantorel
