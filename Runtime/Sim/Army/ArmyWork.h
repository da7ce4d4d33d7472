// What the military alone needs: materials, shapes, and what is about to happen.
#pragma once

#include <vector>

#include "Engine/Material.h"
#include "Engine/Mesh.h"
#include "Engine/Node.h"
#include "Runtime/Sim/Army/Unit.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

struct ArmyWork {
    NodeRef unitRoot;  // all units and shots are its children

    MaterialRef mOlive, mOliveD, mDark, mWhite, mNavy, mGlass, mGrey, mBurnt, mRed, mBlue, mShell, mBomb;
    MaterialRef mGunship, mInterceptor, mBomber, mHull;
    MaterialRef policeLamp, policeLampBeam;  // head and tail lamps, and their light on the road

    MeshRef uBox, uCyl, uIco, uCone;
    MeshRef aIco, aCyl, aCone;  // of aircraft: finer in the realistic look
    MeshRef uWing;
    MeshRef policePool, policeLamps, policeBeam;

    std::vector<Vec3> landingSpots;  // of a city that doesn't grow

    struct PendingRocket {
        float in;
        Ref<Unit> shooter;
        Vec3 from;
    };
    std::vector<PendingRocket> pendingRockets;
    float pendingJet = -1;  // seconds until a wingman follows; below 0: none
};

}  // namespace vantorel
