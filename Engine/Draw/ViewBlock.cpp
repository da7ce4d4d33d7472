/*
 * Copies the struct byte for byte into a uniform buffer, so its members must lie as the shader's
 * block expects.
 */
#include "Engine/Draw/ViewBlock.h"

#include "Engine/Draw/Program.h"
#include "Engine/GpuHandle.h"

namespace vantorel {

// Shared by all blocks; each Send replaces its contents.
static GpuHandle buffer{GpuKind::Buffer};

void ViewBlock::Send() const {
    if (!buffer) glGenBuffers(1, buffer.New());
    glBindBufferBase(GL_UNIFORM_BUFFER, Program::VIEW_BLOCK, buffer.id);
    glBufferData(GL_UNIFORM_BUFFER, sizeof *this, this, GL_STREAM_DRAW);
}

void ViewBlock::Forget() { buffer.Release(); }

}  // namespace vantorel
