// Colours and distances of the world map. Everything on the map is coloured by vertices: bytes that are sRGB where
// light falls on them and linear where they glow themselves.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"

namespace vantorel {

struct MapColor {
    uint8_t r = 0, g = 0, b = 0;
    uint8_t a = 0;  // of what is lit: a code for the shader (0 plain, 1 to 14 the windows of a family, 255 unlit)
    bool operator==(const MapColor&) const = default;
};

struct MapGeo {
    static uint8_t B(float x) { return static_cast<uint8_t>(std::clamp(M3::RoundEven(x * 255), 0, 255)); }
    // From a linear colour (or its hexadecimal text): S for what is lit, L for what glows.
    static MapColor S(const Color& linear, int a = 0) {
        return {B(EncodeSrgb(linear.r)), B(EncodeSrgb(linear.g)), B(EncodeSrgb(linear.b)), static_cast<uint8_t>(a)};
    }
    static MapColor L(const Color& linear, int a) {
        return {B(linear.r), B(linear.g), B(linear.b), static_cast<uint8_t>(a)};
    }
    static MapColor S(std::string_view hex, int a = 0) { return S(Col::Hex(hex), a); }
    static MapColor L(std::string_view hex, int a) { return L(Col::Hex(hex), a); }

    // Metres (or map units) to a box with rounded corners on the ground, negative inside. b: centre x, z and half
    // sizes.
    static float SdBox(float px, float pz, const Vec4& b, float r) {
        const float qx = std::abs(px - b.x) - b.z + r, qz = std::abs(pz - b.y) - b.w + r;
        return std::min(std::max(qx, qz), 0.0f) + M3::Hypot(std::max(qx, 0.0f), std::max(qz, 0.0f)) - r;
    }
    // The smaller of two distances, blended where they differ by less than k.
    static float SMin(float a, float b, float k) {
        const float h = std::clamp(0.5f + 0.5f * (b - a) / k, 0.0f, 1.0f);
        return b + (a - b) * h - k * h * (1 - h);
    }

    static float Length(const std::vector<Vec3>& path) {
        float length = 0;
        for (size_t i = 1; i < path.size(); i++) length += glm::distance(path[i - 1], path[i]);
        return length;
    }
    // The point so far along a path that has any.
    static Vec3 On(const std::vector<Vec3>& path, float far) {
        for (size_t i = 1; i < path.size(); i++) {
            const float length = std::max(glm::distance(path[i - 1], path[i]), 0.0001f);
            if (far <= length) return glm::mix(path[i - 1], path[i], std::max(far, 0.0f) / length);
            far -= length;
        }
        return path.back();
    }
};

}  // namespace vantorel
