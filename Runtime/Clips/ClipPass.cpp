#include "Runtime/Clips/ClipPass.h"

#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Readback.h"
#include "Runtime/Render/Mats.h"

namespace vantorel {

static constexpr int AFTER_ALL = 1000;  // among the passes: the picture is finished, the interface not on it yet
static constexpr size_t MOST_PENDING = 6;
static constexpr int64_t FRAME_US = 1000000 / ClipPass::FPS;
// How much earlier than due a frame may be taken: half a frame of a display with 60 of them. With a whole one, chance
// would decide each time, and clips would stutter.
static constexpr int64_t EARLY_US = FRAME_US / 4;

// The one that answers from the graphics card are for.
static ClipPass* live = nullptr;

ClipPass::ClipPass(ClipEncoder& encoder)
    : encoder(encoder), yuv(Mats::Find("Vantorel/ClipYuv")), buffer(GpuBuffer::Make(W * H * 3 / 8, 4)) {
    live = this;
    Compute::Dispatch(yuv, values, {buffer}, 0, 0, 0);  // compiles it now, not in the first fight
    pass = PostPass::Add(AFTER_ALL, [this](PostFrame& frame) { Record(frame); });
}

ClipPass::~ClipPass() { live = nullptr; }

PixelRect ClipPass::Crop(float aspect) {
    if (aspect > 1) return {0.5f - 0.5f / aspect, 0, 1 / aspect, 1};
    return {0, 0.5f - 0.5f * aspect, 1, aspect};
}

void ClipPass::Order(const Camera& camera, int64_t now) {
    if (pending.size() > MOST_PENDING) return;
    if (nextDue >= 0 && now < nextDue - EARLY_US) return;
    nextDue = (nextDue >= 0 && now - nextDue < 3 * FRAME_US ? nextDue : now) + FRAME_US;
    order = {&camera, now, Clock::Frame};
}

void ClipPass::Record(PostFrame& frame) {
    if (frame.camera != order.camera || order.frame != Clock::Frame) return;
    order.camera = nullptr;
    static const PropertyId SRC = "_Src", OVER = "_Over", SIZE = "_Size", BAND = "_Band", CROP = "_Crop", BG0 = "_Bg0",
                            BG1 = "_Bg1";
    const PixelRect crop = Crop(static_cast<float>(frame.width) / static_cast<float>(frame.height));
    values.Set(SRC, frame.color);
    static const TextureRef nothing = Texture::Make("no overlay", 1, 1, {TextureFormat::Rgba8});
    values.Set(OVER, overlay ? overlay : nothing);
    values.Set(SIZE, Vec4(W, H, 0, 0));
    values.Set(BAND, Vec4(0, (H - W) / 2, W, W));
    values.Set(CROP, Vec4(crop.x, crop.y, crop.width, crop.height));
    values.Set(BG0, Vec4(0.06f, 0.1f, 0.15f, 1));
    values.Set(BG1, Vec4(0.02f, 0.03f, 0.05f, 1));
    Compute::Dispatch(yuv, values, {buffer}, (W / 8 + 7) / 8, (H / 2 + 7) / 8, 1);
    values.Set(SRC, TextureRef());
    pending.push_back(order.at);
    Readback::Request(buffer, [asker = this](std::span<const uint8_t> picture) {
        if (asker == live) asker->OnReadback(picture);
    });
}

void ClipPass::OnReadback(std::span<const uint8_t> picture) {
    if (pending.empty()) return;
    const int64_t at = pending.front();
    pending.erase(pending.begin());
    if (!picture.empty() && encoder.Push(picture, at)) ++frames;
}

}  // namespace vantorel
