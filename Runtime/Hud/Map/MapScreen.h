// The campaign map's interface: the region shown, and what the player does on it. The city is chosen here.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"
#include "Runtime/Hud/Map/DailyPanel.h"
#include "Runtime/Hud/Map/LeftNote.h"
#include "Runtime/Hud/Map/MapPins.h"
#include "Runtime/Hud/Map/ToldCampaign.h"
#include "Runtime/Hud/Map/TownCard.h"
#include "Runtime/Map/MapWorld.h"

namespace vantorel {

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
    void Tap(int pick);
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
    void ShowWaysOut();  // those for which the card of the chosen town leaves room

    std::unique_ptr<MapWorld> world;  // none until the map is first opened
    ToldCampaign told;
    int selected = 0;     // the chosen pick, a town or a daily city
    int page = 0;         // the region shown
    int diving = -1;      // the pick into which the camera dives
    int pullOut = 0;      // frames until the close-up of the title screen is let go
    float reviewAt = -1;  // when to ask for a review, on the interface's clock

    MapPins pins{hud};
    TownCard town{hud};  // about the chosen pick
    DailyPanel daily{hud};

    Rect *card = nullptr, *safe = nullptr, *area = nullptr;  // what lies in the safe area fades as one
    Label *tRegionSub = nullptr, *tStars = nullptr;
    Button *pagePrev = nullptr, *pageNext = nullptr, *duelB = nullptr;

private:
    // Screen.cpp
    bool Covered() const;
    void OpenTown();
    void Select(int pick);
    void Opaque();
    void ReleaseCloseUp();
    void AskForReview();

    LeftNote leftNote{hud};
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

    Label* tRegion = nullptr;
    ImageGraphic* starIcon = nullptr;
    std::vector<ImageGraphic*> pageDots;
    struct Moved {
        Rect* rect;
        Vec2 lying, upright;
        float height;
    };
    std::vector<Moved> moved;  // have another place on an upright screen, all in one row

    // Dive.cpp: the map under the player's fingers, and the way from it into a town.
    void WireTouch();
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
};

}  // namespace vantorel
