// How long ago a run was recorded, in the unit that suits it.
#pragma once

#include <algorithm>
#include <cstdint>

#include "Engine/Clock.h"

namespace vantorel {

struct RunAge {
    enum Unit { Minutes, Hours, Days };
    int count;
    Unit unit;

    static RunAge Of(int64_t when) {  // UTC, in ticks
        const int64_t passed = (Clock::Utc().ticks - when) / TimeSpan::MINUTE;
        const int minutes = static_cast<int>(std::clamp<int64_t>(passed, 1, 99 * 365 * 24 * 60));
        if (minutes < 60) return {minutes, Minutes};
        if (minutes < 48 * 60) return {minutes / 60, Hours};
        return {minutes / (24 * 60), Days};
    }
};

}  // namespace vantorel
