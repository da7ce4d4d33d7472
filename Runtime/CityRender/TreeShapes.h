// The parts that trees are made of, for a tree of scale 1 that stands on y = 0 with its trunk on the y axis. Trunks
// reach ROOT below the ground: trees stand on slopes, and on pavements that are higher than the land.
// The toy look has faceted shapes, the realistic one lobed crowns, fronds and fringed tiers; the toy crowns of palms
// and pines also serve the realistic look from afar.
#pragma once

#include "Runtime/Render/Geo.h"

namespace vantorel {

struct TreeShapes {
    static constexpr float ROOT = 0.8f;

    static Geo Trunk(float rTop, float rBottom, float height, int sides);  // radii at its top and at the ground
    static Geo PalmTrunk(int sides = 6);

    enum class Seen { Near, Far, Tiny };
    static Geo LobedCrown(bool blossom) { return Lobes(blossom, Seen::Near); }
    static Geo LobedCrownFar(bool blossom) { return Lobes(blossom, Seen::Far); }
    static Geo LobedCrownTiny() { return Lobes(false, Seen::Tiny); }
    static Geo PalmFronds();
    static Geo PineLobes(bool snow);  // with `snow` the caps that lie on the tiers instead of the tiers

    static Geo ToyCrown();
    static Geo BlossomCrown();
    static Geo PalmCrown();
    static Geo PineTiers(bool snow);

    // Appends the triangle so that its front looks toward `want`.
    static void Face(Geo& g, int a, int b, int c, const Vec3& want);

private:
    static Geo Lobes(bool blossom, Seen seen);
};

}  // namespace vantorel
