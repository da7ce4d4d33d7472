// Who shows a notice while the game is closed. A PC has nobody for it: the record is empty, and the player isn't asked.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "Engine/DateTime.h"

namespace vantorel {

struct NoticeService {
    struct Note {
        DateTime local;  // when, by the player's clock
        std::string title, body;
        std::string kind;  // "chest", "calendar", "away3" or "away7"
    };
    struct Opened {
        std::string id, kind;
    };
    // Once in a process: how the player finds these notices in the system's settings.
    std::function<void(const std::string& channel, const std::string& name, const std::string& description)> Start;
    std::function<std::string()> AskPermission;  // answers where the question stands: "pending", "granted" or "denied"
    std::function<void(const Note& note)> Schedule;
    std::function<void()> CancelAll;
    std::function<std::optional<Opened>()> LastOpened;  // the notice that the player tapped last

    static NoticeService I;
};

inline NoticeService NoticeService::I;

}  // namespace vantorel
