#include "Runtime/Render/Look.h"

#include <cmath>
#include <future>
#include <optional>
#include <unordered_map>
#include <vector>

#include "Engine/Files.h"
#include "Engine/Image.h"
#include "Engine/Log.h"
#include "Engine/Resources.h"
#include "Engine/Store.h"
#include "Runtime/App/R.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

namespace {

using Surface = Look::Surface;

// clang-format off
const Look::Wild
    MEADOW{   {0.5f, 0.66f, 0.55f, 0.85f}, {1.35f, 1.08f, 0.7f, 0.6f},  {0.16f, 0.115f, 0.06f, 0.8f}, 0.62f, 0.42f,
              {{{0.74f, 0.7f, 0.55f, 1}, {0.76f, 0.47f, 0.03f, 1}, {0.6f, 0.06f, 0.04f, 1}, {0.34f, 0.17f, 0.6f, 1}}}},
    SNOWFIELD{{0.7f, 0.8f, 0.95f, 0.9f},   {1.12f, 1.1f, 1.08f, 0.6f},  {0.36f, 0.33f, 0.3f, 0.7f},   0.9f,  0.1f,
              {{{0.3f, 0.23f, 0.13f, 1}, {0.2f, 0.17f, 0.11f, 1}, {0.3f, 0.29f, 0.29f, 1}, {0.38f, 0.29f, 0.15f, 1}}}},
    DESERT{   {0.78f, 0.74f, 0.7f, 0.7f},  {1.12f, 1.08f, 1, 0.7f},     {0.36f, 0.26f, 0.15f, 0.6f},  1.4f,  0.2f,
              {{{0.24f, 0.22f, 0.08f, 1}, {0.33f, 0.27f, 0.11f, 1}, {0.3f, 0.2f, 0.13f, 1}, {0.17f, 0.19f, 0.08f, 1}}}};
// clang-format on

Surface Lawn(bool kerb, int queue) {
    Surface s;
    s.tex = "grass", s.mean = Look::GRASS;
    s.scale = 5, s.tint = 0.45f, s.contrast = 1.5f, s.macro = 0.2f;
    s.patch = 5, s.patchAmt = 1;
    s.patchA = {0.62f, 0.78f, 0.58f}, s.patchB = {1.3f, 1.16f, 0.62f};
    if (kerb) s.kerb = Look::KERB;
    s.kerbW = 0.35f;
    s.queue = queue;
    return s;
}

Surface Snow(int queue, bool kerb, bool rock, float scale, float patch) {
    Surface s;
    s.tex = "snow", s.mean = Look::SNOW;
    s.scale = scale, s.tint = 0.35f, s.contrast = 1.1f, s.macro = 0.1f, s.clip = 1.6f;
    s.patch = patch, s.patchAmt = 1;
    s.patchA = {0.6f, 0.67f, 0.79f}, s.patchB = {0.8f, 0.82f, 0.86f};
    if (kerb) s.kerb = Look::KERB;
    s.kerbW = 0.35f;
    s.rock = rock;
    s.queue = queue;
    return s;
}

Surface Dune(int queue, bool rock, float scale, float patch) {
    Surface s;
    s.tex = "sand", s.mean = Look::SAND;
    s.scale = scale, s.tint = 0.6f, s.contrast = 1.25f, s.macro = 0.14f;
    s.patch = patch, s.patchAmt = 0.8f;
    s.patchA = {0.9f, 0.88f, 0.84f}, s.patchB = {1.08f, 1.05f, 0.98f};
    s.rock = rock;
    s.queue = queue;
    return s;
}

struct Row {
    const char* key;
    const char* tex;
    Vec3 mean;
    float scale, tint, contrast, macro, clip, patch, patchAmt;
    Color patchA, patchB;
    bool kerb, rock;
    int queue;
};

// clang-format off
const Row ROWS[] = {
    //  key      texture    mean           scale tint   contrast macro  clip   patch amt   patch colours                                  kerb   rock   queue
    {"track",    "dirt",    Look::DIRT,    5,    0.7f,  1.1f,    0.1f,  9,     8,    0,    {},                  {},                       false, false, 1992},
    {"bank",     "dirt",    Look::DIRT,    5,    0.7f,  1.1f,    0.1f,  9,     8,    0,    {},                  {},                       false, false, 1992},
    {"verge",    "dirt",    Look::DIRT,    5,    0.9f,  1.1f,    0.1f,  9,     8,    0,    {},                  {},                       false, false, 1993},
    {"field",    "soil",    Look::SOIL,    4,    0.8f,  1.2f,    0.12f, 9,     9,    0.6f, {0.88f, 0.9f, 0.86f}, {1.1f, 1.06f, 0.95f},    false, false, 1993},
    {"croprow",  "grass",   Look::GRASS,   3,    0.85f, 1.4f,    0.1f,  9,     8,    0,    {},                  {},                       false, false, 1992},
    {"rim",      "grass",   Look::GRASS,   7,    1,     1.25f,   0.15f, 9,     22,   1,    {1, 1.12f, 0.92f},   {1.5f, 1.38f, 0.78f},     false, true,  1994},
    {"asphalt",  "asphalt", Look::ASPHALT, 11,   0.6f,  1.1f,    0.12f, 1.35f, 7,    1,    {0.8f, 0.8f, 0.82f}, {1.1f, 1.1f, 1.07f},      false, false, 1993},
    {"lot",      "asphalt", Look::ASPHALT, 11,   0.6f,  1.1f,    0.12f, 1.35f, 6,    1,    {0.82f, 0.82f, 0.84f}, {1.08f, 1.08f, 1.06f},  false, false, 1991},
    {"lane",     "asphalt", Look::ASPHALT, 11,   0.6f,  1.1f,    0.12f, 1.35f, 8,    0,    {},                  {},                       false, false, 1993},
    {"slab0",    "walk",    Look::WALK,    9,    0.75f, 0.55f,   0.07f, 2,     6,    1,    {0.93f, 0.93f, 0.92f}, {1.05f, 1.04f, 1.02f},  true,  false, 1992},
    {"quay",     "walk",    Look::WALK,    9,    0.75f, 0.55f,   0.07f, 2,     8,    0,    {},                  {},                       false, false, 1993},
    {"slab2",    "plaza",   Look::PLAZA,   5,    0.75f, 1.2f,    0.08f, 9,     8,    0,    {},                  {},                       true,  false, 1992},
    {"beach",    "sand",    Look::SAND,    5,    1,     1.3f,    0.12f, 9,     9,    0.6f, {0.94f, 0.94f, 0.96f}, {1.05f, 1.03f, 1},      false, false, 1993},
    {"lagoon",   "walk",    Look::WALK,    6,    0.8f,  0.7f,    0.08f, 2,     7,    0.8f, {0.94f, 0.93f, 0.9f}, {1.05f, 1.04f, 1.02f},   false, false, 1994},
    {"calle",    "walk",    Look::WALK,    5,    0.8f,  0.9f,    0.08f, 2,     7,    0.8f, {0.92f, 0.91f, 0.88f}, {1.05f, 1.04f, 1.02f},  false, false, 1993},
    {"lagoonPave", "walk",  Look::WALK,    6,    0.8f,  0.7f,    0.08f, 2,     7,    0.8f, {0.94f, 0.93f, 0.9f}, {1.05f, 1.04f, 1.02f},   false, false, 1993},
};
// clang-format on

const std::unordered_map<std::string, Surface>& Surfaces() {
    static const std::unordered_map<std::string, Surface> all = [] {
        std::unordered_map<std::string, Surface> all = {
            {"land", Lawn(false, 1994)},
            {"slab1", Lawn(true, 1992)},
            {"green", Lawn(false, 1992)},
            {"snowland", Snow(1994, false, false, 7, 14)},
            {"snowgreen", Snow(1992, false, false, 7, 14)},
            {"snowpark", Snow(1992, true, false, 7, 14)},
            {"snowrim", Snow(1994, false, true, 9, 22)},
            {"duneland", Dune(1994, false, 6, 16)},
            {"dunegreen", Dune(1992, false, 6, 16)},
            {"dunerim", Dune(1994, true, 8, 24)},
        };
        all["land"].wild = &MEADOW;
        all["snowland"].wild = &SNOWFIELD;
        all["duneland"].wild = &DESERT;
        Surface& field = all["snowfield"] = Snow(1993, false, false, 7, 5);
        field.tint = 0.7f;
        field.patchA = {0.86f, 0.89f, 0.94f}, field.patchB = {0.6f, 0.55f, 0.46f};
        field.ragged = 3;
        for (const Row& r : ROWS)
            all[r.key] = {r.tex,  r.mean,  r.scale,      r.tint,   r.contrast, r.macro,
                          r.clip, r.patch, r.patchAmt,   r.patchA, r.patchB,   r.kerb ? Look::KERB : Color(0, 0, 0, 0),
                          0.3f,   r.rock,  {1, 1, 1, 0}, r.queue};
        all["rim"].scrub = {0.5f, 0.66f, 0.52f, 0.75f};
        all["snowrim"].scrub = {0.74f, 0.82f, 0.96f, 0.7f};
        all["dunerim"].scrub = {0.78f, 0.74f, 0.6f, 0.5f};
        all["track"].ragged = 1.2f;
        all["verge"].ragged = 2.6f;
        all["field"].ragged = 1.1f;
        all["croprow"].ragged = 0.5f;
        return all;
    }();
    return all;
}

}  // namespace

