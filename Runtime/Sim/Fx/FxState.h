// Everything that flies, burns and glows without being touched.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

struct Chunk;
class PSys;
class SkyAndSea;

// The look of a puff of smoke or dust.
struct PuffOpts {
    std::optional<Color> c1;  // at the end of its life; none: it keeps its colour
    float drag = 1;           // rate at which it slows down
    float lift = 0.4f;        // upward acceleration
    float wind = 0;           // rate at which it takes on the wind's speed
    float heat = 0;           // glow while it is young
    float sq = 1;             // height by width
    float grow = 0.25f;       // share of its life in which it grows
    float spin = 0.5f;        // fastest turn about the vertical, rad/s
};

// A new fire; what is 0 is chosen for it.
struct IgniteOpts {
    float fire = 0;           // strength, 1 by itself
    float life = 0;           // seconds, 14 to 26 by itself
    float s = 0;              // size, 1 by itself
    float hx = 0, hz = 0;     // half its extent, 2 by itself
    Chunk* anchor = nullptr;  // falls when this leaves its place
    Vec3 outDir = Vec3(0);    // away from the wall it burns on
};

// The light of a searchlight that follows somebody.
struct SpotL {
    Vec3 pos = Vec3(0), target = Vec3(0);
    float angle = 0;  // half the cone's
    float distance = 0, intensity = 0;
};

struct FxState {
    struct Burn;      // a fire
    struct BreathFx;  // the picture of a breath, in its own header
    struct Fireball {
        Vec3 p = Vec3(0);
        float Rr = 0;   // radius
        float t = 0;    // seconds since it began
        int stage = 0;  // the next one
    };

    static constexpr Vec2 WIND{2.6f, -1.2f};  // m/s along x and z

    std::shared_ptr<PSys> dust, fire;
    std::vector<Fireball> fireballs;
    int puffHi = 0;  // no puff lives from this place on

    float scarClock = 0;     // seconds of simulation; scars and footprints age by it
    float scarLastAt = -99;  // when the breath last touched the ground
    int scarSeg = -1;        // last piece of the trail that it draws, -1 when it draws none

    std::shared_ptr<BreathFx> breathFx, rivalFx;
    Color breathSpark, breathCore, BeamLightCol;
    float beamLight = 0;  // how bright, from 0 to 1
    Vec3 beamLightPos = Vec3(0);

    std::array<SpotL, 2> spots;

    std::shared_ptr<SkyAndSea> skyAndSea;

    struct Pools;
    std::shared_ptr<Pools> pools;  // what only the effects know
};

}  // namespace vantorel
