// What the player sees, as a picture in ordinary memory.
#pragma once

#include "Engine/Image.h"
#include "Engine/Texture.h"

namespace vantorel {

// The last frame drawn. Empty (0 × 0) without graphics.
Image TakePicture();
// What was drawn into a texture.
Image TakePicture(const TextureRef& texture);

}  // namespace vantorel
