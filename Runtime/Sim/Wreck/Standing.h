#pragma once

#include "Engine/Math.h"

namespace vantorel {

class Sim;
struct Chunk;

// Like Wreck::ChunkAt, but finds also those that carry something loose, and so have a body although they stand.
const Chunk* StandingAt(const Sim& sim, const Vec3& p);
// The same, but what was carved out of a chunk still counts as the chunk.
const Chunk* BlockAt(const Sim& sim, const Vec3& p);
// What a chunk stands on, or stood on; none on the ground.
Chunk* SupportOf(const Chunk* c);

}  // namespace vantorel