bool Look::Realistic() { return Override ? *Override != 0 : Store::Int("vantorel.realistic", 1) == 1; }

void Look::Queue(const MaterialRef& material, int queue) {
    if (material && Realistic()) material->queue = queue;
}

const Look::Surface* Look::SurfaceOf(const std::string& key) {
    auto found = Surfaces().find(key);
    return found == Surfaces().end() ? nullptr : &found->second;
}

std::string Look::Variant(const std::string& key) {
    if (Region == "alpine") {
        if (key == "land") return "snowland";
        if (key == "green") return "snowgreen";
        if (key == "slab1") return "snowpark";
        if (key == "rim") return "snowrim";
        if (key == "field") return "snowfield";
    }
    if (Region == "desert") {
        if (key == "land") return "duneland";
        if (key == "green") return "dunegreen";
        if (key == "rim") return "dunerim";
    }
    return key;
}

MaterialRef Look::Ground(const std::string& surfaceKey, float rough, bool vcol, bool twoSided) {
    const std::string key = Variant(surfaceKey), name = "ground:" + key;
    const Surface* s = Realistic() ? SurfaceOf(key) : nullptr;
    if (!s) return nullptr;
    if (MaterialRef made = Mats::Get(name)) return made;
    TextureRef tex = Tex(s->tex);
    if (!tex) return nullptr;

    MaterialRef m = Material::Make(Mats::Find("Vantorel/Ground"), name);
    m->Set("_GroundTex", tex);
    m->Set("_Mean", Vec4(s->mean, 1));
    m->Set("_Scale", s->scale);
    m->Set("_Tint", s->tint);
    m->Set("_Rough", rough);
    m->Set("_Contrast", s->contrast);
    m->Set("_Macro", s->macro);
    m->Set("_Clip", s->clip);
    m->Set("_Patch", s->patch);
    m->Set("_PatchAmt", s->patchAmt);
    m->Set("_PatchA", Vec4(s->patchA));
    m->Set("_PatchB", Vec4(s->patchB));
    m->Set("_Kerb", Vec4(s->kerb));
    m->Set("_KerbW", s->kerbW);
    if (const Wild* wild = s->wild) {
        m->Set("_Wild", 1.0f);
        m->Set("_Drifts", Vec4(wild->drifts));
        m->Set("_Crowns", Vec4(wild->crowns));
        m->Set("_Worn", Vec4(wild->worn));
        m->Set("_Apart", wild->apart);
        m->Set("_Often", wild->often);
        m->Set("_Specks", wild->specks);
    }
    if (TextureRef rock = s->rock ? Tex("rock") : nullptr) {
        m->Set("_RockTex", rock);
        m->Set("_RockMean", Vec4(ROCK, 1));
        m->Set("_Scrub", Vec4(s->scrub));
        m->Keyword("_ROCK");
    }
    m->Set("_Ragged", s->ragged);
    m->Keyword("_RAGGED", s->ragged > 0);
    m->Set("_Cull", twoSided ? 0.0f : 2.0f);
    m->Set("_VColor", vcol ? 1.0f : 0.0f);
    m->queue = s->queue;
    Mats::Put(name, m);
    return m;
}

