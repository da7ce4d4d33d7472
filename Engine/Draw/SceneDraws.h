// Everything that could be drawn in this moment, the renderers of nodes and the game's own draws; and, for one view,
// what is in sight, in the order of drawing.
#pragma once

#include <vector>

#include "Engine/Draw/DrawList.h"
#include "Engine/Draw/Program.h"
#include "Engine/Draw/View.h"

namespace vantorel {

class Light;
class Node;

class SceneDraws {
public:
    // Looks through the scene and the list of draws. What it keeps is valid until either changes.
    void Collect(DrawList& list);

    // Adds what the view sees to the commands, transparent things from back to front as seen from the view.
    struct Commands;
    void Build(const Volume& volume, const Vec3& eye, uint32_t layers, Purpose purpose, Commands& commands);

    const Light* sun = nullptr;
    std::vector<Camera*> cameras;  // all that are live, by their order

    // One draw call in the making: neighbours with the same mesh and material have become one.
    struct Command {
        uint32_t item;
        uint32_t firstRow;  // in `rows`; for draws without records
        int instances;
    };
    struct Commands {
        Purpose purpose = Purpose::Color;
        std::vector<Command> list;
    };

    void BeginFrame() { rows.clear(); }
    // Sends the matrices of all commands built since BeginFrame to the graphics card.
    void Upload();
    void Execute(const Commands& commands);

private:
    struct Item {
        Material* material;
        Mesh* mesh;
        GpuBuffer* records;
        const Properties* values;
        MatrixRows rows;
        Bounds bounds;
        int count, submesh;
        int layer;
        ShadowMode shadows;
        bool receiveShadows;
        bool mirrored;  // the matrix turns it inside out
    };
    struct Sorted {
        uint64_t key;
        uint32_t item;
    };

    void Walk(const Node& node);
    void Add(class MeshRenderer& renderer, const MeshRef& mesh, int layer);
    static bool CanMerge(const Item& a, const Item& b, Purpose purpose);

    std::vector<Item> items;
    std::vector<Sorted> sorted;
    std::vector<MatrixRows> rows;
    GpuHandle rowBuffer{GpuKind::Buffer}, quadArray{GpuKind::VertexArray};
    int quadVectors = 0;
};

}  // namespace vantorel
