#include "Runtime/Services/Tracking.h"

#include <utility>
#include <vector>

#include "Engine/Log.h"

namespace vantorel {

static std::vector<std::function<void()>> waiting;  // for the answer; none: no question is open

std::function<Tracking::State()> Tracking::Read = [] { return State::NotNeeded; };
std::function<Task<Tracking::State>()> Tracking::Prompt = [] { return Task<State>::Ready(State::NotNeeded); };

static Task<void> AskSystem() {
    static constexpr const char* NAMES[] = {"NotDetermined", "Restricted", "Denied", "Authorized", "NotNeeded"};
    Log::Info("[tracking] asking");
    Tracking::State answer = Tracking::State::NotDetermined;
    try {
        answer = co_await Tracking::Prompt();
    } catch (const std::exception& e) {
        Log::Error(std::string("[tracking] ") + e.what());
    }
    Log::Info(std::string("[tracking] ") + NAMES[static_cast<int>(answer)]);
    for (const std::function<void()>& then : std::exchange(waiting, {})) then();
}

void Tracking::Ask(bool adsAllowed, std::function<void()> then) {
    const bool open = !waiting.empty();
    if (!open && !(adsAllowed && Read() == State::NotDetermined)) return then();
    waiting.push_back(std::move(then));
    if (!open) AskSystem().Drop();
}

}  // namespace vantorel
