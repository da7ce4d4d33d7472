// What the map took and found, told in the development environment only.
#pragma once

#include <string_view>

#include "Engine/App.h"
#include "Engine/Format.h"
#include "Engine/Log.h"

namespace vantorel {

struct MapLog {
    template <class... Values>
    static void Say(std::string_view text, const Values&... values) {
        if (App::Development) Log::Info("[map] " + Format(text, values...));
    }
};

}  // namespace vantorel
