// What the world map is drawn with: made once, shared by every map.
#pragma once

#include "Engine/Material.h"
#include "Engine/Mesh.h"
#include "Engine/Texture.h"
#include "Runtime/Render/Tod.h"

namespace vantorel {

struct MapIsle;

struct MapLook {
    struct Materials {
        MaterialRef solid, terrain, smoke, dust, glow, scorch, lane, sea, wreck;
    };
    static const Materials& Mat();
    static const TodState& Day();  // its fixed daylight

    struct IsleMeshes {
        MeshRef terrain;
        MeshRef solid;  // trees
        MeshRef flat;   // roads
    };
    static const IsleMeshes& IsleGround(const MapIsle& isle);
    static const MeshRef& SeaMesh();
    static const MeshRef& LaneMesh();  // the dashed routes between the isles
};

}  // namespace vantorel
