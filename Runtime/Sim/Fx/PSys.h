// Soft particles that face the camera. The simulation has two of these: `dust` covers, `fire` adds light.
#pragma once

#include <vector>

#include "Engine/GpuBuffer.h"
#include "Engine/Material.h"
#include "Engine/Math.h"

namespace vantorel {

struct ParticleOpts {
    float grow = 0;  // change of the diameter in a second
    float alpha = 1;
    float drag = 0;     // rate at which it slows down
    float gravity = 0;  // vertical acceleration: below 0 it falls
};

class PSys {
public:
    PSys(int max, bool additive);

    // `size` is a diameter, `life` in seconds. Made as often as Juice says; when all places are taken, the oldest goes.
    void Spawn(const Vec3& at, const Vec3& vel, float size, float life, const Color& c, const ParticleOpts& opts = {});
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
    struct Particle : ParticleOpts {
        Vec3 p{0}, v{0};
        float size = 0, life = 0, maxLife = 1;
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
