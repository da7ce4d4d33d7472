// The two looks of the game, and the ground of the realistic one: textured surfaces with their regional variants. In
// the toy look everything is coloured per instance, and the camera shows the city as a miniature.
#pragma once

#include <array>
#include <optional>
#include <string>

#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

struct Look {
    inline static std::optional<int> Override;  // for tools: not 0 is realistic
    static bool Realistic();
    static float PlayTilt() { return Realistic() ? 0 : 1; }  // tilt-shift of the play camera

    // Render queues of the realistic look. The ground uses Ground0 to Ground0 + 3.
    static constexpr int Buildings = 1988, Trees = 1989, Markings = 1990, Ground0 = 1991;
    static constexpr int Marks = 1996;  // scorch marks and footprints: after ground and water, before who walks there
    static void Queue(const MaterialRef& material, int queue);  // does nothing in the toy look

    // The mean linear colours of the ground textures; the shader divides by them.
    static constexpr Vec3 GRASS{0.1192f, 0.1531f, 0.0306f}, ASPHALT{0.053f, 0.0524f, 0.0485f},
        WALK{0.127f, 0.1192f, 0.107f}, PLAZA{0.361f, 0.3108f, 0.1728f}, SAND{0.6001f, 0.4797f, 0.2932f},
        ROCK{0.0864f, 0.0808f, 0.0598f}, DIRT{0.1989f, 0.141f, 0.0833f}, SOIL{0.2221f, 0.1098f, 0.0456f},
        SNOW{0.7695f, 0.7966f, 0.8443f};
    static constexpr Color KERB{0.36f, 0.35f, 0.33f, 1};

    // What keeps open land from being a carpet.
    struct Wild {
        Color drifts;                // of high grass, of shadow in the snow; a share of the ground's colour
        Color crowns;                // the dry, the windswept places between them
        Color worn;                  // earth along the walls
        float apart, often;          // metres between the places of specks, and how many of them have one, at most
        std::array<Vec4, 4> specks;  // flowers, stones, tufts
    };                               // the alphas say how strongly each shows

    // One ground surface: each field is the value of that name in "Vantorel/Ground" ("_Scale", "_PatchAmt" …).
    struct Surface {
        std::string tex;
        Vec3 mean{0};
        float scale = 4;  // metres that the texture covers
        float tint = 1, contrast = 1, macro = 0.12f, clip = 9;
        float patch = 8, patchAmt = 0;
        Color patchA{1, 1, 1, 1}, patchB{1, 1, 1, 1};
        Color kerb{0, 0, 0, 0};  // zero: none
        float kerbW = 0.3f;
        bool rock = false;        // steep parts show rock
        Color scrub{1, 1, 1, 0};  // what grows or lies in patches where it isn't steep; alpha: how strongly
        int queue = 1993;
        float ragged = 0;            // how far its edges fray, in metres
        const Wild* wild = nullptr;  // none on lawns that are mown, and in the streets
    };
    static const Surface* SurfaceOf(const std::string& key);  // or none

    inline static std::string Region;  // of the running city: "alpine", "desert" …; set when it is built
    static std::string Variant(const std::string& key);  // "land" is "snowland" in the alpine region

    // The material "ground:" + variant; none in the toy look and for what is no surface: the caller then uses his own.
    static MaterialRef Ground(const std::string& key, float rough, bool vcol = false, bool twoSided = false);
    static MaterialRef Foliage();

    // Begins to read the ground's pictures on other threads, so that they are there when the ground is built.
    static void Prefetch();
    static TextureRef Tex(const std::string& name);  // Assets/Ground; none, with an error line, when missing
    static TextureRef Noise();                       // four seamless channels with 8, 16, 32 and 64 cells a side
};

}  // namespace vantorel
