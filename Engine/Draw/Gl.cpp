#include "Engine/Draw/Gl.h"

#include <array>

namespace vantorel {

namespace {

struct State {
    GLuint program = 0, vertexArray = 0;
    int unit = -1;
    std::array<GLuint, 32> textures{};
    int source = -1, destination = -1;
    bool countCover = false;
    int cullBack = -1, clockwise = -1, depthTest = -1, depthWrite = -1;
} state;

bool Changes(int& known, bool wanted) {
    if (known == static_cast<int>(wanted)) return false;
    known = wanted;
    return true;
}

void Switch(GLenum capability, bool on) { on ? glEnable(capability) : glDisable(capability); }

GLenum Factor(int factor) {
    switch (factor) {
        case 0:
            return GL_ZERO;
        case 1:
            return GL_ONE;
        case 2:
            return GL_DST_COLOR;
        case 3:
            return GL_SRC_COLOR;
        case 4:
            return GL_ONE_MINUS_DST_COLOR;
        case 5:
            return GL_SRC_ALPHA;
        case 6:
            return GL_ONE_MINUS_SRC_COLOR;
        case 7:
            return GL_DST_ALPHA;
        case 8:
            return GL_ONE_MINUS_DST_ALPHA;
        case 9:
            return GL_SRC_ALPHA_SATURATE;
        default:
            return GL_ONE_MINUS_SRC_ALPHA;
    }
}

}  // namespace

bool Gl::ZeroToOneDepth = false;

bool Gl::UseProgram(GLuint program) {
    if (state.program == program) return false;
    glUseProgram(state.program = program);
    return true;
}

void Gl::BindVertexArray(GLuint vertexArray) {
    if (state.vertexArray != vertexArray) glBindVertexArray(state.vertexArray = vertexArray);
}

void Gl::BindTexture(int unit, GLenum target, GLuint texture) {
    if (state.textures[unit] == texture) return;
    Activate(unit);
    glBindTexture(target, state.textures[unit] = texture);
}

void Gl::Activate(int unit) {
    if (state.unit != unit) glActiveTexture(GL_TEXTURE0 + static_cast<GLenum>(state.unit = unit));
}

void Gl::Blend(int source, int destination) {
    if (state.source == source && state.destination == destination) return;
    bool was = !(state.source == 1 && state.destination == 0), is = !(source == 1 && destination == 0);
    if (state.source < 0 || was != is) Switch(GL_BLEND, is);
    if (is)
        glBlendFuncSeparate(Factor(source), Factor(destination), state.countCover ? GL_ZERO : GL_ONE,
                            GL_ONE_MINUS_SRC_ALPHA);
    state.source = source;
    state.destination = destination;
}

void Gl::CountCover(bool on) {
    Blend(1, 0);  // whoever blends next says it anew
    state.countCover = on;
}

void Gl::CullBack(bool on) {
    if (Changes(state.cullBack, on)) Switch(GL_CULL_FACE, on);
}

void Gl::ClockwiseFront(bool on) {
    if (Changes(state.clockwise, on)) glFrontFace(on ? GL_CW : GL_CCW);
}

void Gl::DepthTest(bool on) {
    if (Changes(state.depthTest, on)) Switch(GL_DEPTH_TEST, on);
}

void Gl::DepthWrite(bool on) {
    if (Changes(state.depthWrite, on)) glDepthMask(on);
}

void Gl::Forget() {
    state = State();
    state.program = state.vertexArray = ~0u;
    state.textures.fill(~0u);
}

void Gl::Forget(GLuint deletedTexture) {
    for (GLuint& texture : state.textures)
        if (texture == deletedTexture) texture = ~0u;
}

bool Gl::Has(const char* extension) { return epoxy_has_gl_extension(extension); }

}  // namespace vantorel
