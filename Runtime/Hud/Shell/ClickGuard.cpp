#include "Runtime/Hud/Shell/ClickGuard.h"

#include <algorithm>
#include <string>

#include "Engine/Canvas/Pointer.h"
#include "Engine/Input.h"
#include "Runtime/Hud/Hud.h"
#include "Runtime/Hud/Kaiju/GearShow.h"
#include "Runtime/Hud/Map/MapShow.h"
#include "Runtime/Hud/Map/RivalShow.h"
#include "Runtime/Hud/Shell/MenuCards.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

// Seconds.
constexpr float KEY_AGAIN = 0.2f;  // a key that follows sooner is pressed twice by mistake
constexpr float REACTION = 0.3f;   // nobody answers sooner to what opens by itself
constexpr float AFTER_RUN = 0.5f;  // who pauses for so long after a run has stopped hammering keys and buttons
constexpr float INSISTS = 2;       // who still hasn't by then means it
constexpr float AT_ONCE = 0.15f;   // what opens so soon after a press was asked for with it

namespace {

// What the player has before him. It is the same once another city was loaded behind it.
struct Front {
    GS state{};
    Menu screen{};
    std::string card, result;  // by name
    DuelEndView::Kind duel{};
    bool celebration = false, rival = false, choice = false;  // on the map
    bool launcher = false;                                    // is shown

    bool operator==(const Front&) const = default;
    bool Empty() const { return state == GS::Title && screen == Menu::None; }  // a scene begins
    // A run's end, but not that of one that was only watched.
    bool Ends(const Front& last) const {
        return !result.empty() && last.result.empty() && duel != DuelEndView::Kind::Replay;
    }
    // Something new lies above the screen.
    bool Covers(const Front& last) const {
        return (!card.empty() && card != last.card) || (celebration && !last.celebration) || (rival && !last.rival) ||
               (choice && !last.choice) || (launcher && !last.launcher);
    }
};

Front Before(const Hud& hud) {
    const Rect* card = hud.cards.Top();
    const Rect* result = nullptr;
    for (const Rect* one : {hud.end.card, hud.win.card, hud.duelEnd.card})
        if (one->active) result = one;
    return {.state = hud.sim.G.state,
            .screen = hud.Where(),
            .card = card ? card->name : "",
            .result = result ? result->name : "",
            .duel = hud.duelEnd.kind,
            .celebration = hud.mapShow.on,
            .rival = hud.rivalShow.on,
            .choice = hud.rivalShow.card,
            .launcher = hud.gearShow.on};
}

Front known;  // in the last frame, maybe of another scene

bool Acts() {
    const auto lifted = [](const Touch& touch) { return touch.phase == TouchPhase::Up; };
    return Input::MouseReleased(MouseButton::Left) || Input::AnyKeyPressed() || Input::BackPressed() ||
           std::ranges::any_of(Input::Touches(), lifted);
}

}  // namespace

ClickGuard::~ClickGuard() { Pointers::Deaf = false; }

void ClickGuard::Update() {
    const float dt = hud.showDt;
    toKeys = std::max(0.0f, toKeys - dt);
    toAll = std::max(0.0f, toAll - dt);
    hammers = std::max(0.0f, hammers - dt);
    const bool acts = Acts();
    sincePress = acts ? 0 : sincePress + dt;
    if (acts && toAll > 0 && hammers > 0) toAll = std::min(AFTER_RUN, hammers);
    if (const Front now = Before(hud); !now.Empty() && now != known) {
        const bool itself = sincePress > AT_ONCE && now.Covers(known);
        toKeys = KEY_AGAIN;
        toAll = std::max(toAll, now.Ends(known) ? AFTER_RUN : itself ? REACTION : 0);
        if (now.Ends(known)) hammers = INSISTS;
        known = now;
    }
    if (hud.runRoot->active) toKeys = toAll = 0;  // a run waits for nobody
    Pointers::Deaf = toAll > 0;
}

bool ClickGuard::Holds() const {
    const Front now = Before(hud);
    return toKeys > 0 || toAll > 0 || (!now.Empty() && now != known);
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
