// What is painted on props.
#pragma once

#include "Engine/Texture.h"

namespace vantorel {

TextureRef AdTex();  // four billboards side by side

}  // namespace vantorel
