#pragma once

namespace vantorel {

struct Chunk;
struct Doom;

// Whether a chunk leans with its building. What was let go falls by itself.
bool Leans(const Chunk* c);
// Puts such a chunk where it is drawn, so that it falls from there.
void BakeTilt(Chunk* c);
float TurningOf(const Doom& d);  // how fast the building leans over just now, in rad/s

}  // namespace vantorel
