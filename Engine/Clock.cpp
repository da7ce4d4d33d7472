#include "Engine/Clock.h"

#include <chrono>
#include <optional>

namespace vantorel {

namespace {

const auto started = std::chrono::steady_clock::now();

std::optional<double> heldReal;
std::optional<DateTime> heldUtc;
TimeSpan heldAhead;

}  // namespace

double Clock::Real() {
    if (heldReal) return *heldReal;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - started).count();
}

DateTime Clock::Utc() { return heldUtc ? *heldUtc : DateTime::SystemUtc(); }
DateTime Clock::Local() { return heldUtc ? *heldUtc + heldAhead : Utc().ToLocal(); }

void Clock::SetReal(double seconds) { heldReal = seconds; }

void Clock::SetUtc(DateTime utc, TimeSpan ahead) {
    heldUtc = utc;
    heldAhead = ahead;
}

void Clock::Advance(double seconds) {
    if (heldReal) *heldReal += seconds;
    if (heldUtc) *heldUtc = *heldUtc + TimeSpan::Seconds(seconds);
}

void Clock::Release() {
    heldReal.reset();
    heldUtc.reset();
}

}  // namespace vantorel
