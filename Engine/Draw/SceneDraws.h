// Everything that could be drawn in this moment, the renderers of nodes and the game's own draws; and, for one view,
// what is in sight, in the order of drawing.
#pragma once

#include <set>
#include <tuple>
#include <vector>

#include "Engine/Draw/DrawList.h"
#include "Engine/Draw/Program.h"
#include "Engine/Draw/View.h"

namespace vantorel {

class Light;
class Node;

class SceneDraws {
public:
    // One draw call in the making: neighbours with the same mesh and material have become one.
    struct Command {
        uint32_t item;
        uint32_t first;  // of its vectors in `sent`, unless it is drawn from its whole records
        int instances;
        bool whole = false;
        bool small = false;  // drawn with Mesh::small
    };
    struct Commands {
        Purpose purpose = Purpose::Color;
        std::vector<Command> list;
    };

    // Looks through the scene and the list of draws. What it keeps is valid until either changes.
    void Collect(DrawList& list);
    const Light* sun = nullptr;
    std::vector<Camera*> cameras;  // all that are live, by their order

    // Then, for one camera: begin, find what each of its views sees, send the matrices of it all, and draw.
    // Transparent things are sorted from back to front as seen from `eye`. `pixel`: how wide one is, in metres; for a
    // camera's view at a distance of one metre.
    void Begin() { sent.clear(); }
    void Build(const Volume& volume, const Vec3& eye, uint32_t layers, float pixel, Purpose purpose,
               Commands& commands);
    void Upload();
    void Execute(const Commands& commands);

    // While there is one, only what was never drawn before is.
    struct Debut {
        double until;  // on Clock::Real; one thing is drawn in any case
        bool all;      // what is out of sight, too
        int drawn = 0;
        bool left = false;  // something waits for its turn
    };
    Debut* debut = nullptr;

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
    bool SendInSight(uint32_t index, const Volume& volume, const Vec3& eye, float pixel, Commands& commands);
    bool MakesDebut(const Item& item, Purpose purpose);

    std::vector<Item> items;
    std::vector<Sorted> sorted;
    struct Seen {
        const Vec4* record;
        float away;  // squared
        bool small;
    };
    std::vector<Seen> inSight;
    std::vector<Vec4> sent;                                             // rows of matrices, and records
    std::set<std::tuple<Purpose, uint64_t, uint32_t, uint32_t>> known;  // keywords, material, mesh
    GpuHandle sentBuffer{GpuKind::Buffer}, quadArray{GpuKind::VertexArray};
    int quadVectors = 0;
};

}  // namespace vantorel
