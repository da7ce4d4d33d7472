#include "Runtime/Render/Geo.h"

#include <cassert>
#include <cmath>
#include <map>
#include <unordered_map>
#include <utility>

#include "Runtime/App/M3.h"

namespace vantorel {

namespace {

// Normals turn with the transposed inverse. Its cofactors do the same, and still answer when the matrix flattens an
// axis: normals across the flat side then become zero.
class NormalMatrix {
public:
    explicit NormalMatrix(const Mat4& m) {
        Vec3 x(m[0]), y(m[1]), z(m[2]);
        turn_ = glm::mat3(glm::cross(y, z), glm::cross(z, x), glm::cross(x, y));
        float determinant = glm::dot(x, turn_[0]);
        if (determinant != 0) turn_ = turn_ / determinant;
    }
    Vec3 operator()(const Vec3& n) const { return Normalized(turn_ * n); }

private:
    glm::mat3 turn_;
};

}  // namespace

void Geo::Merge(const Geo& g, const Mat4& m, const Color& c) {
    assert(g.uv.size() == g.pos.size() && &g != this);
    const int base = V();
    const NormalMatrix normal(m);
    for (int i = 0; i < g.V(); i++) {
        Add(TransformPoint(m, g.pos[i]), normal(g.nrm[i]), g.uv[i]);
        col.push_back(c);
    }
    for (int i : g.idx) idx.push_back(base + i);
}

Geo& Geo::Translate(float x, float y, float z) {
    for (Vec3& p : pos) p += Vec3(x, y, z);
    return *this;
}

Geo& Geo::Transform(const Mat4& m) {
    const NormalMatrix normal(m);
    for (Vec3& p : pos) p = TransformPoint(m, p);
    for (Vec3& n : nrm) n = normal(n);
    return *this;
}

Geo& Geo::RotateX(float angle) { return Transform(glm::mat4_cast(M3::EulerXYZ(angle, 0, 0))); }

std::vector<Geo> Geo::Squares(float side) const {
    struct Piece {
        Geo geo;
        std::unordered_map<int, int> corners;  // by their number in the whole
    };
    std::map<std::pair<int, int>, Piece> pieces;
    const auto has = [this](const auto& channel) { return channel.size() == pos.size(); };
    for (size_t t = 0; t + 2 < idx.size(); t += 3) {
        const Vec3 middle = (pos[idx[t]] + pos[idx[t + 1]] + pos[idx[t + 2]]) / 3.0f;
        const auto square = [side](float at) { return static_cast<int>(std::floor(at / side)); };
        auto& [geo, corners] = pieces[{square(middle.x), square(middle.z)}];
        for (size_t k = t; k < t + 3; k++) {
            const auto [corner, isNew] = corners.try_emplace(idx[k], geo.V());
            geo.idx.push_back(corner->second);
            if (!isNew) continue;
            geo.pos.push_back(pos[idx[k]]);
            if (has(nrm)) geo.nrm.push_back(nrm[idx[k]]);
            if (has(uv)) geo.uv.push_back(uv[idx[k]]);
            if (has(col)) geo.col.push_back(col[idx[k]]);
            if (has(uv1)) geo.uv1.push_back(uv1[idx[k]]);
        }
    }
    std::vector<Geo> all;
    for (auto& [square, piece] : pieces) all.push_back(std::move(piece.geo));
    return all;
}

MeshRef Geo::ToMesh(const std::string& name) const {
    MeshRef mesh = Mesh::Make(name);
    mesh->SetPositions(pos);
    mesh->SetNormals(nrm);
    if (uv.size() == pos.size()) mesh->SetUv(uv);
    if (col.size() == pos.size()) mesh->SetColors(col);
    if (uv1.size() == pos.size()) mesh->SetUv1(uv1);
    mesh->SetIndices(std::vector<uint32_t>(idx.begin(), idx.end()));
    mesh->bounds = {Vec3(0), Vec3(10000)};
    return mesh;
}

}  // namespace vantorel
