/*
 * Collects fed input in a queue and turns it into the state of a frame. The Feed functions only
 * append; BeginFrame clears what belonged to the last frame and then hands each entry, in order,
 * to the Take for its kind. Touch and mouse input that would cover up a change already made in
 * this frame goes to later, which becomes the head of the next queue. All of it lives in globals
 * without a lock, so feeding, reading and BeginFrame belong on one thread.
 */
#include "Engine/Input.h"

#include <algorithm>
#include <array>
#include <variant>
#include <vector>

namespace vantorel {

namespace {

struct FedTouch {
    int id;
    TouchPhase phase;
    Vec2 position;
};
struct FedButton {
    MouseButton button;
    bool down;
};
struct FedKey {
    KeyCode key;
    bool down;
};
struct FedMouse {
    Vec2 position;
};
struct FedWheel {
    Vec2 notches;
};
struct FedBack {};
struct FedCancel {};
using Fed = std::variant<FedTouch, FedButton, FedKey, FedMouse, FedWheel, FedBack, FedCancel>;

// A key or button over one frame.
struct Press {
    bool held = false, pressed = false, released = false;

    // Only a real change leaves a mark, so repeated downs of a held key count once. Down and up
    // within one frame leave pressed and released true and held false, and the short press is
    // still seen.
    void Set(bool down) {
        pressed |= down && !held;
        released |= !down && held;
        held = down;
    }
    void NextFrame() { pressed = released = false; }
};

struct State {
    std::vector<Touch> touches;
    std::array<Press, 3> buttons;
    std::array<Press, static_cast<std::size_t>(KeyCode::Count)> keys;
    Vec2 mouse{0}, wheel{0};
    bool back = false;
};

State state;
// Between frames later is empty: BeginFrame clears queue and then swaps the two.
std::vector<Fed> queue, later;

bool Ended(const Touch& touch) { return touch.phase == TouchPhase::Up || touch.phase == TouchPhase::Cancelled; }

// Down, Move and Up of one finger fed together: Down adds the touch, the other two wait. In the
// next frame Move is applied and Up replaces it, so the game sees Down, then Up at the last
// position.
void Take(const FedTouch& fed) {
    auto touch = std::find_if(state.touches.begin(), state.touches.end(), [&](auto& t) { return t.id == fed.id; });
    bool known = touch != state.touches.end();
    // One change of phase a frame: what follows on it waits, in its order.
    bool waits = std::any_of(later.begin(), later.end(), [&](const Fed& other) {
        auto* earlier = std::get_if<FedTouch>(&other);
        return earlier && earlier->id == fed.id;
    });
    // An ended touch is still in the list until the next frame, so a new Down with the same id has
    // to wait for its removal.
    if (waits || (known && (touch->phase == TouchPhase::Down || Ended(*touch)))) {
        later.push_back(fed);
    } else if (known && fed.phase != TouchPhase::Down) {
        touch->phase = fed.phase;
        touch->position = fed.position;
    } else if (!known && fed.phase == TouchPhase::Down) {
        // A Move or Up of an unknown id, or a Down of one already there, fits no branch and is
        // dropped.
        state.touches.push_back({fed.id, fed.position, TouchPhase::Down});
    }
}

bool OfMouse(const Fed& fed) { return std::holds_alternative<FedMouse>(fed) || std::holds_alternative<FedButton>(fed); }

int behind = 0;  // frames in a row after which something of the mouse still waited

// A button goes down and up where the mouse was then, however long a frame takes: what the hand does next waits.
// Whoever clicks faster than frames come would be heard long after he has stopped, so after some frames all is taken at
// once.
template <class T>
bool MouseWaits(const T& fed, bool next) {
    constexpr int MOST_BEHIND = 5;
    // Once one mouse entry waits, those after it wait too, or a move could overtake its click.
    // After five such frames in a row nothing waits any more, later holds no mouse input, and
    // BeginFrame sets behind back to 0.
    const bool waits = behind < MOST_BEHIND && (next || std::any_of(later.begin(), later.end(), OfMouse));
    if (waits) later.push_back(fed);
    return waits;
}

void Take(const FedButton& fed) {
    Press& button = state.buttons[static_cast<std::size_t>(fed.button)];
    // Down, up, down in one frame: the first two make a click now, the second down waits for the
    // next frame. An up does not start a wait itself.
    if (!MouseWaits(fed, fed.down && button.released)) button.Set(fed.down);
}

void Take(const FedKey& fed) {
    Press& key = state.keys[static_cast<std::size_t>(fed.key)];
    // Has to come before Set, which makes held true; afterwards a first press would look like a
    // repeat.
    state.back |= fed.key == KeyCode::Escape && fed.down && !key.held;
    key.Set(fed.down);
}

void Take(const FedMouse& fed) {
    const bool clicking = std::any_of(state.buttons.begin(), state.buttons.end(),
                                      [](auto& button) { return button.pressed || button.released; });
    // After a click in this frame, a move elsewhere waits, so that MousePosition still answers
    // where the click took place.
    if (!MouseWaits(fed, clicking && fed.position != state.mouse)) state.mouse = fed.position;
}

void Take(const FedWheel& fed) { state.wheel += fed.notches; }
void Take(const FedBack&) { state.back = true; }

void Take(const FedCancel&) {
    // A touch that went down in this frame keeps its Down, and its cancel waits for the next one.
    for (std::size_t i = 0; i < state.touches.size(); ++i)
        Take(FedTouch{state.touches[i].id, TouchPhase::Cancelled, state.touches[i].position});
    // Buttons that still wait are dropped first, or one could go down again in the next frame
    // after everything was let go.
    std::erase_if(later, [](const Fed& fed) { return std::holds_alternative<FedButton>(fed); });
    for (Press& button : state.buttons) button.Set(false);
    for (Press& key : state.keys) key.Set(false);
}

}  // namespace

// The span looks into the state itself, so it must not be kept past the next BeginFrame or Reset.
std::span<const Touch> Input::Touches() { return state.touches; }

Vec2 Input::MousePosition() { return state.mouse; }
bool Input::MouseHeld(MouseButton button) { return state.buttons[static_cast<std::size_t>(button)].held; }
bool Input::MousePressed(MouseButton button) { return state.buttons[static_cast<std::size_t>(button)].pressed; }
bool Input::MouseReleased(MouseButton button) { return state.buttons[static_cast<std::size_t>(button)].released; }
Vec2 Input::Wheel() { return state.wheel; }

bool Input::KeyHeld(KeyCode key) { return state.keys[static_cast<std::size_t>(key)].held; }
bool Input::KeyPressed(KeyCode key) { return state.keys[static_cast<std::size_t>(key)].pressed; }
bool Input::AnyKeyPressed() {
    return std::any_of(state.keys.begin(), state.keys.end(), [](const Press& key) { return key.pressed; });
}
bool Input::BackPressed() { return state.back; }

void Input::FeedTouch(int id, TouchPhase phase, Vec2 position) { queue.push_back(FedTouch{id, phase, position}); }
void Input::FeedMouse(Vec2 position) { queue.push_back(FedMouse{position}); }
void Input::FeedButton(MouseButton button, bool down) { queue.push_back(FedButton{button, down}); }
void Input::FeedWheel(Vec2 notches) { queue.push_back(FedWheel{notches}); }
void Input::FeedKey(KeyCode key, bool down) { queue.push_back(FedKey{key, down}); }
void Input::FeedBack() { queue.push_back(FedBack{}); }
void Input::FeedCancel() { queue.push_back(FedCancel{}); }

void Input::BeginFrame() {
    // Ended touches have had their frame by now. They must go before the next line, which would
    // turn them into Still ones.
    std::erase_if(state.touches, Ended);
    for (Touch& touch : state.touches) touch.phase = TouchPhase::Still;
    for (Press& button : state.buttons) button.NextFrame();
    for (Press& key : state.keys) key.NextFrame();
    state.wheel = Vec2(0);
    state.back = false;

    for (const Fed& fed : queue) std::visit([](const auto& one) { Take(one); }, fed);
    // Counted after the whole queue is through, so each frame adds at most one, however much
    // waits.
    behind = std::any_of(later.begin(), later.end(), OfMouse) ? behind + 1 : 0;
    queue.clear();
    std::swap(queue, later);  // what waits comes before what is fed from now on
}

void Input::Reset() {
    state = {};
    queue.clear();
    later.clear();
    behind = 0;
}

}  // namespace vantorel
