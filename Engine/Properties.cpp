#include "Engine/Properties.h"

#include <algorithm>
#include <cassert>
#include <deque>
#include <string>
#include <unordered_map>
#include <utility>

namespace vantorel {

namespace {

struct Names {
    std::deque<std::string> byIndex;
    std::unordered_map<std::string_view, int32_t> indices;
};

Names& AllNames() {
    static Names names;
    return names;
}

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    Names& names = AllNames();
    auto known = names.indices.find(name);
    if (known != names.indices.end()) {
        index = known->second;
        return;
    }
    index = static_cast<int32_t>(names.byIndex.size());
    names.indices.emplace(names.byIndex.emplace_back(name), index);
}

std::string_view PropertyId::Name() const { return AllNames().byIndex[index]; }

const Properties::Entry* Properties::Find(PropertyId id) const {
    auto at = std::lower_bound(entries.begin(), entries.end(), id,
                               [](const Entry& entry, PropertyId wanted) { return entry.id < wanted; });
    return at != entries.end() && at->id == id ? &*at : nullptr;
}

// Room for `count` vectors under the name. A value that keeps its size keeps its place, so that values written every
// frame never allocate.
Vec4* Properties::Place(PropertyId id, size_t count) {
    ++revision;
    const Entry* known = Find(id);
    if (known && known->count == count) return &numbers[known->first];
    if (known) Remove(id);
    auto at = std::lower_bound(entries.begin(), entries.end(), id,
                               [](const Entry& entry, PropertyId wanted) { return entry.id < wanted; });
    entries.insert(at, {id, static_cast<uint16_t>(numbers.size()), static_cast<uint16_t>(count)});
    numbers.resize(numbers.size() + count);
    return &numbers[numbers.size() - count];
}

void Properties::Set(PropertyId id, float value) { *Place(id, 1) = Vec4(value, 0, 0, 0); }
void Properties::Set(PropertyId id, const Vec4& value) { *Place(id, 1) = value; }

void Properties::Set(PropertyId id, std::span<const Vec4> values) {
    assert(!values.empty());
    std::copy(values.begin(), values.end(), Place(id, values.size()));
}

void Properties::Set(PropertyId id, const Mat4& value) {
    Vec4* to = Place(id, 4);
    for (int column = 0; column < 4; ++column) to[column] = value[column];
}

void Properties::Set(PropertyId id, TextureRef texture) {
    ++revision;
    const Entry* known = Find(id);
    if (known && known->count == 0) {
        textures[known->first] = std::move(texture);
        return;
    }
    if (known) Remove(id);
    auto at = std::lower_bound(entries.begin(), entries.end(), id,
                               [](const Entry& entry, PropertyId wanted) { return entry.id < wanted; });
    entries.insert(at, {id, static_cast<uint16_t>(textures.size()), 0});
    textures.push_back(std::move(texture));
}

void Properties::Remove(PropertyId id) {
    const Entry* known = Find(id);
    if (!known) return;
    ++revision;
    Entry gone = *known;
    entries.erase(entries.begin() + (known - entries.data()));
    if (gone.count == 0)
        textures.erase(textures.begin() + gone.first);
    else
        numbers.erase(numbers.begin() + gone.first, numbers.begin() + gone.first + gone.count);
    for (Entry& entry : entries)
        if ((entry.count == 0) == (gone.count == 0) && entry.first > gone.first)
            entry.first = static_cast<uint16_t>(entry.first - std::max<int>(gone.count, 1));
}

void Properties::Clear() {
    if (entries.empty()) return;
    ++revision;
    entries.clear();
    numbers.clear();
    textures.clear();
}

float Properties::Float(PropertyId id) const { return Vector(id).x; }

Vec4 Properties::Vector(PropertyId id) const {
    const Entry* entry = Find(id);
    return entry && entry->count > 0 ? numbers[entry->first] : Vec4(0);
}

TextureRef Properties::TextureOf(PropertyId id) const {
    const Entry* entry = Find(id);
    return entry && entry->count == 0 ? textures[entry->first] : nullptr;
}

}  // namespace vantorel
