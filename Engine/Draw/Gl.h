// The only door to OpenGL. State that is already as wanted doesn't reach the driver.
#pragma once

#include <epoxy/gl.h>

namespace vantorel {

struct Gl {
    static bool UseProgram(GLuint program);  // false: it was in use already
    static void BindVertexArray(GLuint vertexArray);
    static void BindTexture(int unit, GLenum target, GLuint texture);
    static void Activate(int unit);                  // what glTex… functions speak to
    static constexpr int UPLOAD_UNIT = 31;           // no shader reads it
    static void Blend(int source, int destination);  // factors as in materials; 1, 0 is none
    // Where on, alpha tells afterwards how much of what is solid still shows through what was blended over it.
    static void CountCover(bool on);
    static void CullBack(bool on);
    static void ClockwiseFront(bool on);
    static void DepthTest(bool on);
    static void DepthWrite(bool on);

    // Nothing is known any more: a new context, or somebody else has drawn.
    static void Forget();
    static void Forget(GLuint deletedTexture);

    static bool Has(const char* extension);
    static bool ZeroToOneDepth;  // depth in clip space runs from 0 to 1, not from -1
};

}  // namespace vantorel
