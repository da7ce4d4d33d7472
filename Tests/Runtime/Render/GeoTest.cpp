#include <gtest/gtest.h>

#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"

using namespace vantorel;

// Triangles must show their front on the side to which their vertices' normals point.
static int BackwardTriangles(const Geo& g) {
    int backward = 0;
    for (size_t i = 0; i < g.idx.size(); i += 3) {
        int a = g.idx[i], b = g.idx[i + 1], c = g.idx[i + 2];
        Vec3 front = glm::cross(g.pos[b] - g.pos[a], g.pos[c] - g.pos[a]);
        backward += glm::length(front) > 1e-6f && glm::dot(front, g.nrm[a] + g.nrm[b] + g.nrm[c]) <= 0;
    }
    return backward;
}

TEST(Shapes, CountsAndFronts) {
    struct {
        const char* name;
        Geo geo;
        int vertices, triangles;
    } cases[] = {
        {"box", Shapes::Box(1, 2, 3), 24, 12},
        {"fine box", Shapes::Box(1, 2, 3, 2, 3, 4), 2 * (5 * 4 + 3 * 5 + 3 * 4), 4 * (12 + 8 + 6)},
        {"cylinder", Shapes::Cylinder(1, 2, 3, 6, 2), 3 * 7 + 2 * 13, 2 * 6 * 2 + 12},
        {"cone", Shapes::Cone(2, 3, 6), 2 * 7 + 13, 2 * 6 + 6},
        {"open", Shapes::Cylinder(1, 1, 3, 6, 1, true), 14, 12},
        {"ico", Shapes::Ico(2, 1), 240, 80},
        {"sphere", Shapes::Sphere(2, 8, 6), 9 * 7, 2 * 8 * 5},
        {"torus", Shapes::Torus(3, 1, 6, 8), 7 * 9, 2 * 48},
        {"ring", Shapes::Ring(1, 2, 8), 18, 16},
        {"plane", Shapes::Plane(1, 2, 2, 3), 12, 12},
        {"circle", Shapes::Circle(1, 8), 10, 8},
    };
    for (auto& c : cases) {
        EXPECT_EQ(c.geo.V(), c.vertices) << c.name;
        EXPECT_EQ(c.geo.idx.size(), 3u * c.triangles) << c.name;
        EXPECT_EQ(BackwardTriangles(c.geo), 0) << c.name;
        EXPECT_EQ(c.geo.uv.size(), c.geo.pos.size()) << c.name;
    }
    Geo box = Shapes::Box(1, 1, 1);
    EXPECT_EQ(box.pos[0], Vec3(0.5f));  // builders rely on +x coming first, from this corner
    EXPECT_EQ(box.uv[0], Vec2(0, 1));
}

TEST(Geo, PiecesAreTheWhole) {
    const Geo plane = Shapes::Plane(30, 30, 12, 12).RotateX(-M3::PI / 2);
    size_t corners = 0;
    float area = 0;
    for (const Geo& piece : plane.Squares(10)) {
        corners += piece.idx.size();
        EXPECT_EQ(BackwardTriangles(piece), 0);
        const Bounds bounds = Bounds::Around(piece.pos);
        area += bounds.size.x * bounds.size.z;
    }
    EXPECT_EQ(corners, plane.idx.size());
    EXPECT_NEAR(area, 900, 1);  // none reaches over another
}

TEST(Geo, MergesTransformedCopies) {
    Geo g, box = Shapes::Box(1, 1, 1);
    box.col.assign(box.V(), {1, 0, 0});
    g.Merge(box, Shapes::TRS(5, 0, 0, 1, 4, 1, 0, 0, 0.5f), {0, 1, 0});
    g.Merge(box, Shapes::TRS(-5, 0, 0), {0, 0, 1});
    EXPECT_EQ(BackwardTriangles(g), 0);
    EXPECT_EQ(g.idx[36], 24);
    EXPECT_EQ(g.col[0], Color(0, 1, 0));
    EXPECT_EQ(g.pos[24], Vec3(-4.5f, 0.5f, 0.5f));

    // A box pressed flat keeps the normals of its broad sides; the others have none.
    Geo flat = Shapes::Box(1, 1, 1).Transform(Shapes::TRS(0, 0, 0, 1, 0, 1));
    for (int i = 0; i < flat.V(); i++)
        EXPECT_EQ(flat.nrm[i], std::abs(Shapes::Box(1, 1, 1).nrm[i].y) * Shapes::Box(1, 1, 1).nrm[i]);
}

TEST(Geo, MeshLeavesOutIncompleteChannels) {
    Geo g = Shapes::Plane(2, 4);
    g.col.resize(3);
    g.uv1.resize(4, Vec4(7));
    MeshRef mesh = g.ToMesh("sheet");
    EXPECT_TRUE(mesh->Colors().empty());
    EXPECT_EQ(mesh->Uv1().size(), 4u);
    EXPECT_EQ(mesh->Submeshes()[0].indices.size(), 6u);
    EXPECT_EQ(mesh->bounds.size, Vec3(10000));
    EXPECT_EQ(Mats::RealBounds(mesh), (Bounds{Vec3(0), Vec3(2, 4, 0)}));
}
