// Soft particles that face the camera. The simulation has two of these: `dust` covers, `fire` adds light.
#pragma once

#include <vector>

#include "Engine/GpuBuffer.h"
#include "Engine/Material.h"
#include "Engine/Math.h"

namespace vantorel {

class PSys {
public:
    PSys(int max, bool additive);

    // Position, velocity, diameter and its change in a second, seconds to live, colour, opacity, drag (a rate), and
    // vertical acceleration: below 0 it falls. Made as often as Juice says; when all places are taken, the oldest goes.
    void Spawn(float x, float y, float z, float vx, float vy, float vz, float size, float grow, float life,
               const Color& c, float alpha, float drag, float gravity);
    void Update(float dt);
    void Draw(float capFrac);  // no particle is wider than this share of the picture's height
    void Clear();

    struct GP {
        Vec4 posSize;  // the size 0: nothing there
        Vec4 colA;     // linear, and the opacity
    };
    static_assert(sizeof(GP) == 32);

    const std::vector<GP>& Records() const { return gpu; }
    int Top() const { return hi; }  // no particle lives from this place on

private:
    struct Particle {
        Vec3 p{0}, v{0};
        float size = 0, grow = 0, life = 0, maxLife = 1, alpha = 0, drag = 0, gravity = 0;
        Color c;
    };

    void Spawn1(const Particle& particle);

    std::vector<Particle> particles;
    std::vector<GP> gpu;
    GpuBufferRef buf;
    MaterialRef mat;
    int next = 0, hi = 0;
};

}  // namespace vantorel
