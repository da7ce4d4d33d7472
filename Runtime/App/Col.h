// Colours in linear light. Everything that is authored as hexadecimal text comes in through Col::Hex.
// Every operation that returns a colour returns it with alpha 1.
#pragma once

#include <string_view>

#include "Engine/Math.h"

namespace vantorel {

struct Col {
    static Color Hex(std::string_view hex);  // six digits of sRGB, with or without "#"
    static Color Lin(float r, float g, float b) { return {r, g, b, 1}; }
    static Color Lerp(const Color& a, const Color& b, float t) {  // t is not clamped
        return {a.r + (b.r - a.r) * t, a.g + (b.g - a.g) * t, a.b + (b.b - a.b) * t, 1};
    }
    static Color Mul(const Color& a, float k) { return {a.r * k, a.g * k, a.b * k, 1}; }
    static Vec4 V4(const Color& c, float w) { return {c.r, c.g, c.b, w}; }

    // Hue, saturation and lightness of the linear values, each in [0, 1]. Any hue wraps.
    struct HSL {
        float h, s, l;
    };
    static HSL ToHSL(const Color& c);
    static Color FromHSL(float h, float s, float l);
    static float Hue2Rgb(float p, float q, float t);
    static Color OffsetHSL(const Color& c, float dh, float ds, float dl) {
        HSL hsl = ToHSL(c);
        return FromHSL(hsl.h + dh, hsl.s + ds, hsl.l + dl);
    }
};

}  // namespace vantorel
