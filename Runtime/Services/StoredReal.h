// Numbers in the preference store that need all their digits: they are kept as texts.
#pragma once

#include <string_view>

#include "Engine/Format.h"
#include "Engine/Store.h"

namespace vantorel {

struct StoredReal {
    static double Get(std::string_view key, double absent = 0) {
        return ParseDouble(Store::Text(key)).value_or(absent);
    }
    static void Set(std::string_view key, double value) { Store::SetText(key, ToText(value)); }
};

}  // namespace vantorel
