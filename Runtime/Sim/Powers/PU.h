// The power-ups.
#pragma once

namespace vantorel {

enum class PU { Overcharge = 0, Adrenaline = 1, Armour = 2, Fury = 3, Frenzy = 4, Titan = 5 };

}  // namespace vantorel
