// The picture of a breath: a tube of light from the throat to where it lands, with a glow at both ends. The game only
// says in each step that it wants one (`asked`), and where it ends; lighting up and going out are its own matter.
#pragma once

#include <array>

#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Node.h"
#include "Runtime/Sim/Fx/FxState.h"

namespace vantorel {

struct FxState::BreathFx {
    struct Part {
        Ref<Node> t;
        MaterialRef mat;
    };
    struct Ripple : Part {
        float time = 99;  // since it left the mouth
    };

    Ref<Node> root;
    Part body, band, maw, bloom, burst, burstBloom;
    std::array<Ripple, 3> ring;
    Ref<Node> from, snout;  // throat and mouth
    Color hot, mid, rim;
    bool warm = false;  // its sparks are those of fire

    // Written by whoever breathes.
    bool asked = false;  // in this step
    bool lands = false;  // it hits something
    Vec3 end{0};
    float sp = 1;  // width
    float oc = 0;  // overcharge

    bool was = false;
    Vec3 dir{0, 0, 1};
    float len = 1;
    float onT = 0, offT = 99, held = 0;  // seconds
    float sparks = 0;                    // that are due
    float ringAt = 0;                    // seconds to the next one
    float smoke = 0, smokeAt = 0;        // seconds of it left, and to the next puff
    float mawK = 1;                      // size of the glow in the head

    template <class Fn>
    void ForParts(Fn&& fn) {
        for (Part* part : {&body, &band, &maw, &bloom, &burst, &burstBloom}) fn(*part);
        for (Ripple& part : ring) fn(part);
    }
};

}  // namespace vantorel
