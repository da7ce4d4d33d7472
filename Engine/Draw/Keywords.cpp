#include "Engine/Draw/Keywords.h"

#include <algorithm>
#include <deque>
#include <string>

#include "Engine/Log.h"

namespace vantorel {

static std::deque<std::string>& All() {
    static std::deque<std::string> all;
    return all;
}

uint64_t Keywords::Bit(std::string_view keyword) {
    auto& all = All();
    size_t index = std::find(all.begin(), all.end(), keyword) - all.begin();
    if (index == 64) {
        Log::Error("[shader] too many keywords, none left for " + std::string(keyword));
        return 0;
    }
    if (index == all.size()) all.emplace_back(keyword);
    return uint64_t{1} << index;
}

std::string_view Keywords::Name(int bit) { return All()[bit]; }

}  // namespace vantorel
