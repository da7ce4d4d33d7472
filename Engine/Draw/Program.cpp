#include "Engine/Draw/Program.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <map>
#include <memory>
#include <tuple>

#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Keywords.h"
#include "Engine/Draw/ShaderSource.h"
#include "Engine/Globals.h"
#include "Engine/Log.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"

namespace vantorel {

namespace {

using Key = std::tuple<int, uint64_t, Purpose, int>;  // shader, keywords, purpose, pass

std::map<Key, std::unique_ptr<Program>>& All() {
    static std::map<Key, std::unique_ptr<Program>> all;
    return all;
}

}  // namespace

Program* Program::Get(const Material& material, Purpose purpose, int pass) {
    if (!material.shader) return nullptr;
    Key key{material.shader->serial, material.keywords & material.shader->keywordBits, purpose, pass};
    auto found = All().find(key);
    if (found == All().end())
        found = All().emplace(key, std::unique_ptr<Program>(new Program(material, purpose, pass))).first;
    return found->second->id ? found->second.get() : nullptr;
}

void Program::Forget() {
    for (auto& [key, program] : All())
        if (program->id) glDeleteProgram(program->id);
    All().clear();
}

Program::Program(const Material& material, Purpose purpose, int pass) {
    const Shader& shader = *material.shader;
    std::optional<ShaderSource> source = ShaderSource::Load(shader.file);
    if (!source) {
        Log::Error("[shader] " + shader.file + " is gone");
        return;
    }

    std::string variant, head =
                             "#version 320 es\n"
                             "precision highp float;\nprecision highp int;\n"
                             "precision mediump sampler2D;\nprecision highp sampler2DArrayShadow;\n";
    for (int bit = 0; bit < 64; ++bit) {
        if (!((material.keywords & shader.keywordBits) >> bit & 1)) continue;
        std::string name(Keywords::Name(bit));
        head += "#define " + name + " 1\n";
        variant += " " + name;
    }
    if (RenderSettings::ProcessorDraws()) head += "#define QUICK 1\n";
    if (purpose == Purpose::Shadow) variant += " SHADOW", head += "#define SHADOW 1\n";
    if (purpose == Purpose::FullScreen) {
        variant += " PASS " + std::to_string(pass);
        head += "#define PASS " + std::to_string(pass) + "\n";
    }

    id = glCreateProgram();
    std::vector<GLuint> stages;
    if (purpose == Purpose::Compute) {
        stages = {Compile(GL_COMPUTE_SHADER, head + "#define COMPUTE 1\n", *source, variant)};
    } else {
        stages.push_back(Compile(GL_VERTEX_SHADER, head + "#define VERTEX 1\n", *source, variant));
        if (purpose == Purpose::Shadow && !shader.cutout)
            stages.push_back(Compile(GL_FRAGMENT_SHADER, head + "void main() {}\n", {}, variant));
        else
            stages.push_back(Compile(GL_FRAGMENT_SHADER, head + "#define FRAGMENT 1\n", *source, variant));
    }
    bool good = std::find(stages.begin(), stages.end(), 0u) == stages.end();
    for (GLuint stage : stages) {
        if (good) glAttachShader(id, stage);
        glDeleteShader(stage);
    }
    if (good) {
        glLinkProgram(id);
        GLint linked = 0;
        glGetProgramiv(id, GL_LINK_STATUS, &linked);
        if (!linked) {
            char text[2048] = "";
            glGetProgramInfoLog(id, sizeof text, nullptr, text);
            Log::Error("[shader] " + source->Explain(text) + " (" + shader.file + ", variant" +
                       (variant.empty() ? " plain" : variant) + ")");
            good = false;
        }
    }
    if (good) {
        FindUniforms();
    } else {
        glDeleteProgram(id);
        id = 0;
    }
}

GLuint Program::Compile(GLenum stage, const std::string& head, const ShaderSource& source, const std::string& variant) {
    GLuint shader = glCreateShader(stage);
    const char* texts[] = {head.c_str(), source.text.c_str()};
    glShaderSource(shader, 2, texts, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;
    char text[4096] = "";
    glGetShaderInfoLog(shader, sizeof text, nullptr, text);
    Log::Error("[shader] " + source.Explain(text) + " (variant" + (variant.empty() ? " plain" : variant) + ")");
    glDeleteShader(shader);
    return 0;
}

void Program::FindUniforms() {
    Gl::UseProgram(id);
    GLuint block = glGetUniformBlockIndex(id, "View");
    if (block != GL_INVALID_INDEX) glUniformBlockBinding(id, block, VIEW_BLOCK);

    GLint count = 0;
    glGetProgramiv(id, GL_ACTIVE_UNIFORMS, &count);
    int unit = SHADOW_MAP_UNIT + 1;
    for (GLint i = 0; i < count; ++i) {
        char text[128];
        GLsizei length = 0;
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(id, static_cast<GLuint>(i), sizeof text, &length, &size, &type, text);
        GLint location = glGetUniformLocation(id, text);
        if (location < 0) continue;  // in a block
        if (char* bracket = std::strchr(text, '[')) *bracket = 0;
        std::string_view name = text;
        if (name == "_ReceiveShadows") {
            receiveShadows = location;
        } else if (name == "_ShadowMap") {
            glUniform1i(location, SHADOW_MAP_UNIT);
        } else if (type == GL_SAMPLER_2D) {
            glUniform1i(location, unit);
            textures.push_back({name, location, type, size, unit++});
        } else {
            numbers.push_back({name, location, type, size, 0});
        }
    }
}

void Program::SetNumbers(const Uniform& uniform, const Vec4* values, int count) {
    count = std::min(count, uniform.count);
    switch (uniform.type) {
        case GL_FLOAT_VEC4:
            glUniform4fv(uniform.location, count, &values->x);
            break;
        case GL_FLOAT:
            glUniform1f(uniform.location, values->x);
            break;
        case GL_FLOAT_VEC2:
            glUniform2f(uniform.location, values->x, values->y);
            break;
        case GL_FLOAT_VEC3:
            glUniform3f(uniform.location, values->x, values->y, values->z);
            break;
        case GL_INT:
        case GL_BOOL:
            glUniform1i(uniform.location, static_cast<GLint>(values->x));
            break;
        case GL_INT_VEC4:
            glUniform4i(uniform.location, static_cast<GLint>(values->x), static_cast<GLint>(values->y),
                        static_cast<GLint>(values->z), static_cast<GLint>(values->w));
            break;
        case GL_FLOAT_MAT4:
            glUniformMatrix4fv(uniform.location, 1, GL_FALSE, &values->x);
            break;
        default:
            break;
    }
}

void Program::Use(const Material& by, const Properties* own) {
    if (Gl::UseProgram(id) || material != by.serial) ++Renderer::Now.passes;
    const Properties& globals = Globals::All();
    const Properties& defaults = by.shader->defaults;

    for (const Uniform& texture : textures) {
        const Properties* sets[] = {own, &by, &globals, &defaults};
        Texture* bound = nullptr;
        for (const Properties* set : sets) {
            const Properties::Entry* entry = set ? set->Find(texture.id) : nullptr;
            if (entry && entry->count == 0 && (bound = set->TextureAt(*entry).get())) break;
        }
        GpuTexture::Bind(texture.unit, bound ? *bound : *Texture::White());
    }

    bool sameMaterial = material == by.serial && revision == by.Revision() && !hadOwn && !own;
    bool sameGlobals = globalsRevision == globals.Revision();
    if (sameMaterial && sameGlobals) return;
    for (Uniform& uniform : numbers) {
        if (sameMaterial && !uniform.fromGlobals) continue;
        const Properties* from = own;
        const Properties::Entry* entry = own ? own->Find(uniform.id) : nullptr;
        if (!entry) entry = (from = &by)->Find(uniform.id);
        bool global = !entry;
        if (!entry) entry = (from = &globals)->Find(uniform.id);
        if (global && sameGlobals && uniform.fromGlobals) continue;
        if (!entry) entry = (from = &defaults)->Find(uniform.id);
        uniform.fromGlobals = global;
        if (entry && entry->count > 0) {
            SetNumbers(uniform, from->Numbers(*entry), entry->count);
        } else {
            static const std::array<Vec4, 4> none{};
            SetNumbers(uniform, none.data(), static_cast<int>(none.size()));
        }
    }
    material = by.serial;
    revision = by.Revision();
    globalsRevision = globals.Revision();
    hadOwn = own != nullptr;
}

void Program::SetRenderState(const Material& material, Purpose purpose) {
    static const PropertyId source = "_Src", destination = "_Dst", depthWrite = "_ZWrite", depthTest = "_ZTest",
                            cull = "_Cull";
    auto value = [&](PropertyId id, int otherwise) {
        const Properties* from = &material;
        const Properties::Entry* entry = from->Find(id);
        if (!entry) entry = (from = &material.shader->defaults)->Find(id);
        return entry && entry->count > 0 ? static_cast<int>(from->Numbers(*entry)->x) : otherwise;
    };
    Gl::CullBack(value(cull, 2) != 0);
    if (purpose == Purpose::Shadow) return;
    Gl::Blend(value(source, 1), value(destination, 0));
    Gl::DepthWrite(value(depthWrite, material.queue < FIRST_TRANSPARENT_QUEUE) != 0);
    Gl::DepthTest(value(depthTest, 1) != 0);
}

void Program::ReceiveShadows(bool on) {
    if (receiveShadows < 0 || receives == static_cast<int>(on)) return;
    receives = on;
    glUniform1f(receiveShadows, on ? 1.0f : 0.0f);
}

}  // namespace vantorel
