// The player's consent to ads and statistics: asks for it once in a process, and starts both as far as they are
// allowed.
#pragma once

namespace vantorel {

struct Consent {
    enum class State { Unknown = 0, NotRequired = 1, Required = 2, Obtained = 3 };
    static constexpr double RETRY = 60;  // seconds from one try to the next

    static void Gather();
    static void Retry();  // every frame in the menus: tries again after a failure

    static State Status();
    static bool CanRequestAds();
    static bool AnalyticsAllowed();
    static bool AdSignalsAllowed() { return Status() == State::NotRequired; }

    inline static bool PrivacyChoices = false;  // the player must be able to change the answers
    static void ShowPrivacyOptions();

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
