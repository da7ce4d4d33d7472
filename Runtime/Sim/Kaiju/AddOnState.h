// What the kaiju carries and catches: launchers, rockets, aircraft; and how it grows.
#pragma once

namespace vantorel {

struct AddOnState {};

}  // namespace vantorel
