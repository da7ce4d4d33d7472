// What the city does to the light around it, in one small texture that all lit shaders read. Three channels hold its
// heights from above, blurred over three distances: streets between towers lie in soft shade, and where towers fall it
// grows light. The fourth holds what lights the streets at night: houses that have windows, and lamps.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

class City;
struct Chunk;

class Skyline {
public:
    static constexpr int SIZE = 256;     // pixels a side
    static constexpr float PIXEL = 2;    // metres
    static constexpr float STEP = 0.5f;  // metres of height in one level of a channel

    struct Lamp {
        Vec2 at{0};  // x and z of its light
        bool lantern = false;
    };

    // Looks at the city around a place and hands the result to the shaders.
    void Build(const City& city, const Vec3& around);
    // Something has moved: `Update` looks again.
    void Touch() { stale = true; }
    // All street lamps that stand.
    void SetLamps(std::vector<Lamp> standing) {
        lamps = std::move(standing);
        Touch();
    }
    // Once a frame. Looks again at most twice a second, a part of the work in each of several frames, and where the eye
    // has moved on in the endless city.
    void Update(const City& city, const Vec3& eye);

    static void Forget();  // an open sky for all shaders

private:
    static constexpr int CHANNELS = 4;

    // The heights themselves, and where the windows are. `Read` goes on for that many chunks; false: there are more.
    void Clear();
    bool Read(const City& city, size_t most);
    void Raise(const Chunk& chunk);
    void AddLamp(const Lamp& lamp);
    void Blur(int channel);
    void Show();
    Vec2 Corner() const { return Vec2(middle.x, middle.z) - SIZE * PIXEL / 2; }

    TextureRef texture;
    std::vector<Lamp> lamps;
    std::vector<float> heights, windows, blurred, sums;
    std::vector<uint8_t> pixels;
    Vec3 middle{0};
    bool stale = false;
    size_t list = 0, place = 0;  // where `Read` goes on: the city's own chunks, then those of each tile
    int turn = 0;                // of the look that is under way; 0: none, 1: reading, then a channel each
    int rest = 0;                // frames until the next one
};

}  // namespace vantorel
