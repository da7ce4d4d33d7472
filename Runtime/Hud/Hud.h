// The whole interface of a level: the screens of a run and those of the menu, built in code on one canvas.
//
// The shell constructs it with each scene and calls Update once a frame. Each screen has a record (…View.h) with its
// widgets and state, and a source file of the same name with its operations; the record tells what is there, this
// header who can be called. The orders of Build, Refresh and RefreshCities (Shell/Frame.cpp), Back and BackCard
// (Shell/Back.cpp) are fixed: a new screen puts its body where its call already stands.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Texture.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Hud/Cards/EndView.h"
#include "Runtime/Hud/Cards/GoalLine.h"
#include "Runtime/Hud/Cards/MomentView.h"
#include "Runtime/Hud/Cards/PauseView.h"
#include "Runtime/Hud/Cards/WinView.h"
#include "Runtime/Hud/Duel/DuelEndView.h"
#include "Runtime/Hud/Duel/DuelView.h"
#include "Runtime/Hud/Duel/LeagueStrip.h"
#include "Runtime/Hud/Home/HomeView.h"
#include "Runtime/Hud/Kit/HudKit.h"
#include "Runtime/Hud/Run/AlertView.h"
#include "Runtime/Hud/Run/ArrivalView.h"
#include "Runtime/Hud/Run/BannerView.h"
#include "Runtime/Hud/Run/BossView.h"
#include "Runtime/Hud/Run/CalloutView.h"
#include "Runtime/Hud/Run/ComboView.h"
#include "Runtime/Hud/Run/IntroView.h"
#include "Runtime/Hud/Run/MeterView.h"
#include "Runtime/Hud/Run/PortalView.h"
#include "Runtime/Hud/Run/PowerUpView.h"
#include "Runtime/Hud/Run/RoomView.h"
#include "Runtime/Hud/Run/TouchView.h"
#include "Runtime/Hud/Run/VitalsView.h"
#include "Runtime/Hud/Shell/SaveNote.h"
#include "Runtime/Hud/Shell/ShellView.h"

namespace vantorel {

class Sim;
enum class PU;
struct ChestContents;

class Hud : public HudKit, public ShellView, public HomeView {
public:
    Hud(Sim& sim, std::shared_ptr<const VantAssets> assets);
    ~Hud();

    Sim& sim;
    inline static Hud* live = nullptr;  // the one of this scene
    // A frame of the last scene that still covers the screen, or none.
    inline static TextureRef Carry;
    static void ReleaseCarry();

    // The widgets and cards of a run, each in the header of that name.
    TouchView touch{*this};
    MeterView meter{*this};
    AlertView alert{*this};
    ComboView combo{*this};
    VitalsView vitals{*this};
    PowerUpView powerUps{*this};
    RoomView room{*this};
    CalloutView stamps{*this};
    BannerView banner{*this};
    IntroView intro{*this};
    ArrivalView arrival{*this};
    PortalView pointer{*this};
    BossView boss{*this};
    PauseView pause{*this};
    EndView end{*this};
    WinView win{*this};
    MomentView moments{*this};
    DuelView duel{*this};
    DuelEndView duelEnd{*this};
    SaveNote saveNote{*this};

    // --- Every frame
    bool pointerInput = true;  // fingers and mouse steer the kaiju
    void Update(float dt);     // seconds, unscaled
    bool HidesCity() const;    // an opaque screen covers all of it
    void Refresh(float dt);
    void BeginRun();       // when there is a new one, nothing is left of the last
    void RefreshCities();  // the menu
    void ApplySafeArea();  // fits everything to the screen when that has changed
    void FitCard(Rect& inner, std::span<const RowButton> buttons) const;  // a column with its last row, into their room
    bool Portrait() const { return lastWidth < lastHeight; }
    // The free band at the top, between score and alarm.
    float GapL() const { return meter.tlPlate->position.x + meter.tlPlate->size.x + 10; }
    float GapR() const { return safeUnits.x + alert.trPlate->position.x - alert.trPlate->size.x - 10; }

    // --- Back, one step for each press
    void Back();
    bool BackCard();  // closes the topmost card

    // --- Intro, arrival, portal, boss
    void FitWidth(Label& t, float size) const;  // a name, in one line across the screen

    // --- Goals and names that several screens share
    GoalLine GoalRow(Rect& parent, int i, float w, float size) const;
    static void ShowStars(const std::array<ImageGraphic*, 3>& stars, int mask);  // -1 hides them
    static std::string OpenedText(int p);
    static std::string SlotName(int slot);

    // --- Duels
    // Into a duel, through its lobby: against that run if it still counts, or else one that the game finds.
    static void MapDuel(const RunRef& named = {});
    void DuelToMap();  // and home
    void LeaveDuel();

