// The bar above a duel. Its screens aren't there yet.
#pragma once

#include "Engine/Canvas/Rect.h"

namespace vantorel {

struct DuelView {
    Rect* duelTop = nullptr;  // in the top band, as wide as that allows
};

}  // namespace vantorel
