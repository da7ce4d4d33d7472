#include "Tests/Support/CountingGl.h"

#include <epoxy/gl.h>

#include <cstdlib>
#include <cstring>
#include <iterator>
#include <new>

// Not inlined: the compiler would find malloc and delete at odds.
[[gnu::noinline]] void* operator new(size_t size) {
    using vantorel::test::CountingGl;
    void* memory = ++CountingGl::Allocations == CountingGl::Fails ? nullptr : std::malloc(size);
    if (memory) return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace vantorel::test {

namespace {

template <class Result, class... Args>
void Count(Result (*&entry)(Args...)) {
    entry = [](Args...) -> Result {
        ++CountingGl::Calls;
        return Result();
    };
}

void CountAndName(PFNGLGENBUFFERSPROC& entry) {
    entry = [](GLsizei count, GLuint* names) {
        static GLuint last = 0;
        ++CountingGl::Calls;
        for (GLsizei i = 0; i < count; ++i) names[i] = ++last;
    };
}

// The values that a lit shader asks for.
constexpr const char* UNIFORMS[] = {
    "_VantHemiSky",   "_VantHemiGround", "_VantFog",    "_VantFogRange", "_VantSkyTop", "_VantSkyHor", "_VantSunCol",
    "_VantEnvGround", "_VantEnv",        "_VantWinCol", "_VantPL",       "_VantPLC",    "_VantPLN",    "_VantSL",
    "_VantSLD",       "_VantSLC",        "_Rough",      "_Metal",        "_Emis",       "_Recv",       "_Color"};

}  // namespace

void CountingGl::Install() {
    Count(epoxy_glScissor);
    Count(epoxy_glStencilFunc);
    Count(epoxy_glStencilOp);
    Count(epoxy_glColorMask);
    Count(epoxy_glClearStencil);
    Count(epoxy_glUniform4f);
    Count(epoxy_glActiveTexture);
    Count(epoxy_glAttachShader);
    Count(epoxy_glBindBuffer);
    Count(epoxy_glBindBufferBase);
    Count(epoxy_glBindFramebuffer);
    Count(epoxy_glBindRenderbuffer);
    Count(epoxy_glBindTexture);
    Count(epoxy_glBindVertexArray);
    Count(epoxy_glBindVertexBuffer);
    Count(epoxy_glBlendFuncSeparate);
    Count(epoxy_glBlitFramebuffer);
    Count(epoxy_glBufferData);
    Count(epoxy_glBufferSubData);
    Count(epoxy_glClear);
    Count(epoxy_glClearColor);
    Count(epoxy_glClearDepthf);
    Count(epoxy_glCompileShader);
    Count(epoxy_glCullFace);
    Count(epoxy_glDebugMessageCallback);
    Count(epoxy_glDeleteBuffers);
    Count(epoxy_glDeleteFramebuffers);
    Count(epoxy_glDeleteProgram);
    Count(epoxy_glDeleteRenderbuffers);
    Count(epoxy_glDeleteShader);
    Count(epoxy_glDeleteTextures);
    Count(epoxy_glDeleteVertexArrays);
    Count(epoxy_glDepthFunc);
    Count(epoxy_glDepthMask);
    Count(epoxy_glDisable);
    Count(epoxy_glDisableVertexAttribArray);
    Count(epoxy_glDrawArrays);
    Count(epoxy_glDrawArraysInstanced);
    Count(epoxy_glDrawBuffers);
    Count(epoxy_glDrawElementsInstanced);
    Count(epoxy_glEnable);
    Count(epoxy_glEnableVertexAttribArray);
    Count(epoxy_glFramebufferRenderbuffer);
    Count(epoxy_glFramebufferTexture2D);
    Count(epoxy_glFramebufferTextureLayer);
    Count(epoxy_glFrontFace);
    Count(epoxy_glGenerateMipmap);
    Count(epoxy_glGetUniformBlockIndex);
    Count(epoxy_glLinkProgram);
    Count(epoxy_glPixelStorei);
    Count(epoxy_glPolygonOffset);
    Count(epoxy_glReadBuffer);
    Count(epoxy_glRenderbufferStorageMultisample);
    Count(epoxy_glShaderSource);
    Count(epoxy_glTexParameterf);
    Count(epoxy_glTexParameteri);
    Count(epoxy_glTexStorage2D);
    Count(epoxy_glTexStorage3D);
    Count(epoxy_glTexSubImage2D);
    Count(epoxy_glUniform1f);
    Count(epoxy_glUniform1i);
    Count(epoxy_glUniform2f);
    Count(epoxy_glUniform3f);
    Count(epoxy_glUniform4fv);
    Count(epoxy_glUniformBlockBinding);
    Count(epoxy_glUniformMatrix4fv);
    Count(epoxy_glUseProgram);
    Count(epoxy_glVertexAttrib4f);
    Count(epoxy_glVertexAttribBinding);
    Count(epoxy_glVertexAttribFormat);
    Count(epoxy_glVertexBindingDivisor);
    Count(epoxy_glViewport);
    CountAndName(epoxy_glGenBuffers);
    CountAndName(epoxy_glGenFramebuffers);
    CountAndName(epoxy_glGenRenderbuffers);
    CountAndName(epoxy_glGenTextures);
    CountAndName(epoxy_glGenVertexArrays);
    epoxy_glCreateShader = [](GLenum) { return GLuint{1}; };
    epoxy_glCreateProgram = [] { return GLuint{1}; };
    epoxy_glGetShaderiv = [](GLuint, GLenum, GLint* answer) { *answer = 1; };
    epoxy_glGetProgramiv = [](GLuint, GLenum what, GLint* answer) {
        *answer = what == GL_ACTIVE_UNIFORMS ? static_cast<GLint>(std::size(UNIFORMS)) : 1;
    };
    epoxy_glGetActiveUniform = [](GLuint, GLuint index, GLsizei, GLsizei*, GLint* size, GLenum* type, GLchar* name) {
        *size = 1;
        *type = GL_FLOAT_VEC4;
        std::strcpy(name, UNIFORMS[index]);
    };
    epoxy_glGetUniformLocation = [](GLuint, const GLchar*) { return GLint{1}; };
    epoxy_glGetString = [](GLenum) { return reinterpret_cast<const GLubyte*>("OpenGL ES 3.2"); };
    epoxy_glGetIntegerv = [](GLenum, GLint* answer) { *answer = 0; };  // no extensions
}

}  // namespace vantorel::test
