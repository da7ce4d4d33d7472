// Short lists of ids in the preference store, the newest last.
#pragma once

#include <string>
#include <vector>

namespace vantorel {

struct OnlinePrefs {
    static std::vector<std::string> List(const char* key);
    static bool Holds(const char* key, const std::string& id);
    // Puts an id at the end, drops the oldest beyond `keep`, and saves.
    static void Push(const char* key, const std::string& id, size_t keep);
};

}  // namespace vantorel
