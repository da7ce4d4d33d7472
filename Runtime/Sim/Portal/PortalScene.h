// What is seen of the portal.
#pragma once

#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Mesh.h"
#include "Engine/Ref.h"
#include "Runtime/App/M3.h"

namespace vantorel {

class Node;

// How much of a time has passed, 0 to 1.
inline float Share(float t, float of) { return M3::Clamp01(t / of); }

const Color& PortalCol();
const Color& PortalPale();

// A vortex high above, a column of light below it, and a pool on the ground.
struct PortalScene {
    void Build(Node& parent);
    void Show(const Vec3& at, float r);
    void Hide();

    // How far a part is open, 0 to 1, and its brightness.
    void Vortex(float open, float boost);
    void Column(float open, float boost);
    void Pool(float open, float boost);

    float spin = 0;

private:
    Ref<Node> root_, vortex_, column_, pool_;
    MaterialRef vortexMat_, columnMat_, poolMat_;
};

struct PortalWork {
    PortalScene scene;
    float ringT = 0;         // until the next ring on the ground
    bool lifted = false;     // the escape has flung the street props near it
    Vec3 escFrom = Vec3(0);  // where it began
    float escAir = 0;        // how high above the ground: one may leap into the light
};

}  // namespace vantorel
