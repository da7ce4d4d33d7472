// The form that asks the player for consent to ads and statistics, where a law wants it. A PC has none, and needs none.
#pragma once

#include <functional>
#include <string>

#include "Engine/Task.h"

namespace vantorel {

struct ConsentService {
    std::function<Task<std::string>()> Gather;  // asks where it must; answers an error, or nothing

    std::function<std::string()> Status;    // "not_required", "required", "obtained"; all else: not known
    std::function<std::string()> Purposes;  // a '1' or '0' for each purpose that the player was asked about
    std::function<bool()> CanRequestAds;
    std::function<bool()> PrivacyOptionsRequired;  // the player must be able to change the answers

    std::function<Task<std::string>()> ShowPrivacyOptions;  // answers like Gather, once the form is closed

    static ConsentService I;
};

inline ConsentService ConsentService::I;

}  // namespace vantorel
