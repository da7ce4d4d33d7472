// The walls of a whole city in one picture, painted in software when the city is built.
// Row k belongs to the k-th family of `City::AtlasFams`; a row has four variant cells of 256 × 256 pixels, a cell two
// storeys: the upper half is any upper storey, the lower half the one that may meet the street. Cell number = row × 4 +
// variant. In texture coordinates (v upward) cell (k, j) of R rows spans u j/4 … (j+1)/4 and v 1 − (k+1)/R … 1 − k/R.
//
// The painters draw from `R`, whose sequence goes on into the simulation: the number and order of their draws may never
// change, whatever the walls look like.
#pragma once

#include <memory>
#include <span>

#include "Engine/Texture.h"
#include "Runtime/CityRender/FacadeCanvas.h"

namespace vantorel {

enum class Fam : int;

class FacadeAtlas : public FacadeCanvas {
public:
    TextureRef Map;  // "FacadeMap": colour, sRGB
    TextureRef Emi;  // "FacadeEmi": lit windows and glowing mouths, sRGB; black elsewhere
    TextureRef RM;   // "FacadeRM": roughness in green, metal in blue

    // Paints everything; afterwards the three textures are ready and the canvas is empty.
    explicit FacadeAtlas(std::span<const Fam> rows);

    int Rows() const { return H / CELL; }

private:
    TextureRef Make(const Image& src, bool srgb, const char* name) const;
};

}  // namespace vantorel
