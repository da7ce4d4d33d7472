#include "Runtime/Services/Review.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "Engine/Clock.h"
#include "Engine/Guard.h"
#include "Runtime/Services/StoredReal.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

namespace {

constexpr const char* K_WINS = "vantorel.review.wins";
constexpr const char* K_ASKS = "vantorel.review.asks";
constexpr const char* K_LAST = "vantorel.review.last";    // time of the last question
constexpr const char* K_FIRST = "vantorel.review.first";  // time of the first start
constexpr const char* K_PLAYED = "vantorel.review.played";

bool pending = false;
std::optional<double> played;  // seconds; none until the store was read
double playedKept = 0;

void KeepPlayed() {
    StoredReal::Set(K_PLAYED, *played);
    playedKept = *played;
}

}  // namespace

std::function<void()> Review::Sheet;

double Review::PlayedSeconds() {
    if (!played) played = playedKept = std::max(0.0, StoredReal::Get(K_PLAYED));
    return *played;
}

void Review::Played(double seconds) {
    if (seconds <= 0) return;
    played = PlayedSeconds() + seconds;
    if (*played - playedKept >= 5) KeepPlayed();
}

void Review::Keep() {
    if (played && *played != playedKept) KeepPlayed();
    Store::Save();
}

void Review::Seen() {
    if (StoredReal::Get(K_FIRST) > 0) return;
    StoredReal::Set(K_FIRST, Clock::Utc().ToUnix());
    Store::Save();
}

void Review::Won(bool revived) {
    Seen();
    Store::SetInt(K_WINS, Store::Int(K_WINS) + 1);
    Keep();
    pending = !revived;
}

void Review::Shared() {
    Seen();
    pending = true;
}

void Review::Lost() {
    pending = false;
    Keep();
}

bool Review::Pending() { return pending; }

bool Review::Ask() {
    if (!std::exchange(pending, false) || !Sheet) return false;
    const double now = Clock::Utc().ToUnix(), last = StoredReal::Get(K_LAST);
    const int wins = Store::Int(K_WINS), asks = Store::Int(K_ASKS);
    const bool recent = last > 0 && now - last < GAP;  // also after the clock was set back
    if (wins < MIN_WINS || asks >= MAX_ASKS || (asks > 0 && recent) || PlayedSeconds() < MIN_PLAYED) return false;

    Store::SetInt(K_ASKS, asks + 1);
    StoredReal::Set(K_LAST, now);
    Store::Save();
    Telemetry::ReviewAsk(asks + 1, wins, static_cast<int>(PlayedSeconds() / 60));
    Guarded("review", Sheet);
    return true;
}

void Review::ResetStatics() {
    pending = false;
    played.reset();
}

}  // namespace vantorel
