// The one who waits at the end of a region.
#pragma once

namespace vantorel {

struct BossState {};

}  // namespace vantorel
