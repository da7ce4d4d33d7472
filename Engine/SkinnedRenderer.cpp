#include "Engine/SkinnedRenderer.h"

namespace vantorel {

void SkinnedRenderer::Bake(Mesh& result) const {
    if (!mesh) return;
    const size_t count = mesh->VertexCount();
    if (result.Submeshes().size() != mesh->Submeshes().size() || result.VertexCount() != count) {
        result.Clear();
        result.name = mesh->name;
        result.SetUv(mesh->Uv());
        result.SetColors(mesh->Colors());
        result.SetUv1(mesh->Uv1());
        for (size_t i = 0; i < mesh->Submeshes().size(); ++i)
            result.SetIndices(mesh->Submeshes()[i].indices, static_cast<int>(i), mesh->Submeshes()[i].topology);
    }

    // From the mesh's space as it was bound to this node's as the bones stand now.
    const Mat4 toNode = glm::inverse(GetNode().World());
    static std::vector<Mat4> moves;
    moves.assign(std::max<size_t>(mesh->BindPoses().size(), 1), Mat4(1));
    for (size_t i = 0; i < mesh->BindPoses().size() && i < bones.size(); ++i)
        if (const Node* bone = bones[i].Get()) moves[i] = toNode * bone->World() * mesh->BindPoses()[i];

    static std::vector<Vec3> positions, normals;
    const bool weighted = mesh->Weights().size() == count, hasNormals = mesh->Normals().size() == count;
    positions.resize(count);
    normals.resize(hasNormals ? count : 0);
    for (size_t i = 0; i < count; ++i) {
        Mat4 move = moves[0];
        if (weighted) {
            const BoneWeights& by = mesh->Weights()[i];
            move = Mat4(0);
            for (int k = 0; k < 4; ++k)
                if (by.weights[k] > 0 && by.bones[k] < moves.size()) move += moves[by.bones[k]] * by.weights[k];
        }
        positions[i] = TransformPoint(move, mesh->Positions()[i]);
        if (hasNormals) normals[i] = Normalized(TransformDirection(move, mesh->Normals()[i]));
    }
    result.SetPositions(positions);
    result.SetNormals(normals);
}

void SkinnedRenderer::Pose() {
    if (!posed) posed = std::make_shared<Mesh>();
    Bake(*posed);
}

}  // namespace vantorel
