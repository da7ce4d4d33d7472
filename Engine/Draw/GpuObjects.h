// The copies of meshes, textures and records on the graphics card: made on first use, renewed where the owner changed.
#pragma once

#include "Engine/Draw/Gl.h"
#include "Engine/GpuBuffer.h"
#include "Engine/Mesh.h"
#include "Engine/Texture.h"

namespace vantorel {

struct GpuMesh {
    // Binds the mesh for drawing. False when it has nothing to draw.
    static bool Bind(Mesh& mesh);
    // Takes the instances' records from a buffer: 16 bytes for each of `vectors`.
    static void BindInstances(Mesh& mesh, GLuint buffer, size_t offset, int vectors);
    static void DrawSubmesh(const Mesh& mesh, int submesh, int instances);
    // One mesh without a buffer for its matrix.
    static void DrawOnce(Mesh& mesh, int submesh, const Mat4& toWorld);

    static constexpr int INSTANCE_BINDING = 6, FIRST_INSTANCE_ATTRIBUTE = 6, MOST_INSTANCE_VECTORS = 9;
    // Describes the records in a vertex array that is bound; `known` is how many vectors it has switched on.
    static void DescribeInstances(int& known, int vectors);

private:
    static void UploadVertices(Mesh& mesh);
    static void UploadIndices(Mesh& mesh);
};

struct GpuTexture {
    static void Bind(int unit, Texture& texture);
    // Makes a target the place that is drawn into, all of it.
    static void DrawInto(Texture& target);
    static GLuint Id(Texture& texture);
    static GLuint Framebuffer(Texture& target);

private:
    static void Upload(Texture& texture);
    static void SetSampling(Texture& texture);
};

struct GpuRecords {
    // The buffer with everything written so far; 0 when it was released.
    static GLuint Id(GpuBuffer& buffer);
    static const Vec4* Written(const GpuBuffer& buffer) { return reinterpret_cast<const Vec4*>(buffer.bytes.data()); }
};

// Frees what dead owners left behind.
void FreeDiscarded();

}  // namespace vantorel
