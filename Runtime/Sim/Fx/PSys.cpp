#include "Runtime/Sim/Fx/PSys.h"

#include <algorithm>
#include <cmath>

#include "Engine/Cosmetic.h"
#include "Engine/Draw.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/GpuBuffers.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Warmup.h"
#include "Runtime/Sim/Fx/Juice.h"

namespace vantorel {

PSys::PSys(int max, bool additive)
    : particles(max),
      gpu(max, GP{Vec4(0), Vec4(0)}),
      buf(GpuBuffers::Make(max, sizeof(GP))),
      mat(Material::Make(Mats::Find("Vantorel/Particles"), additive ? "fire" : "dust")) {
    mat->Set("_Src", 5.0f);
    mat->Set("_Dst", additive ? 1.0f : 10.0f);
    mat->Set("_Fog", additive ? 0.0f : 1.0f);
    mat->queue = additive ? 3002 : 3001;
}

void PSys::Spawn(const Vec3& at, const Vec3& vel, float size, float life, const Color& c, const ParticleOpts& opts) {
    int copies = Juice::Copies();
    if (copies == 0) return;
    Particle one{opts, at, vel, size, life, life, c};
    if (copies == 2) {
        Particle twin = one;
        float jx = Cosmetic::Range(-1, 1);
        float jz = Cosmetic::Range(-1, 1);
        twin.v = {0.85f * vel.x + jx, 0.9f * vel.y, 0.85f * vel.z + jz};
        twin.size = 0.9f * size;
        Spawn1(twin);
    }
    Spawn1(one);
}

void PSys::Spawn1(const Particle& particle) {
    particles[next] = particle;
    hi = std::max(hi, next + 1);
    next = (next + 1) % static_cast<int>(particles.size());
}

void PSys::Update(float dt) {
    int last = 0;
    for (int s = 0; s < hi; s++) {
        Particle& o = particles[s];
        if (o.life > 0) o.life -= dt;
        if (o.life <= 0) {
            gpu[s].posSize.w = gpu[s].colA.w = 0;
            continue;
        }
        float slow = std::exp(-o.drag * dt);
        o.v = {slow * o.v.x, slow * o.v.y + o.gravity * dt, slow * o.v.z};
        o.p += o.v * dt;
        // What has just been struck from the ground isn't held by it.
        if (o.p.y < 0.3f && o.gravity <= 0 && o.v.y < 0) {
            o.p.y = 0.3f;
            o.v.y *= -0.1f;
        }
        o.size += o.grow * dt;
        float t = std::min(1.0f, 1 - o.life / o.maxLife);
        float opacity = o.alpha * std::min(1.0f, 10 * t) * std::pow(1 - t, 1.4f);
        gpu[s] = {{o.p, o.size}, {o.c.r, o.c.g, o.c.b, opacity}};
        last = s + 1;
    }
    hi = last;
}

void PSys::Draw(float capFrac) {
    int n = hi;
    if (n <= 0) {
        if (!Warmup::On) return;
        gpu[0] = {Vec4(0), Vec4(0)};
        n = 1;
    }
    buf->Write(0, n, gpu.data());
    mat->Set("_PartCap", capFrac);
    DrawParams params;
    params.material = mat;
    params.bounds = DrawCenter::Follow ? DrawCenter::Around(10000) : Bounds{Vec3(0), Vec3(5000)};
    Draw::Quads(params, buf, n);
}

void PSys::Clear() {
    for (Particle& o : particles) o.life = 0;
    for (GP& g : gpu) g.posSize.w = 0;
    hi = static_cast<int>(particles.size());
}

}  // namespace vantorel
