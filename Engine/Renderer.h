// Draws the frame. Needs a current OpenGL ES 3.2 context between Start and Stop; while it isn't started every call is
// harmless and the game runs without graphics.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "Engine/Event.h"
#include "Engine/Math.h"
#include "Engine/Texture.h"

namespace vantorel {

class Camera;
struct Image;

struct Renderer {
    // With a current context. False and one error line where it can't draw.
    static bool Start();
    static void Stop();
    static bool Running();
    static const std::string& Card();  // the graphics card, by its own words
    // There is none: the processor draws, and takes far longer.
    static bool Software();

    // Draws every enabled camera of the scene, by depth order, into Picture(), then the interface. Ends the frame's
    // list of draws also when nothing is drawn (no renderer, or a size of zero).
    static void Frame(int width, int height);
    // The frame as the player sees it: sRGB, of the window's size. Pictures are read from here.
    static const TextureRef& Picture();
    // Shows Picture() in the context's own framebuffer, byte for byte.
    static void Present(int width, int height);

    // Renders the camera once, now, into the texture, in any moment of the frame, and leaves the camera as it was.
    static void Render(Camera& camera, const TextureRef& target);

    // The driver compiles a shader when something is drawn with it for the first time, which may take half a second.
    // This draws, where nobody sees it, what was never drawn before of all that the camera sees, or of all there is,
    // until the milliseconds are used up. True: nothing is left.
    static bool Prepare(Camera& camera, bool all, float milliseconds);

    // Shows a picture at once, before any shader is there.
    static void PresentImage(const Image& image, int width, int height);

    // Before a camera is drawn, also one rendered on demand.
    static inline Event<Camera&> BeginCamera{"render"};
    // After the cameras: what is drawn on top of the frame at full resolution, the interface.
    static inline Event<const TextureRef&> DrawInterface{"render"};
    // Before that, where the scene behind it is still that of the last frame: whoever draws the interface widens the
    // rectangle to what looks different than then, in pixels. Only there anything is drawn.
    static inline Event<PixelRect&> FindChanges{"render"};
    static const std::optional<PixelRect>& Changed();  // none: the whole frame is drawn

    // What the last frame took.
    struct Counters {
        int draws = 0;
        int passes = 0;  // changes to another program or material
        int64_t triangles = 0, vertices = 0;
        int casters = 0;  // what was drawn into the sun's shadow map
        int uploads = 0;
        int64_t uploadedBytes = 0;
        float gpuMs = 0;  // 0 when unknown
        float cpuMs = 0;  // until it could be presented
    };
    static const Counters& Last();
    static Counters Now;  // of the frame that is being drawn
};

}  // namespace vantorel
