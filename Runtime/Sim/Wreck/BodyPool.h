// The bodies that moving chunks take and give back. None is ever destroyed; the pool grows when all are in use.
#pragma once

#include <cstddef>
#include <deque>
#include <vector>

#include "Engine/Physics.h"
#include "Runtime/Sim/Wreck/ChunkBody.h"

namespace vantorel {

struct Building;
struct Chunk;

struct BodyPool {
    static constexpr Surface SURFACE{.friction = 0.55f, .bounce = 0.02f};

    static constexpr int READY = 1200;  // as many as a rampage has at once

    explicit BodyPool(Physics& physics) : physics(physics) {
        for (int i = 0; i < READY; i++) free.push_back(&Make());
    }
    ChunkBody* Get() {
        if (free.empty()) return &Make();
        ChunkBody* body = free.back();
        free.pop_back();
        return body;
    }
    void Release(ChunkBody* body) {
        body->rb->SetEnabled(false);
        free.push_back(body);
    }

    // Where the kaiju's body stood before the steps of this frame.
    Vec3 kaijuPos = Vec3(0);
    Quat kaijuRot = Quat(1, 0, 0, 0);

    // Buildings with sleeping bodies, sorted anew in each frame into those where others still move and those at rest.
    std::vector<Building*> busy, calm;

    // What a building loses just now, since nothing holds it up, and what should have fallen but didn't.
    std::vector<Chunk*> falling, stuck;

    // Bodies to give up, since there are too many.
    struct Surplus {
        float key;  // the lowest go first
        Chunk* chunk;
    };
    std::vector<Surplus> surplus;
    size_t next = 0;    // place in the list
    int want = 0;       // still to be given up
    float checkIn = 0;  // seconds until the next list

private:
    ChunkBody& Make() { return all.emplace_back(ChunkBody{&physics.AddBody(SURFACE)}); }

    Physics& physics;
    std::deque<ChunkBody> all;
    std::vector<ChunkBody*> free;
};

}  // namespace vantorel