MaterialRef Look::Foliage() {
    if (MaterialRef made = Mats::Get("foliage")) return made;
    MaterialRef m = Material::Make(Mats::Find("Vantorel/Foliage"), "foliage");
    m->queue = Trees;
    Mats::Put("foliage", m);
    return m;
}

// Pictures that other threads are reading, and those that were read.
static std::unordered_map<std::string, std::future<std::optional<Image>>> fetching;
static std::unordered_map<std::string, TextureRef> loaded;

void Look::Prefetch() {
    if (!Realistic()) return;
    for (const auto& [key, surface] : Surfaces()) {
        if (surface.tex == "snow" && Region != "alpine") continue;
        for (const std::string& name : {surface.tex, std::string(surface.rock ? "rock" : "")}) {
            if (name.empty() || loaded[name] || fetching.contains(name)) continue;
            std::filesystem::path file = Resources::File("Ground/" + name);
            if (file.empty()) continue;
            fetching[name] = std::async(std::launch::async, [file]() -> std::optional<Image> {
                std::optional<Bytes> bytes = Files::Read(file);
                if (!bytes) return {};
                return Image::Decode(*bytes);
            });
        }
    }
}

TextureRef Look::Tex(const std::string& name) {
    TextureRef& tex = loaded[name];  // surfaces share them
    if (tex) return tex;
    if (auto fetched = fetching.find(name); fetched != fetching.end()) {
        std::optional<Image> image = fetched->second.get();
        fetching.erase(fetched);
        if (image) tex = Texture::Make(name, image->width, image->height, {.mipmaps = true}, image->pixels);
    }
    std::filesystem::path file = tex ? std::filesystem::path() : Resources::File("Ground/" + name);
    if (!file.empty()) tex = Texture::Load(file);
    if (!tex) {
        Log::Error("Look: no texture Ground/" + name);
        return nullptr;
    }
    tex->anisotropy = 4;
    return tex;
}

