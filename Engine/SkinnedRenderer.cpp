#include "Engine/SkinnedRenderer.h"

#include <algorithm>

namespace vantorel {

// From the mesh's space as it was bound to this node's as the bones stand now, for each bone.
void SkinnedRenderer::FindMoves(std::vector<Mat4>& moves) const {
    const std::vector<Mat4>& poses = mesh->BindPoses();
    const Mat4 toNode = glm::inverse(GetNode().World());
    moves.assign(std::max<size_t>(poses.size(), 1), Mat4(1));
    for (size_t i = 0; i < poses.size() && i < bones.size(); ++i)
        if (const Node* bone = bones[i].Get()) moves[i] = toNode * bone->World() * poses[i];
}

static void MoveVertices(const Mesh& mesh, const std::vector<Mat4>& moves, Mesh& result) {
    const size_t count = mesh.VertexCount();
    if (result.Submeshes().size() != mesh.Submeshes().size() || result.VertexCount() != count) {
        result.Clear();
        result.name = mesh.name;
        result.SetUv(mesh.Uv());
        result.SetColors(mesh.Colors());
        result.SetUv1(mesh.Uv1());
        for (size_t i = 0; i < mesh.Submeshes().size(); ++i)
            result.SetIndices(mesh.Submeshes()[i].indices, static_cast<int>(i), mesh.Submeshes()[i].topology);
    }

    static std::vector<Vec3> positions, normals;
    const bool weighted = mesh.Weights().size() == count, hasNormals = mesh.Normals().size() == count;
    positions.resize(count);
    normals.resize(hasNormals ? count : 0);
    for (size_t i = 0; i < count; ++i) {
        Mat4 move = moves[0];
        if (weighted) {
            const BoneWeights& by = mesh.Weights()[i];
            move = Mat4(0);
            for (int k = 0; k < 4; ++k)
                if (by.weights[k] > 0 && by.bones[k] < moves.size()) move += moves[by.bones[k]] * by.weights[k];
        }
        positions[i] = TransformPoint(move, mesh.Positions()[i]);
        if (hasNormals) normals[i] = Normalized(TransformDirection(move, mesh.Normals()[i]));
    }
    result.SetPositions(positions);
    result.SetNormals(normals);
}

void SkinnedRenderer::Bake(Mesh& result) const {
    if (!mesh) return;
    std::vector<Mat4> moves;
    FindMoves(moves);
    result.Clear();  // it may hold another mesh of the same size
    MoveVertices(*mesh, moves, result);
}

const MeshRef& SkinnedRenderer::Pose() {
    if (!mesh) return mesh;
    static std::vector<Mat4> moves;
    FindMoves(moves);
    if (posed && posedFrom == mesh->serial && moves == posedMoves) return posed;
    if (!posed || posedFrom != mesh->serial) posed = Mesh::Make(mesh->name);
    posedFrom = mesh->serial;
    posedMoves = moves;
    MoveVertices(*mesh, moves, *posed);
    return posed;
}

}  // namespace vantorel
