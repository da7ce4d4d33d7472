// What the post pass makes of the lit test scene, and where its shadows lie.
#include <gtest/gtest.h>

#include <cmath>
#include <optional>

#include "Engine/Globals.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/RenderSettings.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/LitScene.h"
#include "Tests/Support/PictureTest.h"

using namespace vantorel;

namespace {

class PostTest : public test::PictureTest {
protected:
    void SetUp() override {
        PictureTest::SetUp();
        if (IsSkipped()) return;
        VantPostFeature::Install();
        VantPostFeature::TiltAmount = 0;
        VantPostFeature::AO = false;
        game.emplace(test::GameDriver::Options{
            .width = 320, .height = 180, .scene = [this] { scene = &test::LitScene::Make(); }});
        game->Frame();
    }
    void TearDown() override {
        VantPostFeature::TiltAmount = 1;
        VantPostFeature::CanvasHeight = 390;
        VantPostFeature::AO = false;
        Globals::Set("_VantBloom", Vec4(0));
    }

    Image Take() {
        game->Frame();
        return game->Picture();
    }
    float Light(const Image& picture, const Vec3& world) const {
        Vec3 at = scene->camera->ToViewport(world);
        Image::Pixel p = picture.At(static_cast<int>(at.x * picture.width), static_cast<int>(at.y * picture.height));
        return (p[0] + p[1] + p[2]) / 765.0f;
    }

    std::optional<test::GameDriver> game;
    test::LitScene* scene = nullptr;
};

}  // namespace

TEST_F(PostTest, OcclusionDarkensTheFootOfATowerAlone) {
    scene->camera->GetNode().SetPosition({20, 16, -12});
    scene->camera->GetNode().LookAt({34, 3, 20});
    Image before = Take();
    VantPostFeature::AO = true;
    Image after = Take();
    const Vec3 foot(38, 0.1f, 17.3f), open(24, 0.1f, 15);
    EXPECT_LT(Light(after, foot), Light(before, foot) * 0.93f);
    EXPECT_NEAR(Light(after, open), Light(before, open), 0.012f);
}

TEST_F(PostTest, BrightThingsGlow) {
    MaterialRef lamp = Material::Make(Shader::Find("Vantorel/Unlit"));
    lamp->Set("_Color", Vec4(9, 8, 6, 1));
    Node& node = Node::Make("lamp");
    node.SetLocalPosition({-20, 4, 35});
    node.Add<MeshRenderer>(test::BoxMesh({6, 6, 6}), lamp);
    const Vec3 beside(-27, 4, 35), far(38, 0.1f, 45);
    Image before = Take();
    Globals::Set("_VantBloom", Vec4(0.8f, 0.6f, 0.85f, 0));
    Image after = Take();
    EXPECT_GT(Light(after, beside), Light(before, beside) + 0.05f);
    EXPECT_NEAR(Light(after, far), Light(before, far), 0.02f);
}

TEST_F(PostTest, TheMiniatureIsSharpInTheMiddleOnly) {
    auto detail = [](const Image& picture, float height) {
        int y = static_cast<int>(height * picture.height), sum = 0;
        for (int x = 1; x < picture.width; x++) sum += std::abs(picture.At(x, y)[1] - picture.At(x - 1, y)[1]);
        return sum;
    };
    VantPostFeature::CanvasHeight = 80;  // so that so small a picture blurs as much as a large one
    Image sharp = Take();
    VantPostFeature::TiltAmount = 1;
    Image tilted = Take();
    EXPECT_GT(detail(tilted, 0.52f), detail(sharp, 0.52f) * 9 / 10);
    EXPECT_LT(detail(tilted, 0.75f), detail(sharp, 0.75f) * 7 / 10);
}

TEST_F(PostTest, AnySizeWillDo) {
    VantPostFeature::AO = true;
    Globals::Set("_VantBloom", Vec4(0.8f, 0.6f, 0.85f, 0));
    for (auto [width, height] : {std::pair(9, 9), {1, 7}, {0, 0}, {321, 5}, {64, 36}}) {
        game->Resize(width, height);
        game->Frame();
    }
    Image picture = Take();
    EXPECT_GT(Light(picture, {-20, 0.1f, 35}), 0.1f);
}

// A shadow's edge must not crawl over the ground when the camera moves.
TEST_F(PostTest, ShadowEdgesKeepTheirPlace) {
    game->Resize(320, 320);
    Camera& camera = *scene->camera;
    camera.fieldOfView = 14;
    // Along this line the tower's shadow ends.
    auto edge = [&](const Vec3& moved) {
        camera.GetNode().SetPosition(Vec3(33, 60, 33) + moved);
        camera.GetNode().LookAt(Vec3(33, 0, 33.01f) + moved);
        Image picture = Take();
        float dark = 9, bright = 0, previous = -1;
        for (float x = 29; x < 37; x += 0.02f) {
            float light = Light(picture, {x, 0.1f, 33});
            dark = std::min(dark, light), bright = std::max(bright, light);
        }
        EXPECT_GT(bright, dark * 1.3f);
        for (float x = 29; x < 37; x += 0.02f) {
            float light = Light(picture, {x, 0.1f, 33});
            if (previous >= 0 && (light - (dark + bright) / 2) * (previous - (dark + bright) / 2) < 0) return x;
            previous = light;
        }
        ADD_FAILURE() << "no edge";
        return 0.0f;
    };
    const float texel = 2 * RenderSettings::shadowDistance / RenderSettings::shadowResolution;
    const float at = edge(Vec3(0));
    for (const Vec3& moved : {Vec3(1, 0, 0), Vec3(0, 0, 1), Vec3(0.37f, 0, -0.61f), Vec3(-1, 0.5f, 0.3f)})
        EXPECT_NEAR(edge(moved), at, texel) << moved.x << " " << moved.z;
}
