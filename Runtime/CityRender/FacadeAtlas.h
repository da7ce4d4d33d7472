// The walls of a whole city in one picture, painted in software when the city is built.
// Row k belongs to the k-th family of `City::AtlasFams`; a row has four variant cells of 256 × 256 pixels, a cell two
// storeys: the upper half is any upper storey, the lower half the one that may meet the street. Cell number = row × 4 +
// variant. In texture coordinates (v upward) cell (k, j) of R rows spans u j/4 … (j+1)/4 and v 1 − (k+1)/R … 1 − k/R.
//
// The painters draw from `R`, whose sequence goes on into the simulation: the number and order of their draws may never
// change, whatever the walls look like.
#pragma once

#include <span>
#include <string_view>

#include "Engine/Texture.h"
#include "Runtime/City/Fam.h"
#include "Runtime/CityRender/FacadeCanvas.h"

namespace vantorel {

class FacadeAtlas : public FacadeCanvas {
public:
    TextureRef Map;  // "FacadeMap": colour, sRGB; a hole in the alpha where Emi is lit
    TextureRef Emi;  // "FacadeEmi": lit windows and glowing mouths, sRGB; black elsewhere
    TextureRef RM;   // "FacadeRM": roughness in green, metal in blue

    // Paints everything; afterwards the three textures are ready and the canvas is empty.
    explicit FacadeAtlas(std::span<const Fam> rows);

    int Rows() const { return H / CELL; }

private:
    TextureRef Make(Image& src, bool srgb, const char* name) const;  // takes the pixels out of `src`

    // Paints the row whose top is `oy`: four variants v, of each the upper storey (f = 0), then the lower (f = 1).
    void Draw(Fam kind);
    void DrawThemed(Fam kind, float ox, float y, int v, int f);
    void DrawLagoon(Fam kind, float ox, float y, int v, int f);

    // The painters of one storey of 256 × 128 pixels (three metres high) whose top left corner is (ox, y).
    void Office(float ox, float y);
    void Curtain(float ox, float y, int v);
    void Metal(float ox, float y);
    void Deco(float ox, float y);
    void Brutal(float ox, float y);
    void Res(float ox, float y, int v);
    void Brick(float ox, float y);
    void Shop(float ox, float y, int v, int f);
    void Civil(float ox, float y);

    void Adobe(float ox, float y, int v, int f);
    void Painted(float ox, float y, int v);
    void Neon(float ox, float y, int v);
    void Chalet(float ox, float y, int v, int f);
    void Stone(float ox, float y, int v, int f);
    void Sand(float ox, float y);
    void Lattice(float ox, float y);
    void Steel(float ox, float y);
    void Hull(float ox, float y, int v, int f);
    void Box(float ox, float y, int v);
    void Rock(float ox, float y);

    void Palazzo(float ox, float y, int v, int f, bool ground);
    void PalazzoNoble(float ox, float y, int v);
    void PalazzoWater(float ox, float y, int v);
    void PalazzoUpper(float ox, float y, int v);
    void IsleHouse(float ox, float y, int v, int f, bool ground);
    void Kiln(float ox, float y, int v, int f);
    void Ducal(float ox, float y, int v, int f);
    void ArcadeRange(float ox, float y, int v, int f, bool ground);
    void TowerShaft(float ox, float y, int v, int f);
    void Masonry(float ox, float y, int v, int f);

    // What several of them share.
    void ShutteredWindow(float x, float y);
    void BarredWindow(float x, float y);
    void BrickJoints(float ox, float y, std::string_view mortar, float width, int length);
    void Balusters(float ox, float y, float h, std::string_view colour);
};

}  // namespace vantorel
