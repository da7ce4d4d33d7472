// What sits on the buildings.
#pragma once

namespace vantorel {

struct DecoState {};

}  // namespace vantorel
