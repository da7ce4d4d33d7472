// Turns a skin into a body under `parent`: the skinned model where the skin wears one and it is at hand, else a body of
// blocks. The same skin always gives the same body, and nothing is drawn from R or from the cosmetic generator.
#pragma once

#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

struct SkinDef;

struct KaijuBuilder {
    static KaijuRigParts Build(const SkinDef& skin, Node* parent);
};

}  // namespace vantorel
