// The pages that all fonts share for their glyphs. What was placed stays there.
#pragma once

#include <cstdint>

#include "Engine/Texture.h"

namespace vantorel {

struct GlyphAtlas {
    static constexpr int PAGE = 2048;

    struct Place {
        TextureRef page;
        int x, y;
        uint8_t* bytes;  // the lowest row, PAGE bytes from one to the next; to be written at once
    };
    // Room for a glyph, one pixel away from its neighbours.
    static Place Find(int width, int height);
};

}  // namespace vantorel
