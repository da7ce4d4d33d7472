// Who delivers ads. A PC has nobody for it: the record is empty, and the game offers none.
#pragma once

#include <functional>
#include <string>

#include "Engine/Task.h"

namespace vantorel {

struct AdService {
    struct Impression {
        std::string network, format, unit;
        double revenue = 0;  // US dollars
    };
    std::function<Task<std::string>(std::string appKey)> Start;  // answers an error, or nothing
    std::function<void(std::function<void(const Impression&)>)> OnImpression;

    // An ad that pays a reward. What it reports comes on the main thread; the reward may come after the closing.
    struct Reports {
        std::function<void()> loaded;
        std::function<void(const std::string& code, const std::string& message)> loadFailed;
        std::function<void()> showFailed, rewarded, closed;
    };
    struct Ad {
        std::function<void()> Load, Show;
        std::function<bool()> Ready;
    };
    std::function<Ad(std::string unit, Reports reports)> MakeRewarded;

    static AdService I;
};

inline AdService AdService::I;

}  // namespace vantorel
