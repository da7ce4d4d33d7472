/*
 * Binds a target, maps its pixels to clip space and draws meshes there without depth test or
 * culling. The constructor sets the scissor and the view that later Draw calls rely on. Without a
 * target, every method returns at once. The scissor outlives the pass as GL state, so the
 * destructor has to end it.
 */
#include "Engine/FlatPass.h"

#include <algorithm>
#include <cmath>

#include "Engine/Draw/GpuObjects.h"
#include "Engine/Draw/Program.h"
#include "Engine/Draw/ViewBlock.h"
#include "Engine/Renderer.h"

namespace vantorel {

FlatPass::FlatPass(const TextureRef& to, std::optional<Color> clear) {
    if (!Renderer::Running() || !to || !to->target) return;
    target = to;
    GpuTexture::DrawInto(*target);
    // Before the clear, as glClear obeys the scissor: what lies outside the limit keeps its
    // picture.
    if (target == Renderer::Picture() && Renderer::Changed()) {
        limit = Renderer::Changed();
        Clip({});
    }
    if (clear) {
        glClearColor(clear->r, clear->g, clear->b, clear->a);
        glClear(GL_COLOR_BUFFER_BIT);
    }
    auto width = static_cast<float>(target->width), height = static_cast<float>(target->height);
    ViewBlock block;
    // x becomes 2x / width - 1: at a width of 200, pixel 0 goes to -1 and 100 to 0.
    block.worldToClip[0][0] = 2 / width;
    block.worldToClip[1][1] = 2 / height;
    block.worldToClip[2][2] = 0;
    block.worldToClip[3] = Vec4(-1, -1, 0, 1);
    block.cameraPosition.w = 1;
    block.projection = Vec4(2 / width, 2 / height, 0, 1);
    block.SetTargetSize(width, height);
    block.Send();
}

FlatPass::~FlatPass() {
    // Otherwise Clip would fall back to the limit and leave the scissor on.
    limit.reset();
    Clip({});
}

void FlatPass::Draw(const MeshRef& mesh, const Material& material, const Properties* values, const Mat4& toPixels,
                    int submesh) {
    if (!target || !mesh) return;
    Program* program = Program::Get(material, Purpose::Color);
    if (!program) return;
    program->Use(material, values);
    Program::SetRenderState(material, Purpose::Color);
    Gl::DepthTest(false);
    Gl::DepthWrite(false);
    Gl::CullBack(false);
    if (GpuMesh::Bind(*mesh)) GpuMesh::DrawOnce(*mesh, submesh, toPixels);
}

void FlatPass::Clip(std::optional<PixelRect> pixels) {
    if (!target) return;
    if (limit) pixels = pixels ? pixels->Common(*limit) : *limit;
    if (!pixels) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    // Edges are rounded, not sizes, so neighbours meet without a gap.
    int left = static_cast<int>(std::lround(pixels->x)), bottom = static_cast<int>(std::lround(pixels->y));
    int right = static_cast<int>(std::lround(pixels->x + pixels->width));
    int top = static_cast<int>(std::lround(pixels->y + pixels->height));
    glEnable(GL_SCISSOR_TEST);
    glScissor(left, bottom, std::max(right - left, 0), std::max(top - bottom, 0));
}

}  // namespace vantorel
