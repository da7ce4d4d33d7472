// The power-ups.
//
// A new one needs a value in each table of PowerState.h, what it does (Powers.h, where those who ask find its factor;
// or Powers::Grant, if it happens at once), and a line in Hud/Run/PowerUps.cpp. Recorded duels choose theirs by weight:
// it must weigh nothing there, as Titan does (Powers::PickType).
#pragma once

namespace vantorel {

enum class PU { Overcharge = 0, Adrenaline = 1, Armour = 2, Fury = 3, Frenzy = 4, Titan = 5 };

}  // namespace vantorel
