/*
 * Keeps the vertices, submeshes and bone data of a mesh as its own copies. Setters replace a whole
 * array, and those for vertices and indices raise verticesChanged or indicesChanged, which nothing
 * here lowers again. Normals and bounds do not follow by themselves: the two Recalculate methods
 * work from what is stored, so they come after SetPositions, and for normals after SetIndices too.
 */
#include "Engine/Mesh.h"

#include <atomic>
#include <utility>

namespace vantorel {

static std::atomic<uint32_t> lastSerial{0};

Mesh::Mesh(std::string name) : name(std::move(name)), serial(++lastSerial) {}

void Mesh::SetPositions(std::span<const Vec3> values) {
    positions.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetNormals(std::span<const Vec3> values) {
    normals.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetUv(std::span<const Vec2> values) {
    uv.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetColors(std::span<const Color> values) {
    colors.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetUv1(std::span<const Vec4> values) {
    uv1.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetTangents(std::span<const Vec4> values) {
    tangents.assign(values.begin(), values.end());
    verticesChanged = true;
}

void Mesh::SetIndices(std::span<const uint32_t> indices, int submesh, Topology topology) {
    // Setting submesh 2 on an empty mesh also creates 0 and 1 without indices. The list only grows
    // here; Clear empties it.
    if (submesh >= static_cast<int>(submeshes.size())) submeshes.resize(submesh + 1);
    submeshes[submesh].indices.assign(indices.begin(), indices.end());
    submeshes[submesh].topology = topology;
    indicesChanged = true;
}

// Weights and bind poses raise neither of the two flags.
void Mesh::SetWeights(std::span<const BoneWeights> values) { weights.assign(values.begin(), values.end()); }
void Mesh::SetBindPoses(std::span<const Mat4> values) { bindPoses.assign(values.begin(), values.end()); }

void Mesh::RecalculateNormals() {
    // One normal for each position, from zero, so old ones do not add up. A vertex that no
    // triangle uses keeps a zero normal.
    normals.assign(positions.size(), Vec3(0));
    for (const Submesh& part : submeshes) {
        if (part.topology != Topology::Triangles) continue;
        // Indices beyond the last full three are ignored: 7 make two triangles. Adding 2 on the
        // left avoids a wrap below zero when there are none.
        for (size_t i = 0; i + 2 < part.indices.size(); i += 3) {
            uint32_t a = part.indices[i], b = part.indices[i + 1], c = part.indices[i + 2];
            // Its length is twice the area, so large triangles weigh more at shared vertices. Each
            // index must be below positions.size().
            Vec3 across = glm::cross(positions[b] - positions[a], positions[c] - positions[a]);
            normals[a] += across;
            normals[b] += across;
            normals[c] += across;
        }
    }
    // Not Normalized(): the sums are areas, which are tiny on small triangles.
    for (Vec3& normal : normals) {
        float length = glm::length(normal);
        // Sums of zero, as from triangles without area, stay zero instead of being divided by it.
        if (length > 0) normal /= length;
    }
    verticesChanged = true;
}

void Mesh::RecalculateBounds() { bounds = Bounds::Around(positions); }

// Name, serial and bounds stay as they were; the bounds change only with RecalculateBounds.
void Mesh::Clear() {
    positions.clear();
    normals.clear();
    uv.clear();
    colors.clear();
    uv1.clear();
    tangents.clear();
    weights.clear();
    bindPoses.clear();
    submeshes.clear();
    verticesChanged = indicesChanged = true;
}

}  // namespace vantorel
