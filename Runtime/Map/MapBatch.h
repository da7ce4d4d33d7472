// A mesh under construction: shapes, moved, turned, stretched and coloured, one after the other.
#pragma once

#include <string>
#include <vector>

#include "Engine/Mesh.h"
#include "Runtime/Map/MapGeo.h"
#include "Runtime/Map/MapShapes.h"

namespace vantorel {

class MapBatch {
public:
    enum class Extra { None, Uv, Tags };

    explicit MapBatch(Extra extra = Extra::None);

    Vec4 tag{0};  // given to every vertex from here on, where the batch has tags

    // A mirroring matrix keeps the faces outward.
    void Add(const MapShape& shape, const Mat4& matrix, MapColor color);
    // Stretched, turned by M3::EulerXYZ (rx, ry, rz) and moved.
    void Add(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry = 0, float rx = 0,
             float rz = 0);
    // A square of half size r on the ground with a whole texture on it. For batches with texture coordinates.
    void Decal(const Vec3& at, float r, float turn, MapColor color);

    size_t Count() const { return v.size(); }
    // Normals are only for what looks smooth: the shader finds those of flat faces by itself.
    MeshRef ToMesh(const std::string& name, bool normals = false) const;

    std::vector<Vec3> v;
    std::vector<MapColor> c;
    std::vector<Vec2> uv;
    std::vector<Vec4> anim;
    std::vector<uint32_t> t;

private:
    Extra extra;
};

}  // namespace vantorel
