#include "Engine/PostPass.h"

#include <algorithm>
#include <utility>

#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Post.h"
#include "Engine/Draw/Program.h"
#include "Engine/Guard.h"
#include "Engine/Log.h"
#include "Engine/Renderer.h"

namespace vantorel {

namespace {

struct Pass {
    int order;
    int id;
    std::shared_ptr<PostPass::Function> function;
};

std::vector<Pass>& Passes() {
    static std::vector<Pass> passes;
    return passes;
}

// Textures that passes borrow for the length of one camera.
struct Lent {
    TextureRef texture;
    const Post* taker = nullptr;
    int idleFrames = 0;
};
std::vector<Lent> pool;

GLuint emptyVertexArray = 0;

}  // namespace

Subscription PostPass::Add(int order, Function function) {
    static int lastId = 0;
    int id = ++lastId;
    std::vector<Pass>& passes = Passes();
    auto at =
        std::upper_bound(passes.begin(), passes.end(), order, [](int o, const Pass& pass) { return o < pass.order; });
    passes.insert(at, {order, id, std::make_shared<Function>(std::move(function))});
    return Subscription([id] { std::erase_if(Passes(), [id](const Pass& pass) { return pass.id == id; }); });
}

bool PostPass::CanDrawInto(TextureFormat format) {
    if (!Renderer::Running()) return false;
    switch (format) {
        case TextureFormat::R32F:
        case TextureFormat::Rgba32F:
            return Gl::Has("GL_EXT_color_buffer_float");
        default:
            return true;  // part of OpenGL ES 3.2
    }
}

Post::Post(const Camera& by, SceneTarget& scene) : scene(scene) {
    camera = &by;
    color = scene.color;
    width = color->width;
    height = color->height;
}

Post::~Post() {
    for (Lent& lent : pool) {
        if (lent.taker == this) lent.taker = nullptr;
    }
}

void Post::RunPasses() {
    // A copy, since a pass may end itself. It hands its memory on to the next camera's.
    static std::vector<Pass> memory;
    std::vector<Pass> passes = std::exchange(memory, {});
    passes = Passes();
    for (const Pass& pass : passes) {
        Guarded("render", [&] { (*pass.function)(*this); });
        if (!color) color = scene.color;
    }
    passes.clear();
    memory = std::move(passes);
}

TextureRef Post::Transient(std::string_view name, int width, int height, TextureFormat format, TextureFilter filter) {
    width = std::max(width, 1);
    height = std::max(height, 1);
    size_t index = 0;
    while (index < pool.size() && (pool[index].taker || pool[index].texture->width != width ||
                                   pool[index].texture->height != height || pool[index].texture->format != format))
        ++index;
    if (index == pool.size()) pool.push_back({Texture::Target(std::string(name), width, height, format)});
    pool[index].taker = this;
    pool[index].idleFrames = 0;
    pool[index].texture->filter = filter;
    return pool[index].texture;
}

void Post::Draw(const Material& material, int pass, const TextureRef& target, const Properties& values) {
    if (!target || !target->target) {
        Log::Error("[render] a pass has nothing to draw into");
        return;
    }
    GpuTexture::DrawInto(*target);
    FillBound(material, pass, values);
}

void Post::FillBound(const Material& material, int pass, const Properties& values) {
    Program* program = Program::Get(material, Purpose::FullScreen, pass);
    if (!program) return;
    program->Use(material, &values);
    Gl::Blend(1, 0);
    Gl::CullBack(false);
    Gl::DepthTest(false);
    Gl::DepthWrite(false);
    if (emptyVertexArray == 0) glGenVertexArrays(1, &emptyVertexArray);
    Gl::BindVertexArray(emptyVertexArray);
    glDrawArrays(GL_TRIANGLES, 0, 3);
    ++Renderer::Now.draws;
    ++Renderer::Now.triangles;
    Renderer::Now.vertices += 3;
}

static const Material& CopyMaterial() {
    static const Material copy(Shader::Find("Vantorel/Copy"), "copy");
    return copy;
}

void Post::Copy(const TextureRef& from, const TextureRef& to) {
    static Properties values;
    values.Set("_BlitTexture", from);
    GpuTexture::DrawInto(*to);
    FillBound(CopyMaterial(), 0, values);
    values.Set("_BlitTexture", TextureRef());
}

void Post::EndFrame() {
    std::erase_if(pool, [](Lent& lent) { return !lent.taker && ++lent.idleFrames > 3; });
}

void Post::Forget() {
    pool.clear();
    emptyVertexArray = 0;
}

}  // namespace vantorel
