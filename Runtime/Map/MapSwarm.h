// Many copies of one shape in one mesh, each placed anew every frame: smoke, dust, rows of lights. Its bounds are given
// once, since its pieces are everywhere and nowhere.
#pragma once

#include <string>
#include <vector>

#include "Engine/Mesh.h"
#include "Runtime/Map/MapGeo.h"
#include "Runtime/Map/MapShapes.h"

namespace vantorel {

class MapSwarm {
public:
    MapSwarm(const std::string& name, const MapShape& shape, int count, MapColor color, const Bounds& bounds);

    // Nothing shows before Upload.
    void Pose(int i, const Vec3& at, const Quat& turn, const Vec3& size);
    void Hide(int i) { Pose(i, {0, -50, 0}, Quat(1, 0, 0, 0), Vec3(0)); }
    void Upload();

    int Count() const { return count; }
    const MeshRef& GetMesh() const { return mesh; }

private:
    const MapShape& shape;
    int count;
    MeshRef mesh;
    std::vector<Vec3> v, n;
};

}  // namespace vantorel
