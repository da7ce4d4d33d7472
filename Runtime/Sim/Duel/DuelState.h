// A minute against a recorded rival.
#pragma once

namespace vantorel {

struct DuelState {};

}  // namespace vantorel
