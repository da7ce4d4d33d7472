#include "Engine/Clock.h"

#include <chrono>
#include <cmath>
#include <ctime>
#include <optional>

namespace vantorel {

namespace {

constexpr std::int64_t TicksPerSecond = 10'000'000;
constexpr std::int64_t TicksTo1970 = 621'355'968'000'000'000;

const auto started = std::chrono::steady_clock::now();

std::optional<double> heldReal;
std::optional<std::int64_t> heldUtc;
std::int64_t heldZone = 0;

}  // namespace

double Clock::Real() {
    if (heldReal) return *heldReal;
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - started).count();
}

std::int64_t Clock::UtcTicks() {
    if (heldUtc) return *heldUtc;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    return TicksTo1970 + std::chrono::duration_cast<std::chrono::nanoseconds>(now).count() / 100;
}

std::int64_t Clock::LocalTicks() {
    if (heldUtc) return *heldUtc + heldZone;
    std::int64_t utc = UtcTicks();
    std::time_t seconds = static_cast<std::time_t>((utc - TicksTo1970) / TicksPerSecond);
    std::tm local{};
    localtime_r(&seconds, &local);
    return utc + local.tm_gmtoff * TicksPerSecond;
}

void Clock::SetReal(double seconds) { heldReal = seconds; }

void Clock::SetUtc(std::int64_t ticks, std::int64_t zoneTicks) {
    heldUtc = ticks;
    heldZone = zoneTicks;
}

void Clock::Advance(double seconds) {
    if (heldReal) *heldReal += seconds;
    if (heldUtc) *heldUtc += std::llrint(seconds * TicksPerSecond);
}

void Clock::Release() {
    heldReal.reset();
    heldUtc.reset();
}

}  // namespace vantorel
