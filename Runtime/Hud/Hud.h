// The whole interface of a level: the widgets of a run and the screens of the menu, built in code on one canvas.
//
// The shell constructs it with each scene and calls Update once a frame. Every widget, screen and card is an object
// with a class and a header of its own; here stands what concerns all of them. Shell/Frame.cpp shows in which order
// they act.
#pragma once

#include <memory>
#include <span>
#include <string>

#include "Engine/Texture.h"
#include "Runtime/Hud/Cards/EndView.h"
#include "Runtime/Hud/Cards/MomentView.h"
#include "Runtime/Hud/Cards/PauseView.h"
#include "Runtime/Hud/Cards/WinView.h"
#include "Runtime/Hud/Duel/DuelEndView.h"
#include "Runtime/Hud/Duel/DuelView.h"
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
#include "Runtime/Hud/Shell/ClickGuard.h"
#include "Runtime/Hud/Shell/SaveNote.h"
#include "Runtime/Hud/Shell/ShellView.h"

namespace vantorel {

// Where the player is in the menu: on one screen, or on none while a run is played.
enum class Menu { None, Title, Hub, Map, Lobby, Kaiju, Ladder };

class Hud : public HudKit, public ShellView {
public:
    Hud(Sim& sim, std::shared_ptr<const VantAssets> assets);
    ~Hud();

    Sim& sim;
    inline static Hud* live = nullptr;  // the one of this scene
    // A frame of the last scene that still covers the screen, or none.
    inline static TextureRef Carry;
    static void ReleaseCarry();

    // --- A run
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
    ClickGuard guard{*this};  // against clicks that were meant for something else

    // --- The menu
    struct MenuParts;
    std::unique_ptr<MenuParts> menuParts;  // owns those that follow

    // Its screens: Home, Map, League, Kaiju.
    class TitleScreen& title;
    class HubScreen& hub;
    class MapScreen& map;
    class LobbyScreen& lobby;
    class KaijuPanel& kaiju;
    class LadderScreen& ladder;
    // The cards on them: Home, Rewards, Duel.
    class MenuCards& cards;        // what they have in common, and which one is in front
    class LossCard& loss;          // whose progress was damaged
    class CalendarCard& calendar;  // the daily reward
    class ReminderCard& reminder;  // whether reminders are wanted
    class BeatenCard& beaten;      // who beat the player's runs
    class CrateTray& crates;       // on the hub, where they are opened
    class CrateSheet& crateSheet;  // one that isn't ready
    class RevealCard& reveal;      // what was in one
    class QuestCard& quests;
    class PassCard& pass;
    class SeasonCard& season;  // how the last one ended
    class GemShop& gems;
    class PromotionCard& promotion;  // what a new league brings
    // What plays on them: Map, Kaiju, Rewards, Home.
    class MapShow& mapShow;      // celebrates a won run
    class RivalShow& rivalShow;  // introduces duels
    class MapFx& mapFx;
    class GearShow& gearShow;  // of the launcher on the kaiju's back
    class RewardPops& pops;    // what a button has just paid
    class Frozen& frozen;      // covers the change from one scene to the next
    class CityPick& choice;    // the city that the menu is about

    Menu Where() const { return menu; }
    bool At(Menu where) const { return menu == where; }
    void Go(Menu next);      // the screen that is open gives way
    void Leave(Menu where);  // closes it, if it is open
    void OpenSettings();
    void BoardsChanged();

    // --- Every frame
    bool pointerInput = true;  // fingers and mouse steer the kaiju
    void Update(float dt);     // seconds, unscaled
    void Back();               // one step for each press: Shell/Keys.cpp has their order
    bool HidesCity() const;    // an opaque screen covers all of it

    // --- Room
    bool Portrait() const { return lastWidth < lastHeight; }
    // The free band at the top, between score and alarm.
    float GapL() const { return meter.rect->position.x + meter.rect->size.x + 10; }
    float GapR() const { return safeUnits.x + alert.rect->position.x - alert.rect->size.x - 10; }
    void FitCard(Rect& inner, std::span<const RowButton> buttons) const;  // a column with its last row, into their room
    void FitWidth(Label& t, float size) const;                            // a name, in one line across the screen

private:
    void Build();
    void Refresh(float dt);
    void ApplySafeArea();  // fits everything to the screen when that has changed
    void FitScreens(bool portrait);
    void BeginRun();  // when there is a new one, nothing is left of the last
    void UpdateCover();
    void ShowScreens();
    void UpdateMenu();
    void ChooseScreen();  // which one opens where none is: at the start, after a run
    void ChangeLanguage();
    void MenuKeys();
    void Enter();  // the key, outside play
    void EnterMenu();

    Menu menu = Menu::None;
};

}  // namespace vantorel
