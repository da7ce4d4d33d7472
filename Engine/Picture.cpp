#include "Engine/Picture.h"

#include "Engine/Readback.h"
#include "Engine/Renderer.h"

namespace vantorel {

Image TakePicture() { return TakePicture(Renderer::Picture()); }

Image TakePicture(const TextureRef& texture) {
    if (!texture) return {};
    Bytes pixels = Readback::Pixels(texture);
    if (pixels.empty()) return {};
    Image image;
    image.width = texture->width;
    image.height = texture->height;
    image.pixels = std::move(pixels);
    return image;
}

}  // namespace vantorel