// Value noise: a grid of random values a channel, blended between neighbours and wrapping at the edges.
TextureRef Look::Noise() {
    static TextureRef noise;
    if (noise) return noise;
    constexpr int SIZE = 256, CELLS[4] = {8, 16, 32, 64};
    std::vector<uint8_t> pixels(SIZE * SIZE * 4);
    uint64_t z = 20261022;
    for (int c = 0; c < 4; c++) {
        const int n = CELLS[c];
        std::vector<float> grid(n * n);
        for (float& value : grid) value = static_cast<float>(R::SplitMix(z) >> 40) * 0x1p-24f;
        auto smooth = [](float f) { return f * f * (3 - 2 * f); };
        for (int y = 0; y < SIZE; y++)
            for (int x = 0; x < SIZE; x++) {
                float u = static_cast<float>(x) * n / SIZE, v = static_cast<float>(y) * n / SIZE;
                int i0 = static_cast<int>(u), j0 = static_cast<int>(v), i1 = (i0 + 1) % n, j1 = (j0 + 1) % n;
                float fx = smooth(u - i0), fy = smooth(v - j0);
                float low = std::lerp(grid[j0 * n + i0], grid[j0 * n + i1], fx);
                float high = std::lerp(grid[j1 * n + i0], grid[j1 * n + i1], fx);
                pixels[(y * SIZE + x) * 4 + c] = static_cast<uint8_t>(std::nearbyint(std::lerp(low, high, fy) * 255));
            }
    }
    noise = Texture::Make("VantNoise", SIZE, SIZE, {.format = TextureFormat::Rgba8, .mipmaps = true}, pixels);
    return noise;
}

}  // namespace vantorel
