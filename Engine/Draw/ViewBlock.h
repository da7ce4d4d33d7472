// The block "View" in Common.glsl, as it lies in memory.
#pragma once

#include "Engine/Math.h"

namespace vantorel {

struct ViewBlock {
    Mat4 worldToClip{1}, worldToCamera{1}, cameraToWorld{1};
    Vec4 cameraPosition{0}, projection{0}, center{0}, targetSize{0};
    Vec4 sunLight{0}, sunDirection{0};
    Mat4 worldToShadow[2];
    Vec4 shadowSize{0}, shadowRange{0};

    void SetTargetSize(float width, float height) { targetSize = Vec4(width, height, 1 / width, 1 / height); }
    // What follows is drawn with these values.
    void Send() const;
    static void Forget();
};

}  // namespace vantorel
