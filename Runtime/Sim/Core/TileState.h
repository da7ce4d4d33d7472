// The tiles of an endless city around the kaiju, and what it left of those behind it.
#pragma once

namespace vantorel {

struct TileState {};

}  // namespace vantorel
