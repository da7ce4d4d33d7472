// Films the game's picture: the middle square of it, in an upright frame with the game's name, thirty times a second.
// The graphics card puts it together, and it reaches the encoder a frame or two later.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "Engine/Event.h"
#include "Engine/GpuBuffer.h"
#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/PostPass.h"
#include "Engine/Properties.h"
#include "Runtime/Clips/ClipEncoder.h"

namespace vantorel {

class ClipPass {
public:
    static constexpr int W = 720, H = 1280, FPS = 30;

    explicit ClipPass(ClipEncoder& encoder);
    ~ClipPass();
    ClipPass(const ClipPass&) = delete;
    ClipPass& operator=(const ClipPass&) = delete;

    // The camera's picture of this frame is wanted, if one is due by now.
    void Order(const Camera& camera, int64_t now);
    void Rest() { nextDue = -1; }  // the next picture is due at once

    // The part of a picture that is seen in clips, from its lower left.
    static PixelRect Crop(float aspect);

    TextureRef overlay;  // over everything, sRGB numbers multiplied by their coverage
    int frames = 0;      // handed to the encoder so far

private:
    void Record(PostFrame& frame);
    void OnReadback(std::span<const uint8_t> picture);

    ClipEncoder& encoder;
    Material yuv;
    GpuBufferRef buffer;
    Properties values;
    std::vector<int64_t> pending;  // times of the pictures that are on their way, the oldest first
    int64_t nextDue = -1;

    struct {
        const Camera* camera = nullptr;
        int64_t at = 0;     // the picture's time
        int64_t frame = 0;  // Clock::Frame; pictures of other frames aren't meant
    } order;
    Subscription pass;
};

}  // namespace vantorel
