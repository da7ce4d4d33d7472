// What stands and drives in the streets.
#pragma once

namespace vantorel {

struct PropState {};

}  // namespace vantorel
