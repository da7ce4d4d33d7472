// The bodies that moving chunks take and give back. None is ever destroyed; the pool grows when all are in use.
#pragma once

#include <deque>
#include <vector>

#include "Engine/Physics.h"
#include "Runtime/App/W.h"
#include "Runtime/Sim/Destruction/ChunkBody.h"

namespace vantorel {

struct BodyPool {
    static constexpr Surface SURFACE{.friction = 0.55f, .bounce = 0.02f};

    explicit BodyPool(Physics& physics) : physics(physics) {
        for (int i = 0; i < W::MaxBodies + 80; i++) free.push_back(&Make());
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

private:
    ChunkBody& Make() { return all.emplace_back(ChunkBody{&physics.AddBody(SURFACE)}); }

    Physics& physics;
    std::deque<ChunkBody> all;
    std::vector<ChunkBody*> free;
};

}  // namespace vantorel
