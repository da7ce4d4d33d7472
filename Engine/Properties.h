// Named values for shaders: floats, vectors, arrays of vectors, matrices and textures. Materials are made of them,
// the global values are one set of them, and a draw or a renderer can bring its own, which win over both.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Math.h"

namespace vantorel {

class Texture;
using TextureRef = std::shared_ptr<Texture>;

// A name looked up once. Texts convert to it by themselves; code that runs every frame keeps one in a static.
class PropertyId {
public:
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    std::string_view Name() const;
    auto operator<=>(const PropertyId&) const = default;

    int32_t index;
};

class Properties {
public:
    // Values reach the shader as the numbers they are; colours are expected to be linear.
    void Set(PropertyId id, float value);
    void Set(PropertyId id, const Vec4& value);
    void Set(PropertyId id, std::span<const Vec4> values);
    void Set(PropertyId id, const Mat4& value);
    void Set(PropertyId id, TextureRef texture);
    void Remove(PropertyId id);
    void Clear();

    // A value that isn't set reads as zero or none.
    bool Has(PropertyId id) const { return Find(id) != nullptr; }
    float Float(PropertyId id) const;
    Vec4 Vector(PropertyId id) const;
    TextureRef TextureOf(PropertyId id) const;
    bool Empty() const { return entries.empty(); }

    // For the renderer: where a value lies, and a number that changes whenever a value does.
    struct Entry {
        PropertyId id;
        uint16_t first;  // in `numbers`, or in `textures`
        uint16_t count;  // vectors; 0 for a texture
    };
    const Entry* Find(PropertyId id) const;
    const Vec4* Numbers(const Entry& entry) const { return &numbers[entry.first]; }
    const TextureRef& TextureAt(const Entry& entry) const { return textures[entry.first]; }
    uint32_t Revision() const { return revision; }

private:
    Vec4* Place(PropertyId id, size_t count);

    std::vector<Entry> entries;  // sorted by id
    std::vector<Vec4> numbers;
    std::vector<TextureRef> textures;
    uint32_t revision = 0;
};

}  // namespace vantorel