    // --- Cards of the menu, at any size and shape of the window
    // Covers the screen with the dark veil. Its child "safe" keeps to the safe area and has at least `least` units:
    // where there is less room it is scaled down as a whole.
    Rect& Screen(const char* name, bool takesTaps, Vec2 least = {750, 390});
    // A panel in the middle, above a veil that takes all taps. Answers the panel; its parent is the card.
    Rect& Modal(const char* name, float veil, Vec2 size);

    // --- Title screen, and the keys of the menu
    void BuildTitle();
    void ShowTitleScreen(bool on);
    bool TitleComesIn() const;  // its name and button do
    void UpdateTitleScreen();
    void TitlePlay();
    void UpdateTitleKeys();
    void MenuGo();  // Enter outside play

    // --- The city that the menu is about
    void Pick(int d);
    void ShowPick();
    void UpdatePreview(bool onTitle);

    // --- Frozen frames, behind which one scene follows another
    TextureRef GrabGameFrame();  // the city, without the interface
    void ShowFrame(const TextureRef& frame);
    void ShowCarry(bool hold);
    void BeginDissolve();  // from a won run to the map
    void UpdateDissolve();

    // --- The campaign map
    void BuildMap();
    void ShowMap(bool on);
    void CloseMap();
    void UpdateMap();
    void RefreshMap();
    void LayoutMap(bool portrait);
    const char* MapAmbience() const;
    void MapSettings();
    void MapHome();
    void MapTap(int p);
    void MapEnter();
    void MapGo();  // into the chosen town
    void MapStep(int d);
    void TurnPage(int d);
    int PageTown(int region) const;  // that a page chooses first
    void BoardsChanged();

    void MapDrag(Vec2 pixels);
    void MapDragEnd(Vec2 pixels);
    void MapZoom(float factor);
    void MapPinch();
    void BeginDive(int p);
    void UpdateDive();

    // --- What the map celebrates
    void BeginShow(const Celebration& c);
    void UpdateShow();
    void EndShow();
    static bool DuelUnlockPending();
    void BeginRivalShow();
    void UpdateRivalShow();
    void RivalShakeCam();
    void EndRivalShow(bool toTown);
    void RivalBack();
    void UpdateFx();
    static float Punch(float u, float from);  // the scale of what slams in, `u` seconds ago

    // --- The hub, and what pops up on it
    void BuildHub();
    void ShowHub(bool on);
    void UpdateHub();
    void RefreshHub();        // rewrites what it says
    bool HubPopUp() const;    // one is up
    bool HubCovered() const;  // a full card hides the hub
    static void HubSeen(const char* part, bool shown);
    static RunRef HubRival();  // the next to race, or none
    void MaybeLeftPrize();
    void MaybeLeftNote();
    void BuildCalendar();
    void ShowCalendar(bool on);
    void MaybeCalendar();
    void ShowNotifyAsk(const std::string& head, const std::string& sub);
    void MaybeNotifyAsk();
    bool NotifyAskForCrate();  // after a duel that won one; whether it asks
    void MaybeBeats();
    // The crate that is being unlocked.
    struct CrateWait {
        std::string name, left;
        int minutes = 0;
    };
    static std::optional<CrateWait> CrateOpening();

    // --- Crates, quests, season pass
    void BuildChestTray(Rect& tray);
    void UpdateChestTray();
    void RefreshChestSheet();
    void ShowReveal(const ChestContents& contents, const std::string& kicker);
    void ShowQuests(bool on);
    void UpdateQuests();
    void ShowPass(bool on);
    void UpdatePass();
    void MaybeSeasonCard();

    // --- The kaiju's panel: upgrades, add-ons, skins; what gems buy
    void BuildSkins();
    void BuildUpgrades();
    void ShowSkins(bool on, bool upgrades = true);
    void SkinStep(int d);
    void SkinWear();
    void RefreshSkins(bool onTitle);
    void UpdateUpgrades();
    void UpdateAddOnsTab();
    static std::string AddOnEffect(AddOn a, int level);
    void UpdateGearShowUi();
    void HurryGearShow();
    void ShowGemShop(bool on, int tab, const std::string& from);
    void UpdateGemShop();

    // --- Lobby and leagues
    void BuildLobby();
    void ShowLobby(bool on);
    void RefreshLobby();
    void LobbyHome();
    void LobbyPick(int slot);
    void ShowLadder(bool on);
    bool LadderOpen() const;
    void MaybeFirstReach();
    void MaybeLadder();

private:
    void Build();
    void FitScreens(bool portrait);
    void UpdateCover();
    void ShowScreens();
    void FitCards();
};

}  // namespace vantorel
