// Notices that the player gets while the game is closed, if wanted: planned when the game goes, cancelled when it is
// back. One a day at most, and only in the evening.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "Engine/DateTime.h"
#include "Runtime/Services/NoticeService.h"

namespace vantorel {

struct Notify {
    static bool ShouldAsk();  // whether the player wants any; never where none can come
    static void Asked(bool yes);
    static bool Wanted();

    static void ChestReady(DateTime utc);  // without saving the store
    static void Schedule();                // when the game goes: plans those that the player wants
    static void Resumed();                 // when it is back: says which one opened it, and cancels the rest

    using Note = NoticeService::Note;
    // Times are the player's own. `crate`: when the one that is unlocking is ready, and what it is called.
    static std::vector<Note> Plan(DateTime now, std::optional<DateTime> crate, const std::string& name);

    static void ResetStatics();  // as in a new process
};

}  // namespace vantorel
