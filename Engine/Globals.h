// Values that every shader can read by name: light, fog, wind, time. They count as they stand at the end of the frame.
#pragma once

#include "Engine/Properties.h"

namespace vantorel {

struct Globals {
    static Properties& All();

    static void Set(PropertyId id, float value) { All().Set(id, value); }
    static void Set(PropertyId id, const Vec4& value) { All().Set(id, value); }
    static void Set(PropertyId id, std::span<const Vec4> values) { All().Set(id, values); }
    static void Set(PropertyId id, TextureRef texture) { All().Set(id, std::move(texture)); }
    static float Float(PropertyId id) { return All().Float(id); }
    static Vec4 Vector(PropertyId id) { return All().Vector(id); }
};

}  // namespace vantorel
