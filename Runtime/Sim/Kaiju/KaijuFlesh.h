// One skin over a body built in code, whose blobs stand in each other like balls.
#pragma once

#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

class Geo;
struct SkinDef;

struct KaijuFlesh {
    // For all such bodies, made once. That takes 50 ms, so the game asks for it at its start.
    static void Sculpt();
    // Its head above the mouth, in the head's frame, for what a skin wears on it.
    static const Geo& Face(const SkinDef& skin);
    // In place of all blobs with the body's skin. They are its bones: it has their proportions, and breathes with them.
    static void Cover(KaijuRigParts& rig, const SkinDef& skin);
};

}  // namespace vantorel
