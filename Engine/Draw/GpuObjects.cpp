#include "Engine/Draw/GpuObjects.h"

#include <algorithm>
#include <bit>

#include "Engine/Draw/Discarded.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"

namespace vantorel {

static void CountUpload(size_t bytes) {
    ++Renderer::Now.uploads;
    Renderer::Now.uploadedBytes += static_cast<int64_t>(bytes);
}

// Meshes ----------------------------------------------------------------------------------------------------------

// The channels lie one after the other in one buffer, each with a binding of its own.
void GpuMesh::UploadVertices(Mesh& mesh) {
    size_t count = mesh.positions.size();
    struct Channel {
        const void* data;
        size_t length;
        int floats;
    };
    const Channel channels[] = {
        {mesh.positions.data(), mesh.positions.size(), 3},
        {mesh.normals.data(), mesh.normals.size(), 3},
        {mesh.uv.data(), mesh.uv.size(), 2},
        {mesh.colors.data(), mesh.colors.size(), 4},
        {mesh.uv1.data(), mesh.uv1.size(), 4},
        {mesh.tangents.data(), mesh.tangents.size(), 4},
    };
    // Closer together, some drivers would take two channels for one structure whose shape depends on the number of
    // vertices, and compile the shader anew for each mesh.
    constexpr size_t APART = 2048;
    auto room = [&](const Channel& channel) {
        const size_t length = count * static_cast<size_t>(channel.floats) * 4;
        return (length + APART - 1) / APART * APART;
    };
    size_t bytes = 0;
    uint32_t layout = 0;
    for (int i = 0; i < 6; ++i) {
        if (channels[i].length != count) continue;
        bytes += room(channels[i]);
        layout |= 1u << i;
    }

    if (!mesh.vertexBuffer) glGenBuffers(1, mesh.vertexBuffer.New());
    glBindBuffer(GL_ARRAY_BUFFER, mesh.vertexBuffer.id);
    // A new store each time: the card may still draw from the old one.
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(bytes), nullptr, GL_DYNAMIC_DRAW);
    size_t offset = 0;
    for (int i = 0; i < 6; ++i) {
        if (!(layout >> i & 1)) continue;
        size_t stride = static_cast<size_t>(channels[i].floats) * 4;
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(offset), static_cast<GLsizeiptr>(count * stride),
                        channels[i].data);
        glBindVertexBuffer(static_cast<GLuint>(i), mesh.vertexBuffer.id, static_cast<GLintptr>(offset),
                           static_cast<GLsizei>(stride));
        offset += room(channels[i]);
    }
    if (layout != mesh.layout) {
        for (GLuint i = 0; i < 6; ++i) {
            if (!(layout >> i & 1)) {
                glDisableVertexAttribArray(i);
                continue;
            }
            glVertexAttribFormat(i, channels[i].floats, GL_FLOAT, GL_FALSE, 0);
            glVertexAttribBinding(i, i);
            glEnableVertexAttribArray(i);
        }
        mesh.layout = layout;
    }
    mesh.verticesChanged = false;
    CountUpload(bytes);
}

void GpuMesh::UploadIndices(Mesh& mesh) {
    size_t total = 0;
    mesh.firstIndex.clear();
    for (const Mesh::Submesh& part : mesh.submeshes) {
        mesh.firstIndex.push_back(static_cast<uint32_t>(total));
        total += part.indices.size();
    }
    mesh.shortIndices = mesh.positions.size() <= Mesh::SHORT_INDEX_VERTICES;
    if (!mesh.indexBuffer) glGenBuffers(1, mesh.indexBuffer.New());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.indexBuffer.id);
    size_t width = mesh.shortIndices ? 2 : 4;
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(total * width), nullptr, GL_STATIC_DRAW);
    for (size_t i = 0; i < mesh.submeshes.size(); ++i) {
        const std::vector<uint32_t>& indices = mesh.submeshes[i].indices;
        auto at = static_cast<GLintptr>(mesh.firstIndex[i] * width);
        auto bytes = static_cast<GLsizeiptr>(indices.size() * width);
        if (mesh.shortIndices) {
            static std::vector<uint16_t> narrow;
            narrow.assign(indices.begin(), indices.end());
            glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, at, bytes, narrow.data());
        } else {
            glBufferSubData(GL_ELEMENT_ARRAY_BUFFER, at, bytes, indices.data());
        }
    }
    mesh.indicesChanged = false;
    CountUpload(total * width);
}

bool GpuMesh::Bind(Mesh& mesh) {
    if (mesh.positions.empty() || mesh.submeshes.empty()) return false;
    if (!mesh.vertexArray) {
        glGenVertexArrays(1, mesh.vertexArray.New());
        mesh.verticesChanged = mesh.indicesChanged = true;
        mesh.layout = 0;
        mesh.instanceVectors = 0;
    }
    Gl::BindVertexArray(mesh.vertexArray.id);
    if (mesh.verticesChanged) UploadVertices(mesh);
    if (mesh.indicesChanged || mesh.shortIndices != (mesh.positions.size() <= Mesh::SHORT_INDEX_VERTICES))
        UploadIndices(mesh);
    return true;
}

