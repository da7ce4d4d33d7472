// What only the effects know: fixed numbers of everything that flies, made once with the simulation. The oldest goes
// when more is asked for.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Engine/Material.h"
#include "Engine/Mesh.h"
#include "Engine/Node.h"
#include "Runtime/App/Platform.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/FxState.h"
#include "Runtime/Sim/Fx/Pavement.h"

namespace vantorel {

class Sim;

// A puff of smoke or dust as its shader reads it.
struct PuffInst {
    Vec4 r0{0}, r1{0}, r2{0};  // rows of the matrix; all zero: nothing there
    Vec4 color{0};
    Vec4 fh{0};  // faded in, heat, age: each 0 to 1
};
static_assert(sizeof(PuffInst) == 80);

struct Puff {
    Vec3 p{0}, v{0};
    float life = 0, max = 1, r = 1;
    float yaw = 0, spin = 0;
    Color c0;
    PuffOpts o;  // with its end colour
    glm::mat3 rot{1};
};

struct Bit {
    Vec3 p{0}, v{0}, w{0};
    Vec3 sv{1};  // its shape
    Quat q{1, 0, 0, 0};
    float s = 1, life = 0;
};

struct Shard {
    Vec3 p{0}, v{0}, w{0};
    Quat q{1, 0, 0, 0};
    float s = 1, life = 0;
    bool landed = false;
};

struct RingFx {
    Ref<Node> t;
    MaterialRef m;
    float tt = 1;  // progress; 1: over
    float R = 1;
};

struct Spark {
    Vec3 p{0}, v{0};
    float life = 0, max = 1;
    float len = 1, w = 1;  // of its streak
    bool hot = true, bounced = false;
};

struct FxState::Burn {
    Vec3 p{0}, outDir{0};
    Ref<Chunk> anchor;
    bool anchored = false;  // to a chunk that may be gone by now
    float t = 0, end = 0;
    float fire = 1, s = 1;
    float sa = 0, fa = 0;  // smoke and flames that are due
    float ph = 0;          // of its flicker
    float hx = 2, hz = 2;
    bool dead = false;
};

// The light of a fire. There are fewer than fires: each goes out before it moves on.
struct FireLight {
    std::shared_ptr<FxState::Burn> e, want;
    float k = 0;
    Vec3 pos{0};
    float intensity = 0;
};

struct FxState::Pools {
    static constexpr int PUFF_MAX = Platform::IsMobile ? 520 : 1100;
    static constexpr int BITS = Platform::IsMobile ? 350 : 600;
    static constexpr int SHARD_MAX = Platform::IsMobile ? 240 : 520;
    static constexpr int TR = 48;  // tracers
    static constexpr int SPK = Platform::IsMobile ? 320 : 480;
    static constexpr int SCARS = 320;
    static constexpr int BURN_MAX = Platform::IsMobile ? 10 : 22;
    static constexpr int FIRE_LIGHTS = 2;

    std::vector<Puff> puffs = std::vector<Puff>(PUFF_MAX);
    std::vector<PuffInst> puffInst = std::vector<PuffInst>(PUFF_MAX);
    std::vector<std::pair<float, int>> puffOrder;  // scratch of the sort
    std::unique_ptr<InstanceBatch<PuffInst>> puffDraw;
    int puffNext = 0;

    std::vector<Bit> bits = std::vector<Bit>(BITS);
    std::unique_ptr<InstanceBatch<InstData>> bitBatch;
    int bitNext = 0;
    bool bitsAny = false;

    std::vector<Shard> shards = std::vector<Shard>(SHARD_MAX);
    std::unique_ptr<InstanceBatch<InstData>> shardBatch;
    int shardNext = 0;
    bool shardAny = false;

    std::array<RingFx, 6> rings;

    std::array<Vec3, 2 * TR> trPos{};
    std::array<Color, 2 * TR> trCol{};
    std::array<Color, TR> trBase{};
    std::array<float, TR> trLife{};
    MeshRef trMesh;
    MaterialRef trMat;
    int trNext = 0;
    bool trAny = false;

    std::vector<Spark> spk = std::vector<Spark>(SPK);
    std::vector<Vec3> spkV = std::vector<Vec3>(4 * SPK);
    std::vector<Color> spkC = std::vector<Color>(4 * SPK, Color(0, 0, 0, 0));
    MeshRef spkMesh;
    MaterialRef spkMat;
    int spkNext = 0;
    bool spkAny = false;
    float sparkBudget = 60;
    int sparkSwingId = 0, sparkSwingN = 0;  // bursts of the last hit

    std::unique_ptr<InstanceBatch<InstData>> scars;
    int scarNext = 0;
    Vec3 scarLast{0}, scarPath{0};  // end of the trail, and where the beam is, smoothed
    float scarSpotAt = -99;
    bool scarFirst = false;

    std::vector<std::shared_ptr<Burn>> burns;  // in the order in which they began
    std::vector<std::pair<float, std::shared_ptr<Burn>>> burnScore;
    float burnLightT = 0;
    std::array<FireLight, FIRE_LIGHTS> fireLights;

    Pavement pavement;

    std::vector<MaterialRef> warm;  // one of each kind that first shows in mid-run

    float pumpK = 0;  // how much the back plates throb
    bool pumpOn = false;
};

void InitBeam(Sim& sim);
Vec3 Draw3(const Vec3& a, const Vec3& b);  // draws of R in the order x, y, z: a v + b for each

// Parts of DrawFX.
void DrawPuffs(Sim& sim);
void DrawScars(Sim& sim);
void PushLights(Sim& sim);

}  // namespace vantorel
