#include "Runtime/Hud/Shell/ClickGuard.h"

#include <algorithm>
#include <array>
#include <string>

#include "Engine/Canvas/Pointer.h"
#include "Engine/Input.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/League/LobbyScreen.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// Seconds for which nothing is taken. Whose run has just ended was hammering keys and buttons.
constexpr float OPENS = 0.3f, AFTER_RUN = 0.8f;

namespace {

// What the player has before him. It is the same once another city was loaded behind it.
struct Front {
    GS state{};
    Menu screen{};
    std::string card, result;  // by name
    DuelEndView::Kind duel{};
    std::array<bool, 9> above{};

    bool operator==(const Front&) const = default;
};

Front Seen(const Hud& hud) {
    Front front{.state = hud.sim.G.state, .screen = hud.Where(), .duel = hud.duelEnd.kind};
    if (const Rect* card = hud.cards.Top()) front.card = card->name;
    for (const Rect* card : {hud.end.card, hud.win.card, hud.duelEnd.card})
        if (card->active) front.result = card->name;
    const PauseView& pause = hud.pause;
    const bool settings = pause.card->active && pause.inSettings;
    front.above = {pause.card->active,
                   settings,
                   settings && pause.langList->active,
                   hud.moments.ReplayOpen(),
                   hud.lobby.slot >= 0,
                   hud.mapShow.on,
                   hud.gearShow.on,
                   hud.rivalShow.on,
                   hud.rivalShow.card};
    return front;
}

}  // namespace

ClickGuard::~ClickGuard() { Pointers::Deaf = false; }

void ClickGuard::Update() {
    static Front last;
    left = std::max(0.0f, left - hud.showDt);
    const Front now = Seen(hud);
    const bool begins = now.state == GS::Title && now.screen == Menu::None;  // a scene, in which nothing is open yet
    if (!begins && now != last) {
        const bool ended = !now.result.empty() && (now.result != last.result || now.duel != last.duel);
        // A run waits for nobody, and whoever goes back with the key has no second click on its way.
        const float wait = ended ? AFTER_RUN : Input::KeyPressed(KeyCode::Escape) ? 0 : OPENS;
        left = hud.runRoot->active ? 0 : std::max(left, wait);
        last = now;
    }
    Pointers::Deaf = Holds();
}

// Whoever buys level after level clicks fast, too, but not as fast as a double click.
bool ClickGuard::FirstClick(const Rect& button) {
    constexpr float DOUBLE = 0.25f;  // seconds
    if (boughtWith == &button && hud.uiNow - boughtAt < DOUBLE) return false;
    boughtWith = &button;
    boughtAt = hud.uiNow;
    return true;
}

}  // namespace vantorel
