// What the game is called, on its screens and on pictures that leave it.
#pragma once

#include "Runtime/App/L.h"

namespace vantorel {

struct Brand {
    static constexpr const char* NAME = "Vantorel";                 // the same in every language
    static constexpr const char* SUBTITLE = L::N("Kaiju rampage");  // shown in capitals
};

}  // namespace vantorel
