#include "Engine/Renderer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Post.h"
#include "Engine/Draw/Program.h"
#include "Engine/Draw/SceneDraws.h"
#include "Engine/Draw/SceneTarget.h"
#include "Engine/Draw/View.h"
#include "Engine/Draw/ViewBlock.h"
#include "Engine/Image.h"
#include "Engine/Light.h"
#include "Engine/Log.h"
#include "Engine/Node.h"
#include "Engine/RenderSettings.h"

namespace vantorel {

namespace {

struct ShadowMap {
    GpuHandle texture{GpuKind::Texture};
    std::array<GpuHandle, 2> framebuffers{GpuHandle(GpuKind::Framebuffer), GpuHandle(GpuKind::Framebuffer)};
    int resolution = 0, layers = 0;

    // What it shows: for whom, in which frame it was drawn, and whether a later picture has made do with it.
    std::array<Cascade, 2> cascades;
    const Camera* camera = nullptr;
    int frame = 0;
    bool reused = false;

    void Prepare(int wantedResolution, int wantedLayers);
};

struct State {
    TextureRef picture, still;  // still: of the scene alone
    bool stood = false;         // the last frame showed what `still` holds
    std::optional<PixelRect> changed;
    SceneDraws draws;
    std::vector<Camera*> cameras;
    SceneDraws::Commands shadowCommands[2], sceneCommands;
    ShadowMap shadows;
    std::array<GLuint, 4> timers{};  // one a frame, asked for its answer three frames later
    int frame = 0;
    bool timing = false;
    std::string card;
};
std::unique_ptr<State> state;
Renderer::Counters last;

void GLAPIENTRY Complain(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message, const void*) {
    static int complaints = 0;
    if (type == GL_DEBUG_TYPE_ERROR && ++complaints <= 20) Log::Error(std::string("[render] OpenGL: ") + message);
}

void ShadowMap::Prepare(int wantedResolution, int wantedLayers) {
    if (resolution == wantedResolution && layers == wantedLayers) return;
    resolution = wantedResolution;
    layers = wantedLayers;
    texture.Release();
    glGenTextures(1, texture.New());
    Gl::BindTexture(Gl::UPLOAD_UNIT, GL_TEXTURE_2D_ARRAY, texture.id);
    Gl::Activate(Gl::UPLOAD_UNIT);
    glTexStorage3D(GL_TEXTURE_2D_ARRAY, 1, GL_DEPTH_COMPONENT32F, resolution, resolution, layers);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D_ARRAY, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    for (int layer = 0; layer < layers; ++layer) {
        framebuffers[layer].Release();
        glGenFramebuffers(1, framebuffers[layer].New());
        glBindFramebuffer(GL_FRAMEBUFFER, framebuffers[layer].id);
        glFramebufferTextureLayer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, texture.id, 0, layer);
        const GLenum none = GL_NONE;
        glDrawBuffers(1, &none);
        glReadBuffer(GL_NONE);
    }
}

void DrawShadows(const ViewBlock& scene) {
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(1.5f, 2);
    glDepthFunc(GL_LEQUAL);
    glClearDepthf(1);
    const ShadowMap& map = state->shadows;
    for (int i = 0; i < map.layers; ++i) {
        ViewBlock block = scene;
        block.worldToClip = map.cascades[i].worldToClip;
        block.Send();
        glBindFramebuffer(GL_FRAMEBUFFER, map.framebuffers[i].id);
        glViewport(0, 0, map.resolution, map.resolution);
        Gl::DepthWrite(true);
        Gl::DepthTest(true);
        Gl::Blend(1, 0);
        glClear(GL_DEPTH_BUFFER_BIT);
        state->draws.Execute(state->shadowCommands[i]);
    }
    glDisable(GL_POLYGON_OFFSET_FILL);
}

// Tells the scene's shaders where the sun's shadows are. True: their map has to be drawn anew.
bool PlanShadows(const Camera& camera, const View& view, const Light& sun, ViewBlock& block) {
    if (sun.shadows == Light::Shadows::None) return false;
    // From high up the near metres are empty: a city seen from the air would have no shadows at all.
    const float ground = view.GroundAhead(), distance = std::min(ground + RenderSettings::shadowDistance, view.far);
    if (distance <= view.near) return false;

    ShadowMap& map = state->shadows;
    const int count = std::clamp(RenderSettings::shadowCascades, 1, 2);
    const int resolution = std::clamp(RenderSettings::shadowResolution, 64, 8192);
    const float split = count == 2 ? ground + (distance - ground) * 0.28f : distance;
    // Where the processor draws a game, every second picture makes do with the shadows of the last. In the menu not
    // every frame has one.
    constexpr int RECENT = 6;
    const bool changes = !RenderSettings::ProcessorDraws() || map.camera != &camera || map.reused ||
                         state->frame - map.frame > RECENT || map.resolution != resolution || map.layers != count ||
                         state->draws.debut;
    map.reused = !changes;
    if (changes) {
        const Vec3 toSun = -sun.GetNode().Forward();
        map.cascades[0] = Cascade::Around(view, view.near, split, toSun, resolution);
        if (count == 2) map.cascades[1] = Cascade::Around(view, split, distance, toSun, resolution);
        for (int i = 0; i < count; ++i)
            state->draws.Build(map.cascades[i].volume, view.position, camera.layers, map.cascades[i].texel,
                               Purpose::Shadow, state->shadowCommands[i]);
        map.Prepare(resolution, count);
        map.camera = state->draws.debut ? nullptr : &camera;
        map.frame = state->frame;
    }
    for (int i = 0; i < count; ++i) block.worldToShadow[i] = map.cascades[i].worldToMap;
    block.sunLight.w = 1;
    block.shadowSize = Vec4(map.cascades[0].texel, map.cascades[count - 1].texel, 1.0f / static_cast<float>(resolution),
                            sun.shadows == Light::Shadows::Soft);
    block.shadowRange = Vec4(split, distance, count, 0);
    return changes;
}

void DrawScene(const Color& sky, SceneTarget& scene) {
    scene.Bind();
    glDepthFunc(GL_GEQUAL);
    glClearDepthf(0);
    Gl::DepthWrite(true);
    const Color clear = ToLinear(sky);
    glClearColor(clear.r, clear.g, clear.b, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    Gl::CountCover(true);
    state->draws.Execute(state->sceneCommands);
    Gl::CountCover(false);
    scene.Resolve();
}

// Shadows, the scene, then the passes over its picture. `scale`: of the scene's picture, by the target's size.
void DrawCamera(Camera& camera, const TextureRef& target, float scale) {
    Renderer::BeginCamera(camera);
    SceneDraws& draws = state->draws;
    draws.Collect(DrawList::Current());
    const auto full = Vec2(target->width, target->height);
    const View view = View::Of(camera, camera.aspect.value_or(full.x / full.y));
    const int width = std::max(1, static_cast<int>(std::lround(full.x * scale)));
    const int height = std::max(1, static_cast<int>(std::lround(full.y * scale)));

    ViewBlock block;
    block.worldToClip = view.worldToClip;
    block.worldToCamera = view.worldToCamera;
    block.cameraToWorld = view.cameraToWorld;
    block.cameraPosition = Vec4(view.position, view.orthographic ? 1 : 0);
    block.projection = Vec4(view.zoom, view.near, view.far);
    block.center = Vec4(view.center, 0, 0);
    block.SetTargetSize(static_cast<float>(width), static_cast<float>(height));

    draws.Begin();
    bool shadowsChange = false;
    if (const Light* sun = draws.sun) {
        const Color light = ToLinear(sun->color);
        block.sunLight = Vec4(Vec3(light.r, light.g, light.b) * sun->intensity, 0);
        block.sunDirection = Vec4(-sun->GetNode().Forward(), 0);
        shadowsChange = PlanShadows(camera, view, *sun, block);
    }
    const float pixel = view.orthographic ? 0 : 2 / (view.zoom.y * static_cast<float>(height));
    draws.Build(view.volume, view.position, camera.layers, pixel, Purpose::Color, state->sceneCommands);
    draws.Upload();

    if (shadowsChange) DrawShadows(block);
    if (block.sunLight.w > 0) Gl::BindTexture(Program::SHADOW_MAP_UNIT, GL_TEXTURE_2D_ARRAY, state->shadows.texture.id);
    block.Send();
    SceneTarget& scene =
        SceneTarget::Get(width, height, std::clamp(RenderSettings::samples, 1, RenderSettings::mostSamples));
    DrawScene(camera.clear, scene);

    Post post(camera, scene);
    post.RunPasses();
    Post::Copy(post.color, target);
}

// Every enabled camera in order; those without a target of their own share the window's picture.
void DrawCameras() {
    const Scenery scenery = RenderSettings::scenery;
    const TextureRef& picture = state->picture;
    TextureRef& still = state->still;
    const bool keeps = scenery == Scenery::Renewed || scenery == Scenery::Still;
    const bool fits = still && still->width == picture->width && still->height == picture->height;
    const bool skip = scenery == Scenery::Hidden || (scenery == Scenery::Still && fits);
    if (!keeps) still = nullptr;
    if (keeps && !fits) still = Texture::Target("still", picture->width, picture->height, TextureFormat::Srgb8);

    state->draws.Collect(DrawList::Current());
    state->cameras = state->draws.cameras;  // drawing the first looks for them again
    bool drawn = still != nullptr;
    state->stood &= skip && fits;
    for (Camera* camera : state->cameras) {
        if (camera->target) {
            DrawCamera(*camera, camera->target, 1);
        } else if (!skip) {
            DrawCamera(*camera, still ? still : picture, std::clamp(RenderSettings::scale, 0.1f, 1.0f));
            drawn = true;
        }
    }
    if (drawn) return;
    GpuTexture::DrawInto(*state->picture);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

// The kept picture of the scene lies under the interface again, where that changes.
void LayStill() {
    const TextureRef& picture = state->picture;
    const PixelRect all{0, 0, static_cast<float>(picture->width), static_cast<float>(picture->height)};
    PixelRect area = all;
    if (state->stood) {
        area = {};
        Renderer::FindChanges(area);
        area = area.Outwards().Common(all);
        state->changed = area;
    }
    state->stood = true;
    const auto x = static_cast<GLint>(area.x), y = static_cast<GLint>(area.y);
    const auto width = static_cast<GLsizei>(area.width), height = static_cast<GLsizei>(area.height);
    if (width > 0 && height > 0)
        glCopyImageSubData(GpuTexture::Id(*state->still), GL_TEXTURE_2D, 0, x, y, 0, GpuTexture::Id(*picture),
                           GL_TEXTURE_2D, 0, x, y, 0, width, height, 1);
}

void BeginTimer() {
    if (!state->timing) return;
    const GLuint timer = state->timers[static_cast<size_t>(state->frame) % state->timers.size()];
    GLuint64 nanoseconds = 0;
    if (state->frame > static_cast<int>(state->timers.size()))
        glGetQueryObjectui64vEXT(timer, GL_QUERY_RESULT_EXT, &nanoseconds);
    // The first answers of a software renderer count from the machine's start.
    Renderer::Now.gpuMs = nanoseconds < 10'000'000'000 ? static_cast<float>(nanoseconds) * 1e-6f : 0;
    glBeginQueryEXT(GL_TIME_ELAPSED_EXT, timer);
}

void EndTimer() {
    if (state->timing) glEndQueryEXT(GL_TIME_ELAPSED_EXT);
}

}  // namespace

Renderer::Counters Renderer::Now;

bool Renderer::Start() {
    if (state) return true;
    int version = epoxy_gl_version();
    if (epoxy_is_desktop_gl() || version < 32) {
        Log::Error("[render] OpenGL ES 3.2 is needed, found " + std::to_string(version / 10) + "." +
                   std::to_string(version % 10) + (epoxy_is_desktop_gl() ? " of the desktop kind" : ""));
        return false;
    }
    state = std::make_unique<State>();
    Gl::Forget();
    glEnable(GL_DEBUG_OUTPUT);
    glDebugMessageCallback(Complain, nullptr);
    Gl::ZeroToOneDepth = Gl::Has("GL_EXT_clip_control");
    if (Gl::ZeroToOneDepth) glClipControlEXT(GL_LOWER_LEFT_EXT, GL_ZERO_TO_ONE_EXT);
    glCullFace(GL_BACK);
    // Space is left-handed, so a triangle whose front is in sight runs clockwise.
    Gl::ClockwiseFront(true);
    glVertexAttrib4f(3, 1, 1, 1, 1);  // meshes without colours are white
    if (auto card = reinterpret_cast<const char*>(glGetString(GL_RENDERER))) state->card = card;
    state->timing = Gl::Has("GL_EXT_disjoint_timer_query");
    if (state->timing) glGenQueriesEXT(static_cast<GLsizei>(state->timers.size()), state->timers.data());
    return true;
}

void Renderer::Stop() {
    if (!state) return;
    Draw::Forget();
    SceneTarget::Forget();
    Post::Forget();
    Program::Forget();
    ViewBlock::Forget();
    state.reset();
    FreeDiscarded();
    ++GpuHandle::Renderer;
}

bool Renderer::Running() { return state != nullptr; }

const std::string& Renderer::Card() {
    static const std::string none = "none";
    return state ? state->card : none;
}

bool Renderer::Software() { return Card().find("llvmpipe") != std::string::npos; }

const TextureRef& Renderer::Picture() {
    static const TextureRef none;
    return state ? state->picture : none;
}

const std::optional<PixelRect>& Renderer::Changed() {
    static const std::optional<PixelRect> whole;
    return state ? state->changed : whole;
}

const Renderer::Counters& Renderer::Last() { return last; }

void Renderer::Frame(int width, int height) {
    const double began = Clock::Real();
    Draw::Finished();
    if (state && width > 0 && height > 0) {
        FreeDiscarded();
        ++state->frame;
        BeginTimer();
        if (!state->picture || state->picture->width != width || state->picture->height != height)
            state->picture = Texture::Target("picture", width, height, TextureFormat::Srgb8);
        DrawCameras();
        state->changed.reset();
        if (state->still)
            LayStill();
        else
            state->stood = false;
        if (!state->changed || state->changed->width > 0) DrawInterface(state->picture);
        state->changed.reset();
        EndTimer();
        SceneTarget::EndFrame();
        Post::EndFrame();
    }
    last = Now;
    last.cpuMs = static_cast<float>((Clock::Real() - began) * 1000);
    Now = {};
    DrawList::NextFrame();
}

void Renderer::Render(Camera& camera, const TextureRef& target) {
    if (!state || !target || !target->target) return;
    DrawCamera(camera, target, 1);
}

bool Renderer::Prepare(Camera& camera, bool all, float milliseconds) {
    if (!state) return true;
    static const TextureRef speck = Texture::Target("speck", 64, 36, TextureFormat::Srgb8);
    SceneDraws::Debut debut{Clock::Real() + milliseconds / 1000, all};
    state->draws.debut = &debut;
    DrawCamera(camera, speck, 1);
    state->draws.debut = nullptr;
    return !debut.left;
}

void Renderer::PresentImage(const Image& image, int width, int height) {
    if (!state) return;
    GpuHandle texture(GpuKind::Texture), source(GpuKind::Framebuffer);
    glGenTextures(1, texture.New());
    Gl::BindTexture(Gl::UPLOAD_UNIT, GL_TEXTURE_2D, texture.id);
    Gl::Activate(Gl::UPLOAD_UNIT);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, image.width, image.height);
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, image.width, image.height, GL_RGBA, GL_UNSIGNED_BYTE, image.pixels.data());
    glGenFramebuffers(1, source.New());
    glBindFramebuffer(GL_FRAMEBUFFER, source.id);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.id, 0);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    glBlitFramebuffer(0, 0, image.width, image.height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Renderer::Present(int width, int height) {
    if (!state || !state->picture || width <= 0 || height <= 0) return;
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glViewport(0, 0, width, height);
    GLint encoding = GL_LINEAR;
    glGetFramebufferAttachmentParameteriv(GL_FRAMEBUFFER, GL_BACK, GL_FRAMEBUFFER_ATTACHMENT_COLOR_ENCODING, &encoding);
    static const Material copy(Shader::Find("Vantorel/Copy"), "present");
    static Properties values;
    values.Set("_BlitTexture", state->picture);
    // Its bytes as they are, where the card lets them through.
    static const bool plain = Gl::Has("GL_EXT_texture_sRGB_decode");
    auto decode = [&](GLint how) {
        Gl::BindTexture(Gl::UPLOAD_UNIT, GL_TEXTURE_2D, GpuTexture::Id(*state->picture));
        Gl::Activate(Gl::UPLOAD_UNIT);
        if (plain && encoding != GL_SRGB) glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SRGB_DECODE_EXT, how);
    };
    decode(GL_SKIP_DECODE_EXT);
    Texture& picture = *state->picture;
    if (picture.width == width && picture.height == height) picture.filter = TextureFilter::Point;  // pixel by pixel
    Post::FillBound(copy, plain || encoding == GL_SRGB ? 0 : 1, values);
    picture.filter = TextureFilter::Linear;
    decode(GL_DECODE_EXT);
    values.Set("_BlitTexture", TextureRef());
}

}  // namespace vantorel
