#include "Runtime/Map/MapBatch.h"

#include <array>
#include <cmath>

namespace vantorel {

MapBatch::MapBatch(Extra extra) : extra(extra) {
    v.reserve(4096);
    c.reserve(4096);
    t.reserve(8192);
}

void MapBatch::Add(const MapShape& shape, const Mat4& matrix, MapColor color) {
    const auto first = static_cast<uint32_t>(v.size());
    for (const Vec3& p : shape.v) v.push_back(TransformPoint(matrix, p));
    c.insert(c.end(), shape.v.size(), color);
    if (extra == Extra::Tags) anim.insert(anim.end(), shape.v.size(), tag);

    const bool mirrored = glm::determinant(glm::mat3(matrix)) < 0;
    const size_t second = mirrored ? 2 : 1, third = mirrored ? 1 : 2;
    for (size_t i = 0; i < shape.t.size(); i += 3)
        t.insert(t.end(), {first + shape.t[i], first + shape.t[i + second], first + shape.t[i + third]});
}

void MapBatch::Add(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry, float rx,
                   float rz) {
    Add(shape, TRS(at, M3::EulerXYZ(rx, ry, rz), size), color);
}

void MapBatch::Decal(const Vec3& at, float r, float turn, MapColor color) {
    constexpr std::array<Vec2, 4> CORNERS = {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)};
    const auto first = static_cast<uint32_t>(v.size());
    const float cos = std::cos(turn), sin = std::sin(turn);
    for (const Vec2& corner : CORNERS) {
        const Vec2 o = (corner * 2.0f - 1.0f) * r;
        v.push_back(at + Vec3(o.x * cos - o.y * sin, 0, o.x * sin + o.y * cos));
        uv.push_back(corner);
        c.push_back(color);
    }
    t.insert(t.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
}

MeshRef MapBatch::ToMesh(const std::string& name, bool normals) const {
    std::vector<Color> colors;
    colors.reserve(c.size());
    for (const MapColor& k : c)
        colors.push_back({static_cast<float>(k.r) / 255, static_cast<float>(k.g) / 255, static_cast<float>(k.b) / 255,
                          static_cast<float>(k.a) / 255});
    MeshRef mesh = Mesh::Make(name);
    mesh->SetPositions(v);
    mesh->SetColors(colors);
    if (extra == Extra::Uv) mesh->SetUv(uv);
    if (extra == Extra::Tags) mesh->SetUv1(anim);
    mesh->SetIndices(t);
    if (normals) mesh->RecalculateNormals();
    mesh->RecalculateBounds();
    return mesh;
}

}  // namespace vantorel
