// Sky, clouds and water of a city.
#pragma once

#include <array>
#include <memory>

#include "Engine/Math.h"
#include "Engine/Node.h"

namespace vantorel {

class City;
class Material;

class SkyAndSea {
public:
    // Below `parent`, or in the scene's root. Draws the clouds from R.
    explicit SkyAndSea(const City& city, Node* parent = nullptr);

    // Every frame: they follow the camera and take the colours of the time of day. `dt` is real time.
    void UpdateClouds(const Vec3& eye);
    void UpdateWater(const Vec3& eye, float dt);
    void Update(const Vec3& eye) {
        UpdateClouds(eye);
        UpdateWater(eye, 0);
    }

    // Who wades in it; size 0: nobody.
    Vec3 wader{0};
    float waderSize = 0;

private:
    void MakeWater(Node* parent);
    void MakeClouds(Node* parent);
    void FindHulls(const Vec3& eye);

    const City& city;
    Ref<Node> sky, sea, clouds;
    std::shared_ptr<Material> skyMat, water, cloudMat;
    std::array<Vec4, 8> hulls{};  // what stands in the open sea: centre x and z, half sizes
    float hullsT = 0;             // seconds until they are looked up again
    float wade = 0;               // 1 while the wader is at the water, eased
};

}  // namespace vantorel
