// What the add-ons, the growth and the grab keep to themselves.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "Engine/Material.h"
#include "Engine/Mesh.h"
#include "Engine/MeshRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct GearWork {
    static constexpr int MAX_TUBES = 6;
    static constexpr Vec3 SEAT{0, 19.8f, -1.3f};  // of the spine launcher, on the torso

    // The two slots, in seconds.
    std::array<float, 2> abilityCd{};     // until it may fire again
    std::array<float, 2> abilityCdMax{};  // the rest that it last began
    float abilityTipT = -1;               // until the first tip; -1: none is due
    int worn = -1;                        // `AddOns::Changed` when `title` was read
    Loadout title;                        // what the title screen shows

    std::vector<GearState::Rocket> rockets;
    std::vector<Ref<Unit>> roarTmp;

    struct Growth {
        float growT = -1;                // into the growth that shows; -1 none
        float growFrom = 0, growTo = 0;  // sizes
        int growNext = 0;                // beat
        float growGlow = 0;              // of the plates
        struct Halo {                    // a ring of light that rises round the body
            Ref<Node> t;
            MaterialRef m;
            float tt = 1;                          // share of its way
            float y0 = 0, y1 = 0, r0 = 0, r1 = 0;  // height and radius, from and to
        };
        std::array<Halo, 3> halos;
    } growth;

    // The launcher on the back. Its clock is the arm's, too.
    struct Spine {
        Ref<Node> gear, gearInst;
        std::array<Ref<Node>, 2> gearBays;
        std::array<Ref<MeshRenderer>, 2> gearRends;
        std::array<Ref<Node>, MAX_TUBES> tubeT, loadedT;  // mouths, and the rockets in them
        std::array<float, MAX_TUBES> tubeBack{};          // when each is loaded again
        float gearClock = 0;
        float gearKick = 0;  // recoil, 0 to 1
        int gearTurn = 0;    // the tube that fires next
        int gearShowFrom = 0;
        Vec3 gearKickDir{0};  // where its tubes point, in its own space
        Vec3 gearSeatPos{0};
        Quat gearSeatRot{1, 0, 0, 0};
        Vec4 gearEmis{0};
    } spine;

    // The launcher on the left forearm.
    struct Arm {
        Ref<Node> armGear, armInst, armTube, armLoaded;
        float armBack = 0;  // when its rocket shows again
        float armKick = 0;
        int armAi = -1;        // the arm that carries it; -1 none
        float armAimT = -1;    // into the aim; -1 none
        float armAimHold = 0;  // when the arm comes down again
        Vec3 armAimTo{0};
    } arm;

    // Smoke, flames and blasts of all rockets.
    struct Blast {
        Vec3 p{0};
        float r = 0, t = 0;
        int stage = 0;
    };
    struct BlastFlash {
        Vec3 p{0};
        float r = 0, t = 0;
    };
    struct Smoke {
        std::vector<std::shared_ptr<GearState::Trail>> trails;
        float trailClock = 0;
        std::vector<Blast> blasts;
        std::vector<BlastFlash> flashes;
        Ref<Node> trailRoot;
        MeshRef smokeMesh, flameMesh;
        std::vector<Vec3> tv;  // filled anew for each of the two
        std::vector<Color> tc;
        std::vector<uint32_t> ti;
    } smoke;

    struct Throw {
        std::unique_ptr<Unit> held;  // the aircraft, as long as it isn't among the others
        Vec3 aim{0};                 // the last point aimed at
        bool caughtShown = false;    // the catch has been felt
        float grabReady = 0;         // moment of the run
        std::string hitCallout;
        Vec3 hitCalloutAt{0};
        float hitCalloutT = 0;
        float throwCamW = 0, throwCamHold = 0, throwCamPull = 0, throwCamYaw = 0;
        Vec3 throwCamAt{0};
        bool throwCamSet = false;
    } toss;
};

float BuildingTop(const Building& b);  // of what still stands

}  // namespace vantorel
