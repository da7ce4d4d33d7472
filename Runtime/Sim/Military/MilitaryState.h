// Those who fight back.
#pragma once

namespace vantorel {

struct MilitaryState {};

}  // namespace vantorel
