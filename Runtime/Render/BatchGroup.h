// Kinds of instance batches, as bits: a whole kind can be hidden or lose its shadows.
#pragma once

namespace vantorel {

struct BatchGroup {
    static constexpr int City = 1;   // building chunks
    static constexpr int Decos = 2;  // decorations of buildings
    static constexpr int Props = 4;  // street props, searchlights
    static constexpr int Trees = 8;
    static constexpr int Ground = 16;  // ground boxes and meshes, rim, backdrop
    static constexpr int Debris = 32;  // fragments, voxel parts, ruins, bits, shards
    static constexpr int Puffs = 64;   // smoke
    static constexpr int Marks = 128;  // scorch marks, footprints
    static constexpr int Far = 256;    // boxes of the far city

    inline static int Hide = 0;      // not drawn
    inline static int NoShadow = 0;  // drawn without shadows; set by the quality tier
};

}  // namespace vantorel