void GpuMesh::DescribeInstances(int& known, int vectors) {
    vectors = std::min(vectors, MOST_INSTANCE_VECTORS);
    if (known == 0) glVertexBindingDivisor(INSTANCE_BINDING, 1);
    for (int i = known; i < vectors; ++i) {
        auto attribute = static_cast<GLuint>(FIRST_INSTANCE_ATTRIBUTE + i);
        glVertexAttribFormat(attribute, 4, GL_FLOAT, GL_FALSE, static_cast<GLuint>(i * 16));
        glVertexAttribBinding(attribute, INSTANCE_BINDING);
        glEnableVertexAttribArray(attribute);
    }
    // Vectors beyond the record would be read past the buffer's end.
    for (int i = vectors; i < known; ++i) glDisableVertexAttribArray(static_cast<GLuint>(FIRST_INSTANCE_ATTRIBUTE + i));
    known = vectors;
}

void GpuMesh::BindInstances(Mesh& mesh, GLuint buffer, size_t offset, int vectors) {
    if (mesh.instanceVectors != vectors) DescribeInstances(mesh.instanceVectors, vectors);
    glBindVertexBuffer(INSTANCE_BINDING, buffer, static_cast<GLintptr>(offset), vectors * 16);
}

void GpuMesh::DrawSubmesh(const Mesh& mesh, int submesh, int instances) {
    if (submesh >= static_cast<int>(mesh.submeshes.size())) return;
    const Mesh::Submesh& part = mesh.submeshes[submesh];
    if (part.indices.empty()) return;
    bool triangles = part.topology == Mesh::Topology::Triangles;
    size_t offset = mesh.firstIndex[submesh] * size_t{mesh.shortIndices ? 2u : 4u};
    glDrawElementsInstanced(triangles ? GL_TRIANGLES : GL_LINES, static_cast<GLsizei>(part.indices.size()),
                            mesh.shortIndices ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
                            reinterpret_cast<const void*>(offset), instances);
    ++Renderer::Now.draws;
    Renderer::Now.vertices += static_cast<int64_t>(mesh.positions.size()) * instances;
    if (triangles) Renderer::Now.triangles += static_cast<int64_t>(part.indices.size() / 3) * instances;
}

void GpuMesh::DrawOnce(Mesh& mesh, int submesh, const Mat4& toWorld) {
    if (mesh.instanceVectors != 0) DescribeInstances(mesh.instanceVectors, 0);
    for (int row = 0; row < 3; ++row)
        glVertexAttrib4f(static_cast<GLuint>(FIRST_INSTANCE_ATTRIBUTE + row), toWorld[0][row], toWorld[1][row],
                         toWorld[2][row], toWorld[3][row]);
    DrawSubmesh(mesh, submesh, 1);
}

// Textures --------------------------------------------------------------------------------------------------------

namespace {

struct GlFormat {
    GLenum internal, format, type;
    bool smooth;  // can be filtered and reduced on every device
};

GlFormat FormatOf(TextureFormat format) {
    switch (format) {
        case TextureFormat::Rgba8:
            return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, true};
        case TextureFormat::Srgb8:
            return {GL_SRGB8_ALPHA8, GL_RGBA, GL_UNSIGNED_BYTE, true};
        case TextureFormat::R8:
            return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, true};
        case TextureFormat::R16F:
            return {GL_R16F, GL_RED, GL_HALF_FLOAT, true};
        case TextureFormat::Rgba16F:
            return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, true};
        case TextureFormat::R11G11B10F:
            return {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV, true};
        case TextureFormat::R32F:
            return {GL_R32F, GL_RED, GL_FLOAT, false};
        case TextureFormat::Rgba32F:
            return {GL_RGBA32F, GL_RGBA, GL_FLOAT, false};
        case TextureFormat::Depth:
            return {GL_DEPTH_COMPONENT32F, GL_DEPTH_COMPONENT, GL_FLOAT, false};
    }
    return {};
}

}  // namespace

void GpuTexture::Upload(Texture& texture) {
    GlFormat gl = FormatOf(texture.format);
    bool fresh = !texture.gpu;
    if (fresh) {
        glGenTextures(1, texture.gpu.New());
        texture.sampling = 0;
    }
    Gl::BindTexture(Gl::UPLOAD_UNIT, GL_TEXTURE_2D, texture.gpu.id);
    Gl::Activate(Gl::UPLOAD_UNIT);
    if (fresh) {
        auto longest = static_cast<unsigned>(std::max(texture.width, texture.height));
        int levels = texture.mipmaps && gl.smooth ? std::bit_width(longest) : 1;
        glTexStorage2D(GL_TEXTURE_2D, levels, gl.internal, texture.width, texture.height);
    }
    if (!texture.target) {
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        bool all = fresh || texture.changedFrom == texture.changedTo;
        int from = all ? 0 : texture.changedFrom, rows = all ? texture.height : texture.changedTo - from;
        size_t row = texture.pixels.size() / static_cast<size_t>(texture.height);
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, from, texture.width, rows, gl.format, gl.type,
                        texture.pixels.data() + static_cast<size_t>(from) * row);
        if (texture.mipmaps && gl.smooth) glGenerateMipmap(GL_TEXTURE_2D);
        CountUpload(static_cast<size_t>(rows) * row);
    }
    texture.changed = false;
    texture.changedFrom = texture.changedTo = 0;
}

