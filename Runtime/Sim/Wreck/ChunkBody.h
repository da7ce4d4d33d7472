#pragma once

namespace vantorel {

class RigidBody;

// What a moving chunk has: one of the pool's bodies.
struct ChunkBody {
    RigidBody* rb = nullptr;
};

}  // namespace vantorel
