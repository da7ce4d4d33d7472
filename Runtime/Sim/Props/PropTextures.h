// What is painted on props, and the light that they throw on the ground: white, with more or less of it.
#pragma once

#include "Engine/Texture.h"

namespace vantorel {

TextureRef AdTex();     // four billboards side by side
TextureRef MakeSoft();  // a soft disc
TextureRef BeamTex();   // a headlight's cone; it begins at the upper edge

}  // namespace vantorel