void GpuTexture::SetSampling(Texture& texture) {
    GlFormat gl = FormatOf(texture.format);
    static const bool floatsSmooth = Gl::Has("GL_OES_texture_float_linear");
    bool linear = texture.filter == TextureFilter::Linear && (gl.smooth || floatsSmooth);
    bool mipmaps = texture.mipmaps && gl.smooth;
    GLint wrap = texture.wrap == TextureWrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, linear ? GL_LINEAR : GL_NEAREST);
    // A game that the processor draws looks at one size of a texture, not at two.
    const GLint smooth = RenderSettings::ProcessorDraws() ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                    mipmaps ? (linear ? smooth : GL_NEAREST_MIPMAP_NEAREST) : (linear ? GL_LINEAR : GL_NEAREST));
    // Mesa's software renderer samples every texel of a footprint, and never ends where it is seen flat.
    static const bool anisotropic = Gl::Has("GL_EXT_texture_filter_anisotropic") && !Renderer::Software();
    if (anisotropic)
        glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        static_cast<float>(std::clamp(texture.anisotropy, 1, 16)));
}

void GpuTexture::Bind(int unit, Texture& texture) {
    if (texture.changed || !texture.gpu) Upload(texture);
    Gl::BindTexture(unit, GL_TEXTURE_2D, texture.gpu.id);
    uint32_t wanted = 1u | static_cast<uint32_t>(texture.wrap) << 1 | static_cast<uint32_t>(texture.filter) << 2 |
                      static_cast<uint32_t>(texture.anisotropy) << 3;
    if (texture.sampling == wanted) return;
    texture.sampling = wanted;
    Gl::Activate(unit);
    SetSampling(texture);
}

GLuint GpuTexture::Id(Texture& texture) {
    if (texture.changed || !texture.gpu) Upload(texture);
    return texture.gpu.id;
}

GLuint GpuTexture::Framebuffer(Texture& target) {
    if (!target.framebuffer) {
        GLuint texture = Id(target);
        glGenFramebuffers(1, target.framebuffer.New());
        glBindFramebuffer(GL_FRAMEBUFFER, target.framebuffer.id);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    return target.framebuffer.id;
}

void GpuTexture::DrawInto(Texture& target) {
    glBindFramebuffer(GL_FRAMEBUFFER, Framebuffer(target));
    glViewport(0, 0, target.width, target.height);
}

// Records ---------------------------------------------------------------------------------------------------------

GLuint GpuRecords::Id(GpuBuffer& buffer) {
    if (buffer.bytes.empty()) return 0;
    if (buffer.gpu && buffer.changedFrom == buffer.changedTo) return buffer.gpu.id;
    size_t size = buffer.bytes.size(), from = buffer.changedFrom, length = buffer.changedTo - from;
    bool fresh = !buffer.gpu;
    if (fresh) glGenBuffers(1, buffer.gpu.New());
    glBindBuffer(GL_ARRAY_BUFFER, buffer.gpu.id);
    if (fresh || length * 2 > size) {
        // Most of it: a new store, so that nobody waits for draws from the old one.
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(size), buffer.bytes.data(), GL_DYNAMIC_DRAW);
        length = size;
    } else {
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<GLintptr>(from), static_cast<GLsizeiptr>(length),
                        buffer.bytes.data() + from);
    }
    buffer.changedFrom = buffer.changedTo = 0;
    CountUpload(length);
    return buffer.gpu.id;
}

void FreeDiscarded() {
    std::vector<Discarded>& all = Discarded::All();
    for (const Discarded& gone : all) {
        switch (gone.kind) {
            case GpuKind::Buffer:
                glDeleteBuffers(1, &gone.id);
                break;
            case GpuKind::Texture:
                Gl::Forget(gone.id);
                glDeleteTextures(1, &gone.id);
                break;
            case GpuKind::Renderbuffer:
                glDeleteRenderbuffers(1, &gone.id);
                break;
            case GpuKind::VertexArray:
                Gl::BindVertexArray(0);
                glDeleteVertexArrays(1, &gone.id);
                break;
            case GpuKind::Framebuffer:
                glDeleteFramebuffers(1, &gone.id);
                break;
        }
    }
    all.clear();
}

}  // namespace vantorel
