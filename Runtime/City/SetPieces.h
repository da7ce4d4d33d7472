// What the builders of set pieces share beside the toolkit of `City`.
#pragma once

#include <optional>
#include <string_view>

#include "Runtime/City/City.h"

namespace vantorel {

// Gives one chunk a colour of its own.
inline void Tint(Chunk* c, const Color& color) {
    c->tint = color;
    c->tinted = true;
}

// Gives one chunk the facade of another family.
inline void Face(Chunk* c, Fam fam, int variant) {
    c->famX = static_cast<std::int8_t>(fam);
    c->varX = static_cast<std::int8_t>(variant);
}

// Takes the plaza nearest to downtown out of the city's list: something will stand on it.
std::optional<Plaza> TakePlaza(City& city);

// A roof colour of the theme, or the one given.
std::string_view PickRoofTile(const City& city, std::string_view otherwise);

}  // namespace vantorel
