// Keys outside play: Escape and the back key of a device lead one step back, Enter presses what is next, arrows choose.
#include "Engine/Clock.h"
#include "Engine/Input.h"
#include "Runtime/App/Platform.h"
#include "Runtime/Hud/Duel/DuelWays.h"
#include "Runtime/Hud/Home/CityPick.h"
#include "Runtime/Hud/Home/HubScreen.h"
#include "Runtime/Hud/Home/TitleScreen.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Kaiju/KaijuPanel.h"
#include "Runtime/Hud/League/LadderScreen.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Services/Ads.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Hud::Back() {
    if (backAt >= 0 && Clock::Real() - backAt < 0.25) return;
    backAt = Clock::Real();
    if (Ads::Showing() || map.diving >= 0) return;

    if (moments.ReplayOpen()) return moments.CloseReplay();
    if (mapShow.on) return mapShow.End();
    if (rivalShow.on) return rivalShow.Back();
    if (gearShow.on) return gearShow.Hurry();
    if (lobby.slot >= 0) return lobby.Pick(-1);
    if (cards.Back()) return;
    if (At(Menu::Kaiju)) return kaiju.Close();
    if (pause.inSettings && pause.langList->active) {
        pause.langList->active = false;
        return;
    }
    if (pause.mapSettings) return pause.ShowSettings(false);

    const GS state = sim.G.state;
    if (At(Menu::Lobby) && state == GS::Title) return lobby.Home();
    // Only a phone's own key may end at the home screen; who has a keyboard expects the window to stay.
    const bool phone = Platform::TouchUI() && !Input::KeyPressed(KeyCode::Escape);
    if (phone && (At(Menu::Map) || state == GS::Title)) return Platform::ToBackground();
    if (At(Menu::Map)) return map.Home();
    if (state == GS::Title) return OpenSettings();
    if (sim.Paused) return pause.inSettings ? pause.ShowSettings(false) : sim.SetPaused(false);
    if ((state == GS::Won || state == GS::Over) && guard.Holds()) return;  // that was to pause
    if (state == GS::Won) return win.Continue();
    if (state == GS::Over) return sim.duel.InDuel() ? DuelWays::Press(*this, DuelPress::Escape) : end.ToMap();
    sim.SetPaused(true);
}

void Hud::Enter() {
    if (moments.ReplayOpen() || Ads::Showing()) return;
    const GS state = sim.G.state;
    if (state == GS::Title) return EnterMenu();
    if (state == GS::Won) return win.Continue();
    if (state != GS::Over) return;
    if (!sim.duel.InDuel()) return end.RiseAgain();
    if (!cards.Back()) DuelWays::Press(*this, DuelPress::First);
}

void Hud::EnterMenu() {
    if (sim.warmFrames > 0 || pause.mapSettings) return;
    switch (menu) {
        case Menu::None:
            break;
        case Menu::Title:
            return title.Play();
        case Menu::Hub:
            return hub.Press();
        case Menu::Map:
            return map.Press();
        case Menu::Lobby:
            return lobby.Go();
        case Menu::Kaiju:
            return kaiju.WearSkin();
        case Menu::Ladder:
            return ladder.Close();
    }
}

void Hud::MenuKeys() {
    const int d = Input::KeyPressed(KeyCode::Left) ? -1 : Input::KeyPressed(KeyCode::Right) ? 1 : 0;
    if (d == 0) return;
    if (At(Menu::Kaiju)) return kaiju.Step(d);
    if (At(Menu::Map)) return map.Step(d);
    if (!pause.mapSettings && (At(Menu::Title) || At(Menu::Hub))) choice.Step(d);
}

}  // namespace vantorel
