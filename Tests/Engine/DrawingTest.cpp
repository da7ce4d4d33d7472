// The parts of drawing that need no graphics.
#include <gtest/gtest.h>

#include <array>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Draw/View.h"
#include "Engine/Material.h"
#include "Engine/Node.h"
#include "Engine/Scene.h"
#include "Engine/SkinnedRenderer.h"
#include "Engine/Texture.h"

using namespace vantorel;

TEST(Properties, KeepTheirValuesWhileOthersComeAndGo) {
    Material material(nullptr, "wall");
    const std::array<Vec4, 3> lights = {Vec4(1), Vec4(2), Vec4(3)};
    material.Set("_Rough", 0.5f);
    material.Set("_Lights", lights);
    material.Set("_MainTex", Texture::White());
    material.Set("_Color", Color(1, 2, 3, 4));
    material.Set("_Lights", Vec4(9));  // another size
    material.Remove("_Rough");
    material.Set("_Noise", Texture::Black());
    material.Remove("_MainTex");

    Material copy(material);
    copy.Set("_Color", Vec4(0));
    EXPECT_EQ(material.Vector("_Color"), Vec4(1, 2, 3, 4));
    EXPECT_EQ(material.Vector("_Lights"), Vec4(9));
    EXPECT_EQ(material.TextureOf("_Noise"), Texture::Black());
    EXPECT_FALSE(material.Has("_Rough") || material.Has("_MainTex"));
    EXPECT_EQ(copy.name, "wall");
}

TEST(View, SeesWhatIsInFront) {
    Node& node = Node::Make("camera");
    node.SetLocalPosition({10, 5, 0});
    node.SetLocalRotation(EulerDegrees(0, 90, 0));  // along +x
    Camera& camera = node.Add<Camera>();
    camera.aspect = 2;
    camera.far = 100;
    View view = View::Of(camera, 2);
    const std::pair<Vec3, bool> places[] = {
        {{50, 5, 0}, true},  {{0, 5, 0}, false},    {{120, 5, 0}, false},  // ahead, behind, beyond the end
        {{50, 5, 45}, true}, {{50, 5, -50}, false}, {{50, 31, 0}, false},  // to the sides, above
    };
    for (auto& [place, seen] : places) EXPECT_EQ(view.volume.Touches({place, Vec3(2)}), seen) << place.x << place.y;
    // Right of a viewer who looks along +x is -z.
    EXPECT_GT(camera.ToViewport({50, 5, -10}).x, 0.5f);
    EXPECT_NEAR(camera.ToViewport({50, 5, -10}).z, 40, 1e-4f);
    Vec3 met = node.Position() + camera.Ray({0.7f, 0.2f}) * 30.0f;
    EXPECT_LT(glm::distance(Vec2(camera.ToViewport(met)), Vec2(0.7f, 0.2f)), 1e-4f);

    // What lies straight ahead moves to the right; more is seen on the left.
    camera.center = {0.6f, 0};
    view = View::Of(camera, 2);
    EXPECT_NEAR(camera.ToViewport({50, 5, 0}).x, 0.8f, 1e-4f);
    const Vec4 clip = view.worldToClip * Vec4(50, 5, 0, 1);
    EXPECT_NEAR(clip.x / clip.w, 0.6f, 1e-4f);
    met = node.Position() + camera.Ray({0.1f, 0.2f}) * 30.0f;
    EXPECT_LT(glm::distance(Vec2(camera.ToViewport(met)), Vec2(0.1f, 0.2f)), 1e-4f);
    EXPECT_TRUE(view.volume.Touches({{50, 5, 70}, Vec3(2)}));
    EXPECT_FALSE(view.volume.Touches({{50, 5, -30}, Vec3(2)}));
    node.DestroyNow();
}

// Edges of shadows crawl unless the map moves by whole pixels and keeps its scale.
TEST(Cascade, StandsStillUnderAMovingCamera) {
    Node& node = Node::Make("camera");
    Camera& camera = node.Add<Camera>();
    const Vec3 toSun = glm::normalize(Vec3(0.4f, 0.8f, -0.3f)), stone(3, 1, 40);
    constexpr int resolution = 2048;
    Vec2 first(0);
    for (int step = 0; step < 20; ++step) {
        auto t = static_cast<float>(step);
        node.SetLocalPosition({t * 0.37f, 2 + t * 0.11f, t * 0.23f});
        node.SetLocalRotation(EulerDegrees(t * 0.7f, t * 1.3f, 0));
        Cascade cascade = Cascade::Around(View::Of(camera, 1.6f), 0.3f, 80, toSun, resolution);
        Vec2 pixel = Vec2(cascade.worldToMap * Vec4(stone, 1)) * static_cast<float>(resolution);
        if (step == 0) first = pixel;
        Vec2 moved = pixel - first;
        EXPECT_NEAR(moved.x, std::round(moved.x), 0.02f);
        EXPECT_NEAR(moved.y, std::round(moved.y), 0.02f);
        EXPECT_TRUE(cascade.volume.Touches({stone + toSun * 300.0f, Vec3(1)})) << "a tower towards the sun";
    }
    node.DestroyNow();
}

TEST(SkinnedRenderer, VerticesFollowTheirBones) {
    MeshRef mesh = Mesh::Make("arm");
    const Vec3 positions[] = {{0, 0, 0}, {2, 0, 0}, {1, 0, 0}}, normals[] = {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}};
    const BoneWeights weights[] = {{{0}, {1}}, {{1}, {1}}, {{0, 1}, {0.5f, 0.5f}}};
    const uint32_t indices[] = {0, 1, 2};
    mesh->SetPositions(positions);
    mesh->SetNormals(normals);
    mesh->SetWeights(weights);
    mesh->SetIndices(indices);

    Node& body = Node::Make("body");
    Node& shoulder = Node::Make("shoulder", &body);
    Node& elbow = Node::Make("elbow", &shoulder);
    elbow.SetLocalPosition({1, 0, 0});
    SkinnedRenderer& renderer = body.Add<SkinnedRenderer>(mesh, nullptr);
    renderer.bones = {&shoulder, &elbow};
    const Mat4 poses[] = {glm::inverse(shoulder.World()), glm::inverse(elbow.World())};
    mesh->SetBindPoses(poses);

    body.SetLocalPosition({100, 0, 0});
    elbow.SetLocalRotation(EulerDegrees(0, 0, 90));  // the forearm points up
    Mesh baked;
    renderer.Bake(baked);
    EXPECT_LT(glm::distance(baked.Positions()[0], Vec3(0, 0, 0)), 1e-5f);
    EXPECT_LT(glm::distance(baked.Positions()[1], Vec3(1, 1, 0)), 1e-5f);
    EXPECT_LT(glm::distance(baked.Normals()[1], Vec3(-1, 0, 0)), 1e-5f);
    EXPECT_LT(glm::distance(baked.Positions()[2], Vec3(1, 0, 0)), 1e-5f);
    body.DestroyNow();
}
