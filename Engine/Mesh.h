// Vertices and triangles (or lines) in ordinary memory. Any mesh can be read back, and rewritten as often as every
// frame: the graphics card gets what changed before the next draw.
// The front of triangle (a, b, c) is the side to which (b - a) x (c - a) points.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "Engine/Bounds.h"
#include "Engine/GpuHandle.h"
#include "Engine/Math.h"

namespace vantorel {

class Mesh;
using MeshRef = std::shared_ptr<Mesh>;

// Up to four bones that move a vertex; the weights sum to 1.
struct BoneWeights {
    std::array<uint16_t, 4> bones{};
    std::array<float, 4> weights{};
};

class Mesh {
public:
    enum class Topology : uint8_t { Triangles, Lines };
    struct Submesh {
        std::vector<uint32_t> indices;
        Topology topology = Topology::Triangles;
    };

    // Above this many vertices the graphics card gets 32-bit indices.
    static constexpr size_t SHORT_INDEX_VERTICES = 65000;

    explicit Mesh(std::string name = {});
    static MeshRef Make(std::string name) { return std::make_shared<Mesh>(std::move(name)); }

    // The positions say how many vertices there are. Another channel counts only while it has as many entries;
    // an empty one reads as zero in the shader, colours as white.
    void SetPositions(std::span<const Vec3> values);
    void SetNormals(std::span<const Vec3> values);
    void SetUv(std::span<const Vec2> values);
    void SetColors(std::span<const Color> values);  // linear
    void SetUv1(std::span<const Vec4> values);      // free for shader data
    void SetTangents(std::span<const Vec4> values);
    void SetIndices(std::span<const uint32_t> indices, int submesh = 0, Topology topology = Topology::Triangles);
    void SetWeights(std::span<const BoneWeights> values);
    void SetBindPoses(std::span<const Mat4> values);  // mesh space to the space of each bone

    // Smooth normals from the triangles, by their area. Vertices at one place with their own entries stay apart.
    void RecalculateNormals();
    // Makes `bounds` fit the vertices.
    void RecalculateBounds();
    // Empties every channel and submesh.
    void Clear();

    size_t VertexCount() const { return positions.size(); }
    const std::vector<Vec3>& Positions() const { return positions; }
    const std::vector<Vec3>& Normals() const { return normals; }
    const std::vector<Vec2>& Uv() const { return uv; }
    const std::vector<Color>& Colors() const { return colors; }
    const std::vector<Vec4>& Uv1() const { return uv1; }
    const std::vector<Vec4>& Tangents() const { return tangents; }
    const std::vector<BoneWeights>& Weights() const { return weights; }
    const std::vector<Mat4>& BindPoses() const { return bindPoses; }
    const std::vector<Submesh>& Submeshes() const { return submeshes; }

    std::string name;
    Bounds bounds;          // what a renderer of this mesh is culled by; never changes by itself
    MeshRef small;          // looks the same from afar with fewer triangles: for records, where the processor draws
    const uint32_t serial;  // for the renderer: order of creation

private:
    friend struct GpuMesh;

    std::vector<Vec3> positions, normals;
    std::vector<Vec2> uv;
    std::vector<Color> colors;
    std::vector<Vec4> uv1, tangents;
    std::vector<BoneWeights> weights;
    std::vector<Mat4> bindPoses;
    std::vector<Submesh> submeshes;

    // The renderer's side: what changed since it last looked, and its copies.
    bool verticesChanged = true, indicesChanged = true;
    GpuHandle vertexArray{GpuKind::VertexArray}, vertexBuffer{GpuKind::Buffer}, indexBuffer{GpuKind::Buffer};
    std::vector<uint32_t> firstIndex;  // of each submesh, in the index buffer
    bool shortIndices = true;
    uint32_t layout = 0;      // the channels it has there, one bit each
    int instanceVectors = 0;  // that its vertex array describes
};

}  // namespace vantorel
