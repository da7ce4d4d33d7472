#pragma once

#include <array>
#include <cstddef>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/W.h"

namespace vantorel {

// The water of a city with canals or a lagoon: the signed distance to the shore in metres, positive in water.
// Generation fills the shape lists and bakes them into a grid; the lists stay, for points beyond the grid.
struct WaterMap : WaterField {
    static constexpr float CELL = 2;
    static constexpr float X0 = -238, Z0 = -238;
    static constexpr int N = 238;       // cells a side
    static constexpr int S = N + 1;     // samples a side
    static constexpr float CLAMP = 40;  // distances end at ±40 m
    static constexpr float ROUND = 5;   // corner radius of an islet
    static constexpr float SURFACE = -0.7f;
    static constexpr float BED = -2.2f;  // bed height at the shore line

    struct Segment {
        Vec2 a, b;
        float r = 0;
    };
    struct Rect {
        float x = 0, z = 0, width = 0, depth = 0;  // low corner and size
    };

    std::vector<float> sdf = std::vector<float>(S * S);
    bool island = true;            // a town in the lagoon has a shallower bed
    std::vector<Vec4> landBoxes;   // boxes: centre x, z and half sizes
    std::vector<Vec4> canalBoxes;  // water cut into the land
    std::vector<Vec4> pavedBoxes;  // land again, over any canal
    std::vector<Vec3> pavedDiscs;  // discs: centre x, z and radius
    std::vector<Vec3> landDiscs;
    std::vector<Vec3> basins;
    std::vector<Vec4> islets;  // land boxes with rounded corners
    std::vector<Segment> canalSegs;

    // The endless form: straight canals by formula, and open water past the front row of tiles.
    bool periodic = false;
    float pitch = 92;
    float offset = 46;
    float hw = 4.5f;  // half width of a canal

    static WaterMap Periodic(float halfWidth);
    float FromCanal(float w) const;  // metres from x or z = w to the middle of the nearest canal
    bool CanalAlong(float road) const { return FromCanal(road) < 0.5f; }
    void Bake();  // again whenever shapes were added

    float Shore(float x, float z) const override;
    bool InWater(float x, float z) const { return Shore(x, z) > 0; }
    float Ground(float x, float z) const override;  // height of the ground: 0 on land, the bed in water
    float Bed(float s) const;
    Vec2 Grad(float x, float z) const;  // the way to deeper water
    // Whether a rectangle has water within the margin, by a look at 5 × 5 points.
    bool Near(float x0, float z0, float x1, float z1, float margin) const;
    std::vector<Rect> LandRects() const;  // the land of the grid as few rectangles

    static float SdBox(float px, float pz, float hx, float hz);
    static float SdSeg(float px, float pz, Vec2 a, Vec2 b);

private:
    // Distances to all shapes of a kind. A bake adds those that are new: lists only grow.
    std::vector<float> land, wet, paved;
    std::array<std::size_t, 8> baked{};  // how many of each list are in
};

}  // namespace vantorel
