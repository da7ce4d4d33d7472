// How a chunk breaks along the structure of its house.
#pragma once

#include <vector>

#include "Runtime/Sim/Wreck/Piece.h"

namespace vantorel {

class Sim;
struct Chunk;

Piece WholePiece(const Chunk& c);  // in the dusty colour that its fragments have
// Slabs, walls, columns and what lay about, or solid blocks, as its family has it; after a hard hit shards too.
void ChunkPieces(const Sim& sim, const Chunk& c, Piece box, float energy, std::vector<Piece>& out);

// Chunks that were cut into columns share the effects of a whole one.
bool ShareRoll(const Chunk& c);
int ShareN(const Chunk& c, float n);

}  // namespace vantorel
