// Meshes and pictures of the decorations that no primitive shape gives.
#pragma once

#include "Engine/Texture.h"
#include "Runtime/Render/Geo.h"

namespace vantorel {

// One metre each way, standing on 0. White is what the tiles' colour paints.
Geo PitchGeo();  // ridge along x, gables of wood
Geo HipGeo();    // four slopes that meet in a point
Geo SignGeo();   // a panel that reads right from both sides

TextureRef NeonTex();    // eight signs side by side
TextureRef StripeTex();  // of awnings
// On slopes, in shares of the roof's colour: its lower edge is the eaves.
TextureRef TileTex();
TextureRef SnowTex();

}  // namespace vantorel
