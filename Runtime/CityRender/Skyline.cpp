#include "Runtime/CityRender/Skyline.h"

#include <algorithm>
#include <cmath>

#include "Engine/Globals.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"

namespace vantorel {
namespace {

constexpr int N = Skyline::SIZE;
constexpr size_t SHARE = 4000;  // chunks read in a frame: no dearer than a channel's blur

// The mean over a window of 2 * radius + 1 pixels along each line of `from`, turned: rows become columns. Twice gives
// a blur in both directions.
void BlurTurned(const std::vector<float>& from, std::vector<float>& to, int radius) {
    const float share = 1 / float(2 * radius + 1);
    for (int row = 0; row < N; row++) {
        const float* line = &from[size_t(row) * N];
        float sum = line[0] * float(radius + 1);
        for (int i = 1; i <= radius; i++) sum += line[i];
        for (int i = 0; i < N; i++) {
            to[size_t(i) * N + row] = sum * share;
            sum += line[std::min(i + radius + 1, N - 1)] - line[std::max(i - radius, 0)];
        }
    }
}

// Whether someone may have left a light on.
bool HasWindows(const Chunk& chunk) {
    if (chunk.bld->dark) return false;
    Fam fam = chunk.Fam();
    bool bare = fam == Fam::Civil || (fam >= Fam::Sand && fam <= Fam::Rock) || fam == Fam::Tower || fam == Fam::Masonry;
    return !bare;
}

}  // namespace

void Skyline::Build(const City& city, const Vec3& around) {
    middle = around;
    Clear();
    Read(city, SIZE_MAX);
    for (int channel = 0; channel < CHANNELS; channel++) Blur(channel);
    Show();
    turn = 0;
    stale = false;
}

void Skyline::Clear() {
    heights.assign(size_t(N) * N, 0);
    windows.assign(heights.size(), 0);
    blurred.resize(heights.size());
    sums.resize(heights.size());
    pixels.resize(heights.size() * 4);
    list = place = 0;
}

bool Skyline::Read(const City& city, size_t most) {
    for (; list <= city.tiles.size(); list++, place = 0) {
        const auto& chunks = list == 0 ? city.chunks : city.tiles[list - 1]->chunks;
        for (; place < chunks.size(); place++) {
            if (most-- == 0) return false;
            Raise(*chunks[place]);
        }
    }
    return true;
}

void Skyline::Raise(const Chunk& chunk) {
    if (chunk.state != CState::Home) return;
    // The pixels whose middles it covers.
    auto first = [](float v) { return std::max(0, int(std::ceil(v / PIXEL - 0.5f))); };
    auto last = [](float v) { return std::min(N - 1, int(std::floor(v / PIXEL - 0.5f))); };
    const Vec2 corner = Corner();
    int i0 = first(chunk.home.x - chunk.hx - corner.x), i1 = last(chunk.home.x + chunk.hx - corner.x);
    int j0 = first(chunk.home.z - chunk.hz - corner.y), j1 = last(chunk.home.z + chunk.hz - corner.y);
    float top = chunk.home.y + chunk.hy;
    bool lit = chunk.home.y < 2 * W::CH && HasWindows(chunk);  // higher ones light nothing below
    for (int j = j0; j <= j1; j++) {
        for (int i = i0; i <= i1; i++) {
            size_t k = size_t(j) * N + i;
            heights[k] = std::max(heights[k], top);
            if (lit) windows[k] = 1;
        }
    }
}

// Full under its head, and running out softly.
void Skyline::AddLamp(const Lamp& lamp) {
    const float reach = lamp.lantern ? 8 : 10, strength = lamp.lantern ? 0.75f : 1;
    const Vec2 at = (lamp.at - Corner()) / PIXEL - 0.5f;
    const float r = reach / PIXEL;
    for (int j = std::max(0, int(std::ceil(at.y - r))); j <= std::min(N - 1, int(at.y + r)); j++)
        for (int i = std::max(0, int(std::ceil(at.x - r))); i <= std::min(N - 1, int(at.x + r)); i++) {
            const Vec2 away(float(i) - at.x, float(j) - at.y);
            const float left = std::max(1 - glm::dot(away, away) / (r * r), 0.0f);
            blurred[size_t(j) * N + i] += strength * left * left;
        }
}

void Skyline::Blur(int channel) {
    const int radii[CHANNELS] = {2, 6, 15, 4};  // pixels
    constexpr float HOUSES = 0.5f;              // leaves room for lamps
    const bool light = channel == 3;
    BlurTurned(light ? windows : heights, sums, radii[channel]);
    BlurTurned(sums, blurred, radii[channel]);
    if (light) {  // the houses' falls off softly
        BlurTurned(blurred, sums, radii[channel]);
        BlurTurned(sums, blurred, radii[channel]);
        for (float& light : blurred) light *= HOUSES;
        for (const Lamp& lamp : lamps) AddLamp(lamp);
    }
    // Whoever reads beyond the texture gets its rim, which is therefore open land.
    constexpr int RIM = 12;
    const float scale = light ? 255 : 1 / STEP;
    float inside[N];
    for (int i = 0; i < N; i++) inside[i] = std::min(1.0f, float(std::min(i, N - 1 - i)) / RIM);
    for (int j = 0; j < N; j++) {
        const float* line = &blurred[size_t(j) * N];
        uint8_t* out = &pixels[size_t(j) * N * 4 + channel];
        for (int i = 0; i < N; i++)
            out[i * 4] = uint8_t(std::min(line[i] * scale * std::min(inside[i], inside[j]) + 0.5f, 255.0f));
    }
}

void Skyline::Show() {
    if (!texture) {
        texture = Texture::Make("Skyline", N, N, {.format = TextureFormat::Rgba8}, pixels);
        texture->wrap = TextureWrap::Clamp;
    } else {
        texture->SetPixels(pixels);
    }
    const Vec2 corner = Corner();
    Globals::Set("_VantSkyline", texture);
    Globals::Set("_VantSkylineAt", Vec4(corner, 1 / (N * PIXEL), STEP * 255));
}

void Skyline::Update(const City& city, const Vec3& eye) {
    if (turn == 0) {
        if (rest > 0) rest--;
        bool away = city.def.endless && std::hypot(eye.x - middle.x, eye.z - middle.z) > N * PIXEL / 8;
        if (rest > 0 || !(stale || away)) return;
        if (city.def.endless) middle = eye;
        stale = false;
        rest = 30;
        Clear();
        turn = 1;
    }
    if (turn == 1) {
        if (Read(city, SHARE)) turn++;
        return;
    }
    Blur(turn - 2);
    if (++turn < CHANNELS + 2) return;
    Show();
    turn = 0;
}

void Skyline::Forget() {
    Globals::Set("_VantSkyline", Texture::Black());
    Globals::Set("_VantSkylineAt", Vec4(0));
}

}  // namespace vantorel
