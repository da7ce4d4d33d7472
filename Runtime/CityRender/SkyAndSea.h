// Sky and water for a city that nobody plays in yet: the free camera's view, pictures, previews.
#pragma once

#include "Engine/Math.h"
#include "Engine/Node.h"

namespace vantorel {

class City;

class SkyAndSea {
public:
    // Below `parent`, or in the scene's root.
    explicit SkyAndSea(const City& city, Node* parent = nullptr);
    // Every frame: follows the camera and takes the colours of the time of day.
    void Update(const Vec3& eye);

private:
    const City& city;
    NodeRef sea;
    std::shared_ptr<class Material> water;
};

}  // namespace vantorel
