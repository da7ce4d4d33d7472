#include "Runtime/Render/VantPostFeature.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <string>

#include "Engine/Globals.h"
#include "Engine/Node.h"
#include "Engine/Renderer.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

namespace {

constexpr int ORDER = 550;
constexpr int LEVELS = 5;                         // of bloom, each half the size of the last
constexpr float TAPS[LEVELS] = {3, 5, 7, 9, 11};  // reach of their blur, in pixels

// Passes of "Vantorel/AO" and "Vantorel/Post".
enum { AO_NORMALS, AO_OCCLUSION, AO_SMOOTH, AO_APPLY };
enum { TILT_BLUR, TONE, BLOOM_PREFILTER, BLOOM_BLUR, BLOOM_COMPOSITE };

const PropertyId SOURCE = "_BlitTexture", P0 = "_VantP0", TILT = "_VantTilt", BLOOM_ON = "_VantBloomOn",
                 BLOOM_TEX = "_VantBloomTex", BLOOM = "_VantBloom", DEPTH = "_AODepth", NORMALS = "_AONormals",
                 OCCLUSION = "_AOTex", GRADE = "_VantGrade", SAMPLES = "_AOSamples", ALONG = "_AOAlong";

int Half(int size) { return std::max(1, static_cast<int>(std::nearbyint(size * 0.5))); }

struct Chain {
    PostFrame& frame;
    Properties& values;  // of the next pass

    TextureRef Into(const Material& material, int pass, std::string_view name, int width, int height,
                    TextureFormat format) {
        TextureRef target = frame.Transient(name, width, height, format);
        frame.Draw(material, pass, target, values);
        values.Clear();
        return target;
    }

    void Occlusion(const Material& ao) {
        const int w = std::max(1, static_cast<int>(std::floor(VantPostFeature::AOScale * frame.width + 0.5f)));
        const int h = std::max(1, static_cast<int>(std::floor(VantPostFeature::AOScale * frame.height + 0.5f)));
        const TextureRef depth = frame.Depth();

        values.Set(DEPTH, depth);
        TextureRef normals = Into(ao, AO_NORMALS, "VantAONormals", w, h, TextureFormat::Rgba8);

        // Directions times steps, in both senses of each direction.
        const int steps = VantPostFeature::AOSamples < 30 ? 3 : 5;
        const int directions = (VantPostFeature::AOSamples + steps - 1) / steps;
        values.Set(SAMPLES, Vec4(directions, steps, 0, 0));
        values.Set(DEPTH, depth);
        values.Set(NORMALS, normals);
        TextureRef smooth = Into(ao, AO_OCCLUSION, "VantAO", w, h, TextureFormat::Rgba16F);

        for (const bool up : {false, true}) {
            values.Set(NORMALS, normals);
            values.Set(OCCLUSION, smooth);
            values.Set(ALONG, up ? Vec4(0, 1, 0, 0) : Vec4(1, 0, 0, 0));
            smooth = Into(ao, AO_SMOOTH, up ? "VantAOUp" : "VantAOAcross", w, h, TextureFormat::Rgba16F);
        }

        values.Set(SOURCE, frame.color);
        values.Set(OCCLUSION, smooth);
        frame.color = Into(ao, AO_APPLY, "VantAOLit", frame.width, frame.height, frame.color->format);
    }

    TextureRef Glow(const Material& post) {
        // A processor packs and unpacks halves much faster.
        static const TextureFormat format = PostPass::CanDrawInto(TextureFormat::R11G11B10F) && !Renderer::Software()
                                                ? TextureFormat::R11G11B10F
                                                : TextureFormat::Rgba16F;
        static const std::array<PropertyId, LEVELS> levelIds = {"_Bloom1", "_Bloom2", "_Bloom3", "_Bloom4", "_Bloom5"};
        static const std::array<std::string, LEVELS> across = {"VantBloomH0", "VantBloomH1", "VantBloomH2",
                                                               "VantBloomH3", "VantBloomH4"};
        static const std::array<std::string, LEVELS> up = {"VantBloomV0", "VantBloomV1", "VantBloomV2", "VantBloomV3",
                                                           "VantBloomV4"};
        const int width = Half(frame.width), height = Half(frame.height);
        values.Set(SOURCE, frame.color);
        TextureRef last = Into(post, BLOOM_PREFILTER, "VantBloomBright", width, height, format);

        std::array<TextureRef, LEVELS> levels;
        for (int i = 0, w = width, h = height; i < LEVELS; i++, w = Half(w), h = Half(h)) {
            values.Set(SOURCE, last);
            values.Set(P0, Vec4(1.0f / w, 0, TAPS[i], 0));
            TextureRef blurred = Into(post, BLOOM_BLUR, across[i], w, h, format);
            values.Set(SOURCE, blurred);
            values.Set(P0, Vec4(0, 1.0f / h, TAPS[i], 0));
            last = levels[i] = Into(post, BLOOM_BLUR, up[i], w, h, format);
        }
        for (int i = 0; i < LEVELS; i++) values.Set(levelIds[i], levels[i]);
        return Into(post, BLOOM_COMPOSITE, "VantBloom", width, height, format);
    }

    // Sharp in the middle alone: one direction of its blur.
    void Miniature(const Material& post, std::string_view name, const Vec2& step, float strength) {
        values.Set(SOURCE, frame.color);
        values.Set(TILT, Vec4(step, 0.52f, strength));
        frame.color = Into(post, TILT_BLUR, name, frame.width, frame.height, frame.color->format);
    }
};

MaterialRef FullScreen(const char* name) {
    MaterialRef made = Mats::Get(name);
    if (!made) Mats::Put(name, made = Material::Make(Mats::Find(name), name));
    return made->shader ? made : nullptr;
}

}  // namespace

void VantPostFeature::Install() { static Subscription pass = PostPass::Add(ORDER, Draw); }

void VantPostFeature::Draw(PostFrame& frame) {
    if (frame.camera->layers == 1u << Layer::Interface || frame.width <= 0 || frame.height <= 0) return;
    const MaterialRef post = FullScreen("Vantorel/Post");
    if (!post) return;

    const bool map = MapCam && frame.camera == MapCam.Get();
    const bool roomy = frame.width > 8 && frame.height > 8;
    static Properties values;  // keeps its memory from frame to frame
    Chain chain{frame, values};
    if (AO && !map && roomy)
        if (const MaterialRef ao = FullScreen("Vantorel/AO")) chain.Occlusion(*ao);

    TextureRef glow;
    if (Bloom && roomy && Globals::Vector(BLOOM).x > 0.001f) glow = chain.Glow(*post);

    const float tilt = map ? MapTilt : TiltAmount, step = 2.4f / CanvasHeight;
    if (tilt >= 0.01f) {  // less can't be seen
        const float aspect = std::max(0.1f, static_cast<float>(frame.width) / frame.height);
        chain.Miniature(*post, "VantTiltH", {step / aspect, 0}, tilt);
        chain.Miniature(*post, "VantTiltV", {0, step}, tilt);
    }
    chain.values.Set(SOURCE, frame.color);
    chain.values.Set(BLOOM_ON, glow ? 1.0f : 0.0f);
    if (glow) chain.values.Set(BLOOM_TEX, glow);
    chain.values.Set(GRADE, map ? 0.0f : 1.0f);  // the map has its own colours
    frame.color = chain.Into(*post, TONE, "VantPost", frame.width, frame.height, frame.color->format);
}

}  // namespace vantorel
