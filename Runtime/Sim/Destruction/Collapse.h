#pragma once

namespace vantorel {

struct Chunk;
struct Doom;

// Puts a chunk of a leaning building where it is drawn, so that it falls from there.
void BakeTilt(Chunk* c, const Doom& d);

}  // namespace vantorel
