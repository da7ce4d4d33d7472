// What a frame's drawing costs the processor: recording, culling, sorting and building the OpenGL calls of a late city.
// No graphics card takes part: every OpenGL function only counts. A steady frame must not allocate.
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <new>
#include <vector>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Tests/Support/LitScene.h"

using namespace vantorel;

static std::atomic<int64_t> allocations{0};
// Not inlined: the compiler would find malloc and delete at odds.
[[gnu::noinline]] void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace {

int64_t calls = 0;

template <class Result, class... Args>
void Count(Result (*&entry)(Args...)) {
    entry = [](Args...) -> Result {
        ++calls;
        return Result();
    };
}

void CountAndName(PFNGLGENBUFFERSPROC& entry) {
    entry = [](GLsizei count, GLuint* names) {
        static GLuint last = 0;
        ++calls;
        for (GLsizei i = 0; i < count; ++i) names[i] = ++last;
    };
}

// The values that a lit shader asks for.
constexpr const char* UNIFORMS[] = {
    "_VantHemiSky",   "_VantHemiGround", "_VantFog",    "_VantFogRange", "_VantSkyTop", "_VantSkyHor", "_VantSunCol",
    "_VantEnvGround", "_VantEnv",        "_VantWinCol", "_VantPL",       "_VantPLC",    "_VantPLN",    "_VantSL",
    "_VantSLD",       "_VantSLC",        "_Rough",      "_Metal",        "_Emis",       "_Recv",       "_Color"};

void StubOpenGl() {
#define STUB(name) Count(epoxy_##name);
    STUB(glActiveTexture)
    STUB(glAttachShader)
    STUB(glBindBuffer) STUB(glBindBufferBase) STUB(glBindFramebuffer) STUB(glBindRenderbuffer) STUB(glBindTexture) STUB(
        glBindVertexArray) STUB(glBindVertexBuffer) STUB(glBlendFuncSeparate) STUB(glBlitFramebuffer) STUB(glBufferData)
        STUB(glBufferSubData) STUB(glClear) STUB(glClearColor) STUB(glClearDepthf) STUB(glCompileShader)
            STUB(glCullFace) STUB(glDebugMessageCallback) STUB(glDeleteBuffers) STUB(glDeleteFramebuffers)
                STUB(glDeleteProgram) STUB(glDeleteRenderbuffers) STUB(glDeleteShader) STUB(glDeleteTextures)
                    STUB(glDeleteVertexArrays) STUB(glDepthFunc) STUB(glDepthMask) STUB(glDisable) STUB(
                        glDisableVertexAttribArray) STUB(glDrawArrays) STUB(glDrawArraysInstanced) STUB(glDrawBuffers)
                        STUB(glDrawElementsInstanced) STUB(glEnable) STUB(glEnableVertexAttribArray)
                            STUB(glFramebufferRenderbuffer) STUB(glFramebufferTexture2D) STUB(glFramebufferTextureLayer)
                                STUB(glFrontFace) STUB(glGenerateMipmap) STUB(glGetUniformBlockIndex)
                                    STUB(glLinkProgram) STUB(glPixelStorei) STUB(glPolygonOffset) STUB(glReadBuffer)
                                        STUB(glRenderbufferStorageMultisample) STUB(glShaderSource)
                                            STUB(glTexParameterf) STUB(glTexParameteri) STUB(glTexStorage2D)
                                                STUB(glTexStorage3D) STUB(glTexSubImage2D) STUB(glUniform1f)
                                                    STUB(glUniform1i) STUB(glUniform2f) STUB(glUniform3f)
                                                        STUB(glUniform4fv) STUB(glUniformBlockBinding)
                                                            STUB(glUniformMatrix4fv) STUB(glUseProgram)
                                                                STUB(glVertexAttrib4f) STUB(glVertexAttribBinding)
                                                                    STUB(glVertexAttribFormat)
                                                                        STUB(glVertexBindingDivisor) STUB(glViewport)
#undef STUB
                                                                            CountAndName(epoxy_glGenBuffers);
    CountAndName(epoxy_glGenFramebuffers);
    CountAndName(epoxy_glGenRenderbuffers);
    CountAndName(epoxy_glGenTextures);
    CountAndName(epoxy_glGenVertexArrays);
    epoxy_glCreateShader = [](GLenum) { return GLuint{1}; };
    epoxy_glCreateProgram = [] { return GLuint{1}; };
    epoxy_glGetShaderiv = [](GLuint, GLenum, GLint* answer) { *answer = 1; };
    epoxy_glGetProgramiv = [](GLuint, GLenum what, GLint* answer) {
        *answer = what == GL_ACTIVE_UNIFORMS ? static_cast<GLint>(std::size(UNIFORMS)) : 1;
    };
    epoxy_glGetActiveUniform = [](GLuint, GLuint index, GLsizei, GLsizei*, GLint* size, GLenum* type, GLchar* name) {
        *size = 1;
        *type = GL_FLOAT_VEC4;
        std::strcpy(name, UNIFORMS[index]);
    };
    epoxy_glGetUniformLocation = [](GLuint, const GLchar*) { return GLint{1}; };
    epoxy_glGetString = [](GLenum) { return reinterpret_cast<const GLubyte*>("OpenGL ES 3.2"); };
    epoxy_glGetIntegerv = [](GLenum, GLint* answer) { *answer = 0; };  // no extensions
}

struct LateCity {
    static constexpr int BATCHES = 60, INSTANCES = 5000, NODES = 600;

    std::vector<DrawParams> batches;
    std::vector<GpuBufferRef> records;
    std::vector<Node*> units;
    MeshRef box = test::BoxMesh(Vec3(1));
    Node& scene = Node::Make("city");

    LateCity() {
        Node& eye = Node::Make("camera", &scene);
        eye.SetLocalPosition({0, 60, -300});
        eye.Add<Camera>();
        Node::Make("sun", &scene).Add<Light>();
        std::vector<MaterialRef> paints;
        for (int i = 0; i < 40; ++i) paints.push_back(Material::Make(Shader::Find("Vantorel/Obj")));
        for (int i = 0; i < BATCHES; ++i) {
            batches.push_back({.material = Material::Make(Shader::Find("Vantorel/Inst")),
                               .bounds = {{0, 60, 0}, {2400, 600, 2400}},
                               .shadows = ShadowMode::On});
            records.push_back(GpuBuffer::Make(INSTANCES, 80));
        }
        // Units of ten parts each.
        for (int i = 0; i < NODES; ++i) {
            if (i % 10 == 0) {
                units.push_back(&Node::Make("unit", &scene));
                units.back()->SetLocalPosition({static_cast<float>(i % 100), 0, static_cast<float>(i / 10)});
            }
            Node& part = Node::Make("part", units.back());
            part.Add<MeshRenderer>(box, paints[i % paints.size()]);
        }
    }

    ~LateCity() { scene.DestroyNow(); }

    void Frame() {
        for (Node* unit : units) unit->SetLocalPosition(unit->LocalPosition() + Vec3(0.001f, 0, 0));
        for (int i = 0; i < BATCHES; ++i) Draw::Instances(batches[i], box, records[i], INSTANCES);
        Renderer::Frame(1280, 720);
    }
};

void DrawLateCity(benchmark::State& state) {
    StubOpenGl();
    if (!Renderer::Start()) return state.SkipWithError("the renderer doesn't start");
    {
        LateCity city;
        for (int i = 0; i < 10; ++i) city.Frame();
        int64_t callsBefore = calls, allocationsBefore = allocations;
        for (auto _ : state) city.Frame();
        auto frames = static_cast<double>(state.iterations());
        state.counters["gl_calls"] = static_cast<double>(calls - callsBefore) / frames;
        state.counters["allocations"] = static_cast<double>(allocations - allocationsBefore) / frames;
        state.counters["draws"] = Renderer::Last().draws;
        // The benchmark itself takes a few.
        if (allocations - allocationsBefore > 5) state.SkipWithError("a steady frame allocates");
    }
    Renderer::Stop();
}
BENCHMARK(DrawLateCity)->Unit(benchmark::kMillisecond);

}  // namespace
