// A shader compiled for one set of keywords and one purpose, and its values.
#pragma once

#include <string>
#include <vector>

#include "Engine/Draw/Gl.h"
#include "Engine/Material.h"

namespace vantorel {

enum class Purpose : uint8_t { Color, Shadow, FullScreen, Compute };

class Program {
public:
    // Compiled on first use. None, after one report, where that failed.
    static Program* Get(const Material& material, Purpose purpose, int pass = 0);
    // Deletes all of them.
    static void Forget();

    // Makes it current, with the values of the draw, the material, the globals and the shader's defaults; the first
    // that has one wins.
    void Use(const Material& material, const Properties* own);
    void ReceiveShadows(bool on);

    // Blending, depth and faces as the material's values say.
    static void SetRenderState(const Material& material, Purpose purpose);
    // From this queue on things are drawn over each other, from back to front.
    static constexpr int FIRST_TRANSPARENT_QUEUE = 2501;

    static constexpr GLuint VIEW_BLOCK = 0;
    static constexpr int SHADOW_MAP_UNIT = 0;

private:
    struct Uniform {
        PropertyId id;
        GLint location;
        GLenum type;
        int count;
        int unit;  // of a texture
        bool fromGlobals = false;
    };

    Program(const Material& material, Purpose purpose, int pass);
    static GLuint Compile(GLenum stage, const std::string& head, const struct ShaderSource& source,
                          const std::string& variant);
    void FindUniforms();
    static void SetNumbers(const Uniform& uniform, const Vec4* values, int count);

    GLuint id = 0;
    std::vector<Uniform> numbers, textures;
    GLint receiveShadows = -1;
    int receives = -1;

    // Whose values it has.
    uint32_t material = 0, revision = 0, globalsRevision = 0;
    bool hadOwn = false;
};

}  // namespace vantorel
