// Fits a skinned model to the rig's roles, so that what moves a body of blocks moves it, too.
#pragma once

#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

class VantAssets;
struct SkinDef;

struct KaijuModel {
    // Puts the models and their materials among the scene's assets, by the names that the skins give, and the two
    // launchers, each as a Mesh and a Material of its name.
    static void AddTo(VantAssets& assets);

    static bool Available(const SkinDef& skin);
    // Only where it is available.
    static KaijuRigParts Build(const SkinDef& skin, Node* parent);
};

}  // namespace vantorel
