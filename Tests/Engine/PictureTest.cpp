// What the renderer draws, looked at from a player's side.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <fstream>
#include <regex>

#include "Engine/Draw.h"
#include "Engine/Draw/Program.h"
#include "Engine/FlatPass.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Picture.h"
#include "Engine/PostPass.h"
#include "Engine/Readback.h"
#include "Engine/RenderSettings.h"
#include "Engine/Renderer.h"
#include "Engine/Resources.h"
#include "Engine/SkinnedRenderer.h"
#include "Tests/Support/Folders.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/LitScene.h"
#include "Tests/Support/PictureTest.h"

using namespace vantorel;
using test::GameDriver;
using test::LitScene;
using test::PictureTest;

namespace {

struct Seen {
    // As stored in the picture, from 0 to 1, which isn't linear light.
    float r, g, b;
    // From 0 for black to 3 for white; good for comparing brightness whatever the hue.
    float Light() const { return r + g + b; }
};

// The colour that the picture shows where a point of the world is.
Seen Look(const Image& picture, const Camera& camera, const Vec3& world) {
    Vec3 at = camera.ToViewport(world);
    EXPECT_TRUE(at.x > 0 && at.x < 1 && at.y > 0 && at.y < 1 && at.z > 0) << "out of the picture";
    // A viewport x of 0.5 in a picture 640 wide is column 320. The rows aren't turned over, so
    // ToViewport and At have to count from the same side.
    Image::Pixel pixel = picture.At(static_cast<int>(at.x * static_cast<float>(picture.width)),
                                    static_cast<int>(at.y * static_cast<float>(picture.height)));
    return {pixel[0] / 255.0f, pixel[1] / 255.0f, pixel[2] / 255.0f};
}

Camera& AddCamera(const Vec3& from, const Vec3& to) {
    Node& node = Node::Make("camera");
    node.SetLocalPosition(from);
    // The position has to be set first, as the direction to the target depends on it.
    node.LookAt(to);
    return node.Add<Camera>();
}

// A box that shines in its own colour.
MeshRenderer& AddBox(const Vec3& center, const Vec3& size, const Color& color) {
    // Each box gets a material of its own, so a test can recolour one without touching the others,
    // and no light changes what Look finds.
    MaterialRef material = Material::Make(Shader::Find("Vantorel/Unlit"));
    material->Set("_Color", color);
    material->Set("_ZWrite", 1);
    // Drawn as a solid thing; tests of blending move it to 3000 and stop it from writing depth.
    material->queue = 2000;
    Node& node = Node::Make("box");
    node.SetLocalPosition(center);
    return node.Add<MeshRenderer>(test::BoxMesh(size), material);
}

constexpr Color RED(1, 0, 0), GREEN(0, 1, 0), BLUE(0, 0, 1);

// Ratios and not fixed values, so that shading may darken a colour without failing a test. Black
// is none of the three, as 0 isn't greater than 0.
bool IsRed(const Seen& c) { return c.r > 2 * c.g && c.r > 2 * c.b; }
bool IsGreen(const Seen& c) { return c.g > 2 * c.r && c.g > 2 * c.b; }
// Looser than the other two: a blue that has a good deal of green, such as (0.2, 0.5, 0.65), still
// counts.
bool IsBlue(const Seen& c) { return c.b > 1.5f * c.r && c.b > 1.2f * c.g; }

}  // namespace

TEST_F(PictureTest, TheLitSceneIsTheRightWayRoundAndLitFromTheSunsSide) {
    LitScene* scene = nullptr;
    GameDriver game({.width = 640, .height = 360, .scene = [&] { scene = &LitScene::Make(); }});
    game.Frame();
    Image picture = game.Picture();
    const Camera& camera = *scene->camera;

    // The arrow: its shaft on the left, the wide head on the right.
    EXPECT_LT(camera.ToViewport({-10, 0, 26}).x, camera.ToViewport({10, 0, 26}).x);
    EXPECT_TRUE(IsRed(Look(picture, camera, {-10, 0.2f, 26})));
    EXPECT_TRUE(IsRed(Look(picture, camera, {5, 0.2f, 29.5f})));
    // Same depth as the head but on the shaft's side: there the arrow is too narrow to be met. A
    // picture mirrored left to right would exchange this with the check before.
    EXPECT_FALSE(IsRed(Look(picture, camera, {-10, 0.2f, 29.5f})));
    // The word's first letter, an R: in that row a stem on the left and nothing on the right.
    EXPECT_TRUE(IsBlue(Look(picture, camera, {-34.5f, 2, -8})));
    EXPECT_FALSE(IsBlue(Look(picture, camera, {-22.5f, 2, -8})));
    // The tower: its front sees the sun; its shadow falls to the left and away from the viewer.
    float sunny = Look(picture, camera, {-30, 0.1f, 38}).Light(), shady = Look(picture, camera, {28, 0.1f, 30}).Light();
    EXPECT_GT(sunny, shady * 1.3f);
    // The tower's front has to be brighter than the ground in its shadow, so light from the wrong
    // side would fail here.
    EXPECT_GT(Look(picture, camera, {38, 20, 18}).Light(), shady);
}

TEST_F(PictureTest, LayersTwoCentimetresApartStayApartFarAway) {
    Camera* camera = nullptr;
    GameDriver game({.width = 640, .height = 360, .scene = [&] {
                         camera = &AddCamera({0, 40, 0}, {0, 0, 500});
                         camera->fieldOfView = 20;
                         camera->near = 0.3f;
                         camera->far = 4000;
                         AddBox({0, -0.5f, 0}, {4000, 1, 4000}, GREEN);
                         for (float z : {200.0f, 400.0f, 600.0f, 800.0f}) {
                             // Centred at height 0 and 0.04 high, it has its top at 0.02; the blue
                             // one's is at 0.04 and the ground's at 0. These are the heights that
                             // the checks below look at.
                             AddBox({0, 0, z}, {500, 0.04f, 60}, RED);
                             AddBox({100, 0, z}, {200, 0.08f, 60}, BLUE);
                         }
                     }});
    game.Frame();
    Image picture = game.Picture();
    for (float z : {200.0f, 400.0f, 600.0f, 800.0f}) {
        for (float x = -30; x < 0; x += 1.7f)
            EXPECT_TRUE(IsRed(Look(picture, *camera, {x, 0.02f, z}))) << x << " " << z;
        // The blue box begins at x = 0, so left of that red is on top and right of it blue.
        // Starting at 2 keeps clear of the edge. Many points are looked at, since layers that
        // fight over the depth show as stripes.
        for (float x = 2; x < 30; x += 1.7f)
            EXPECT_TRUE(IsBlue(Look(picture, *camera, {x, 0.04f, z}))) << x << " " << z;
    }
    // Between the strips, which end at 430 and begin at 570, the bare ground shows.
    EXPECT_TRUE(IsGreen(Look(picture, *camera, {0, 0, 500})));
}

TEST_F(PictureTest, TransparentThingsAreBlendedFromBackToFront) {
    Camera* camera = nullptr;
    GameDriver game(
        {.width = 64, .height = 64, .scene = [&] {
             camera = &AddCamera({0, 0, -10}, {0, 0, 0});
             camera->clear = {0, 0, 0};
             // The nearer one was made first.
             for (auto [z, color] : {std::pair(0.0f, Color(1, 0, 0, 0.5f)), std::pair(5.0f, Color(0, 0, 1))}) {
                 // The near box is half transparent and the far one solid, so the right result
                 // needs the far one drawn first, against the order of making.
                 MeshRenderer& box = AddBox({0, 0, z}, {4, 4, 0.1f}, color);
                 box.material->queue = 3000;
                 box.material->Set("_ZWrite", 0);
                 // Each box may count just once: if both its front and its back were blended, the
                 // red would come to 0.75 instead of 0.5.
                 box.material->Set("_Cull", 2);
             }
         }});
    game.Frame();
    Seen middle = Look(game.Picture(), *camera, {0, 0, 0});
    // Half of each, in linear light: 188 of 255.
    EXPECT_NEAR(middle.r, 0.737f, 0.01f);
    EXPECT_NEAR(middle.b, 0.737f, 0.01f);
}

// Where the processor draws, a batch is cut down to what is in sight: nothing that shows may go with the rest.
TEST_F(PictureTest, ABatchShowsAllOfItThatIsInSight) {
    struct Batch : Behaviour {
        MaterialRef material = Material::Make(Shader::Find("Vantorel/Inst"));
        MeshRef mesh = test::BoxMesh(Vec3(1));
        // A record is five Vec4 of 16 bytes: three rows of a matrix, the colour, and one that
        // stays zero here.
        GpuBufferRef records = GpuBuffer::Make(6, 80);
        Batch() {
            // A single triangle, in place of the box's twelve where an instance is small in the
            // picture.
            mesh->small = Mesh::Make("small");
            mesh->small->SetPositions(std::array{Vec3(0), Vec3(0, 1, 0), Vec3(1, 0, 0)});
            mesh->small->SetIndices(std::array{0u, 1u, 2u});
            material->Set("_Emis", 1);
            const auto write = [&](int i, const Vec3& at, const Vec3& size, const Vec4& color) {
                // Rows of a matrix without rotation: the size on the diagonal, the place in the
                // last column.
                const Vec4 record[] = {
                    {size.x, 0, 0, at.x}, {0, size.y, 0, at.y}, {0, 0, size.z, at.z}, color, Vec4(0)};
                records->Write(i, 1, record);
            };
            write(0, {0, 0, 20}, Vec3(4), {0, 0, 1, 1});  // hidden by the next
            write(1, {0, 0, 0}, Vec3(4), {1, 0, 0, 1});
            write(2, {0, 0, -30}, Vec3(4), {0, 0, 1, 1});     // behind the camera
            write(3, {56, 0, 0}, {100, 2, 2}, {0, 1, 0, 1});  // its middle is out of the picture
            write(4, {0, 0, 300}, Vec3(4), {0, 0, 1, 1});     // small
        }
        void LateUpdate() override {
            // The bounds span all the records, the one 300 metres away included, so that the batch
            // isn't dropped as a whole because of its middle.
            Draw::Instances({.material = material, .bounds = {Vec3(0), Vec3(1000)}}, mesh, records, 6);
        }
    };
    Camera* camera = nullptr;
    GameDriver game({.width = 64, .height = 64, .scene = [&] {
                         camera = &AddCamera({0, 0, -15}, {0, 0, 0});
                         Node::Make("batch").Add<Batch>();
                     }});
    game.Frame();
    // The front of record 1, which reaches from -2 to 2. Blue here would mean that a hidden, far
    // or rearward box came through.
    EXPECT_TRUE(IsRed(Look(game.Picture(), *camera, {0, 0, -2})));
    // Record 3 reaches from 56 - 50 = 6 to 106, so just its left end is in the picture. Judging
    // instances by their centres would lose it.
    EXPECT_TRUE(IsGreen(Look(game.Picture(), *camera, {7, 0, -1})));
    // Six whole boxes are 72 triangles. Where the processor draws, leaving out instances and using
    // the small mesh must bring that to 48 or fewer.
    EXPECT_EQ(Renderer::Last().triangles > 12 * 4, !Renderer::Software());
}

// A camera rendered in mid-frame shows the last frame's draws until this frame's are complete; the frame itself loses
// nothing by it.
TEST_F(PictureTest, ACameraCanBeRenderedAtOnce) {
    struct Painter : Behaviour {
        Camera* camera = nullptr;
        DrawParams params;
        MeshRef box = test::BoxMesh(Vec3(4));
        // The two targets differ in format, 8 bits and half floats, and the colours have to be
        // right in both.
        TextureRef before = Texture::Target("before", 32, 32, TextureFormat::Srgb8);
        TextureRef after = Texture::Target("after", 32, 32, TextureFormat::Rgba16F);
        bool late = false;
        void Update() override {
            // Nothing of this frame has been drawn yet, so this must show the red box of the frame
            // before.
            if (late) Renderer::Render(*camera, before);
            // A new material in each frame leaves the red one of the last frame's draw as it was;
            // recolouring that one could change a draw that is still to be shown.
            params.material = Material::Make(Shader::Find("Vantorel/Unlit"));
            params.material->Set("_Color", late ? GREEN : RED);
            params.bounds = {{0, 0, 0}, {4, 4, 4}};
            Draw::Single(params, box);
            // Declares this frame's draws complete. From here on a render in mid-frame shows them,
            // which is why the second one comes after it.
            Draw::Finished();
            if (late) Renderer::Render(*camera, after);
        }
    };
    Painter* painter = nullptr;
    GameDriver game({.width = 64, .height = 32, .scene = [&] {
                         Camera& camera = AddCamera({0, 0, -10}, {0, 0, 0});
                         painter = &Node::Make("painter").Add<Painter>();
                         painter->camera = &camera;
                     }});
    // The first frame leaves a red draw behind, for the second to find.
    game.Frame();
    painter->late = true;
    game.Frame();
    auto middle = [&](const Image& picture) { return Look(picture, *painter->camera, {0, 0, 0}); };
    EXPECT_TRUE(IsRed(middle(TakePicture(painter->before))));
    EXPECT_TRUE(IsGreen(middle(TakePicture(painter->after))));
    EXPECT_TRUE(IsGreen(middle(game.Picture())));
}

TEST_F(PictureTest, ThePictureOfTheSceneCanStay) {
    Camera* camera = nullptr;
    MeshRenderer* box = nullptr;
    GameDriver game({.width = 64, .height = 32, .scene = [&] {
                         camera = &AddCamera({0, 0, -10}, {0, 0, 0});
                         box = &AddBox({0, 0, 0}, Vec3(4), RED);
                     }});
    auto seen = [&](Scenery scenery, const Color& color) {
        RenderSettings::scenery = scenery;
        box->material->Set("_Color", color);
        game.Frame();
        return Look(game.Picture(), *camera, {0, 0, 0});
    };
    // There is no picture to keep yet, so the first Still has to draw one.
    EXPECT_TRUE(IsRed(seen(Scenery::Still, RED)));
    // The box is green by now, but the kept picture still shows it red.
    EXPECT_TRUE(IsRed(seen(Scenery::Still, GREEN)));
    EXPECT_TRUE(IsGreen(seen(Scenery::Renewed, GREEN)));
    // What stays is the picture that Renewed made, not the first one.
    EXPECT_TRUE(IsGreen(seen(Scenery::Still, BLUE)));
    // Hidden shows nothing of the scene, whatever was kept before.
    EXPECT_EQ(seen(Scenery::Hidden, BLUE).Light(), 0);
    EXPECT_TRUE(IsBlue(seen(Scenery::Live, BLUE)));
}

TEST_F(PictureTest, NewThingsAreDrawnOneByOneOutOfSight) {
    Camera* camera = nullptr;
    GameDriver game({.width = 64, .height = 32, .scene = [&] {
                         camera = &AddCamera({0, 0, -10}, {0, 0, 0});
                         AddBox({0, 0, 0}, Vec3(4), RED);
                         AddBox({0, 0, 4}, Vec3(4), GREEN);
                         AddBox({0, 0, -90}, Vec3(4), BLUE);
                     }});
    // With a budget of 0 each call still gets one new thing done. Two boxes are in sight, so the
    // first call answers that some are left and the second that all are ready.
    EXPECT_FALSE(Renderer::Prepare(*camera, false, 0));
    EXPECT_TRUE(Renderer::Prepare(*camera, false, 0));
    // The box behind the camera counts only when things out of sight are asked for; here it is the
    // last one left.
    EXPECT_TRUE(Renderer::Prepare(*camera, true, 0)) << "the one behind the camera";
    AddBox({0, 0, 8}, Vec3(4), RED);
    AddBox({0, 0, 9}, Vec3(4), RED);
    // Two new boxes in a single call: a larger budget lets it go on after the first.
    EXPECT_TRUE(Renderer::Prepare(*camera, true, 1000));
}

TEST_F(PictureTest, PassesSeeThePictureAndItsDepth) {
    test::TempFolder folder;
    // The shader has to be on disk before its folder is added and the shader looked up. The stream
    // below is a temporary, so the file is closed at the end of its statement.
    std::filesystem::create_directories(folder.path / "Shaders");
    // Red where something stands within 8 metres; the picture's blue elsewhere.
    std::ofstream(folder.path / "Shaders/TestPass.glsl") << R"(#include "Common.glsl"
#ifdef FRAGMENT
uniform highp sampler2D _Picture, _Depth;
void main() {
    bool close = LinearDepth(texture(_Depth, screenUv).r) < 8.0;
    fragment = close ? vec4(1.0, 0.0, 0.0, 1.0) : vec4(0.0, 0.0, texture(_Picture, screenUv).b, 1.0);
}
#endif
)";
    Resources::AddFolder(folder.path);
    // The pass reads the depth with a plain sampler2D, which can't read a texture of several
    // samples. So frame.Depth() has to hand out a resolved one.
    RenderSettings::samples = 4;
    Camera* camera = nullptr;
    GameDriver game({.width = 64, .height = 64, .scene = [&] {
                         camera = &AddCamera({0, 0, -10}, {0, 0, 0});
                         // Its front is 6.95 metres from the camera, within the shader's 8, so the
                         // pass paints it red. The blue box is 8.95 metres away and keeps its
                         // colour.
                         AddBox({-2, 0, -3}, {3, 3, 0.1f}, GREEN);
                         AddBox({2, 0, -1}, {3, 3, 0.1f}, BLUE);
                     }});
    Material material(Shader::Find("Vantorel/TestPass"));
    Subscription pass = PostPass::Add(0, [&](PostFrame& frame) {
        Properties values;
        values.Set("_Picture", frame.color);
        values.Set("_Depth", frame.Depth());
        // A target of its own, since a pass can't read the picture and draw into it at the same
        // time.
        TextureRef result = frame.Transient("result", frame.width, frame.height, TextureFormat::Rgba16F);
        frame.Draw(material, 0, result, values);
        // Hands the result on: what follows works with this texture instead of the one that came
        // in.
        frame.color = result;
    });
    game.Frame();
    EXPECT_TRUE(IsRed(Look(game.Picture(), *camera, {-2, 0, -3})));
    EXPECT_TRUE(IsBlue(Look(game.Picture(), *camera, {2, 0, -1})));
    // Giving up the subscription ends the pass, so the next frame shows the green box as it is.
    pass.Reset();
    game.Frame();
    EXPECT_TRUE(IsGreen(Look(game.Picture(), *camera, {-2, 0, -3})));
}

TEST_F(PictureTest, TheInterfaceIsDrawnOnTopInPixels) {
    GameDriver game({.width = 40, .height = 20, .scene = [] { AddCamera({0, 0, 0}, {0, 0, 1}).clear = {0, 0, 0}; }});
    MeshRef square = Mesh::Make("square");
    square->SetPositions(std::array{Vec3(0), Vec3(1, 0, 0), Vec3(0, 1, 0), Vec3(1, 1, 0)});
    // Two triangles that share the edge between corners 1 and 2.
    square->SetIndices(std::array{0u, 1u, 2u, 2u, 1u, 3u});
    Material white(Shader::Find("Vantorel/Unlit")), half(white);
    // A copy of the white material, made before this line, so the change doesn't reach the
    // original.
    half.Set("_Color", Color(1, 1, 1, 0.5f));
    auto box = [](float x, float y, float width, float height) {
        // Stretches the unit square to a rectangle in pixels with its corner at x, y.
        return TRS({x, y, 0}, Quat(1, 0, 0, 0), {width, height, 1});
    };
    // The lambda refers to local materials and the mesh, so the subscription has to end before
    // they do; it does, being declared after them.
    Subscription interface = Renderer::DrawInterface.Subscribe([&](const TextureRef& picture) {
        FlatPass pass(picture);
        pass.Draw(square, half, nullptr, box(0, 0, 10, 10));
        // Lets through columns 10 to 14, so of the bar 40 pixels wide just five columns remain.
        pass.Clip(PixelRect{10, 0, 5, 20});
        pass.Draw(square, white, nullptr, box(0, 0, 40, 5));
        pass.Clip({});
    });
    game.Frame();
    Image picture = game.Picture();
    const std::tuple<int, int, int> pixels[] = {
        {5, 5, 188}, {12, 2, 255}, {9, 12, 0}, {17, 2, 0}  // half in linear light; the clip
    };
    // The pixel at (9, 12) lies outside both shapes, and (17, 2) lies in the bar but outside the
    // clip, so both stay black.
    for (auto [x, y, value] : pixels) EXPECT_NEAR(picture.At(x, y)[0], value, 1) << x << " " << y;
}

TEST_F(PictureTest, AnswersFromTheGraphicsCardComeInOrder) {
    test::TempFolder folder;
    std::filesystem::create_directories(folder.path / "Shaders");
    std::ofstream(folder.path / "Shaders/TestCount.glsl") << R"(layout(local_size_x = 4) in;
layout(std430, binding = 0) buffer Out { uint result[]; };
uniform vec4 _Factor;
void main() { result[gl_GlobalInvocationID.x] = gl_GlobalInvocationID.x * uint(_Factor.x); }
)";
    Resources::AddFolder(folder.path);
    GameDriver game({.width = 16, .height = 16, .scene = [] { AddCamera({0, 0, 0}, {0, 0, 1}).clear = {0, 0.4f, 1}; }});
    Material count(Shader::Find("Vantorel/TestCount"));
    GpuBufferRef numbers = GpuBuffer::Make(8, 4);
    Properties values;
    std::vector<uint32_t> answers;
    for (int factor : {3, 5}) {
        values.Set("_Factor", static_cast<float>(factor));
        // Two groups of four fill the eight numbers, each with its index times the factor.
        Compute::Dispatch(count, values, {numbers}, 2, 1, 1);
        // Both rounds write into the same buffer, so each request has to get the contents as they
        // were at its place in the order, not what the next dispatch leaves.
        Readback::Request(numbers, [&](std::span<const uint8_t> bytes) {
            ASSERT_EQ(bytes.size(), 32u);
            uint32_t last = 0;
            // The last of eight numbers of 4 bytes, index 7: 21 in the first round and 35 in the
            // second.
            std::memcpy(&last, bytes.data() + 28, 4);
            answers.push_back(last);
        });
    }
    // A frame has to be drawn before there is a picture to ask for.
    game.Frame();
    Readback::Request(Renderer::Picture(), [&](std::span<const uint8_t> bytes) {
        ASSERT_EQ(bytes.size(), 16u * 16 * 4);
        // The green of the first pixel: 0.4 of 255 is 102.
        answers.push_back(bytes[1]);
    });
    // Answers come in later frames, so the game runs on until all three are there. The lambdas
    // write to the local vector, which has to exist until then.
    EXPECT_TRUE(game.Until([&] { return answers.size() == 3; }, 5));
    EXPECT_EQ(answers, (std::vector<uint32_t>{21, 35, 102}));
}

TEST_F(PictureTest, MissingAndBrokenShadersGiveOneLineAndTheGameGoesOn) {
    test::TempFolder folder;
    std::filesystem::create_directories(folder.path / "Shaders");
    std::ofstream(folder.path / "Shaders/TestBroken.glsl")
        << "#pragma keywords _FLAT\n#include \"Common.glsl\"\n#ifdef VERTEX\nvoid main() { gl_Position = nowhere; }\n"
           "#endif\n#ifdef FRAGMENT\nvoid main() {}\n#endif\n";
    Resources::AddFolder(folder.path);
    testing::internal::CaptureStderr();
    EXPECT_EQ(Shader::Find("Vantorel/NoSuch"), nullptr);
    // Asking again gives null again but no second line in the log.
    EXPECT_EQ(Shader::Find("Vantorel/NoSuch"), nullptr);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Missing shader Vantorel/NoSuch\n");

    Camera* camera = nullptr;
    GameDriver game({.width = 64, .height = 64, .scene = [&] {
                         camera = &AddCamera({0, 0, -10}, {0, 0, 0});
                         AddBox({0, 0, 0}, {2, 2, 2}, GREEN);
                         // This box and the broken one stand between the camera and the green one.
                         // If either were drawn in some substitute colour, it would cover the
                         // green.
                         AddBox({0, 0, -3}, {2, 2, 2}, RED).material = Material::Make(Shader::Find("Vantorel/NoSuch"));
                         MeshRenderer& broken = AddBox({0, 0, -3}, {2, 2, 2}, RED);
                         broken.material = Material::Make(Shader::Find("Vantorel/TestBroken"));
                         broken.material->Keyword("_FLAT");
                         broken.shadows = ShadowMode::Off;
                     }});
    testing::internal::CaptureStderr();
    game.Frames(3);
    std::string log = testing::internal::GetCapturedStderr();
    // The mistake is in the fourth line of the file as written above; what Common.glsl brings in
    // must not shift the count.
    EXPECT_THAT(log, testing::HasSubstr("TestBroken.glsl:4"));
    // The message has to name the keywords, as a fault may show in just one variant.
    EXPECT_THAT(log, testing::HasSubstr("_FLAT"));
    // First and last find are at the same place, so three frames gave a single report, not one
    // each.
    EXPECT_EQ(log.find("[shader]"), log.rfind("[shader]")) << log;
    // The front of the green box, seen through the place of the two that can't be drawn.
    EXPECT_TRUE(IsGreen(Look(game.Picture(), *camera, {0, 0, -1})));
}

TEST_F(PictureTest, QuadsFaceTheCameraAndSkinFollowsItsBones) {
    test::TempFolder folder;
    std::filesystem::create_directories(folder.path / "Shaders");
    std::ofstream(folder.path / "Shaders/TestQuads.glsl") << R"(#include "Common.glsl"
LINK vec4 color;
#ifdef VERTEX
void main() {
    color = inst1;
    gl_Position = ToClip(inst0.xyz + mat3(_CameraToWorld) * vec3(QuadCorner() * inst0.w * 0.5, 0.0));
}
#endif
#ifdef FRAGMENT
void main() { fragment = color; }
#endif
)";
    Resources::AddFolder(folder.path);
    struct Sparks : Behaviour {
        DrawParams params{.material = Material::Make(Shader::Find("Vantorel/TestQuads")), .bounds = {{}, Vec3(50)}};
        // A record is two Vec4: place and size, then colour. The shader reads them as inst0 and
        // inst1.
        GpuBufferRef records = GpuBuffer::Make(4, 32);
        void LateUpdate() override { Draw::Quads(params, records, 2); }
    };
    Camera* camera = nullptr;
    GameDriver game({.width = 96, .height = 96, .scene = [&] {
                         // A view along the diagonal: quads that lay along the world's axes would
                         // look skewed and miss the corners checked below.
                         camera = &AddCamera({-7, 7, -7}, {0, 0, 0});
                         const Vec4 sparks[] = {{-2, 0, 2, 2}, {1, 0, 0, 1}, {2, 0, -2, 2}, {0, 0, 1, 1}};
                         Node::Make("sparks").Add<Sparks>().records->Write(0, 2, sparks);
                         // A slab that its only bone carries upwards.
                         MeshRenderer& pattern = AddBox({0, 0, 0}, {2, 0.2f, 2}, GREEN);
                         Node& bone = Node::Make("bone", &pattern.GetNode());
                         // Shares mesh and material with the plain renderer, which is switched off
                         // below, so that a slab in the picture can come from the skin alone.
                         auto& skin = pattern.GetNode().Add<SkinnedRenderer>(pattern.mesh, pattern.material);
                         // With an identity as bind pose the vertices move by just what the bone
                         // does, here 3 metres upwards.
                         skin.mesh->SetBindPoses(std::array{Mat4(1)});
                         skin.bones = {&bone};
                         bone.SetLocalPosition({0, 3, 0});
                         pattern.SetEnabled(false);
                     }});
    game.Frame();
    Image picture = game.Picture();
    const Vec3 right = camera->GetNode().Right(), up = camera->GetNode().Up();
    for (float x : {-0.8f, 0.8f})
        for (float y : {-0.8f, 0.8f}) {
            // The quad reaches 1 metre from its middle, so 0.8 along the camera's right and up is
            // close to each corner.
            EXPECT_TRUE(IsRed(Look(picture, *camera, Vec3(-2, 0, 2) + right * x + up * y)));
            EXPECT_TRUE(IsBlue(Look(picture, *camera, Vec3(2, 0, -2) + right * x + up * y)));
        }
    EXPECT_TRUE(IsGreen(Look(picture, *camera, {0, 3, 0})));
    // A slab left at its old place would mean that the bone was ignored.
    EXPECT_FALSE(IsGreen(Look(picture, *camera, {0, 0, 0})));
}

// GLSL leaves open what a smoothstep does whose second edge is the lower one: other drivers draw other pictures.
TEST(Shaders, SmoothstepsRise) {
    // Finds calls whose first two arguments are plain numbers; edges given by variables or
    // expressions are passed over.
    const std::regex edges(R"(smoothstep\((-?[0-9.]+), (-?[0-9.]+),)");
    for (const std::string& file : Resources::In("Shaders")) {
        // Kept in a variable because the matches point into this string while the loop runs.
        const std::string text = Resources::Text(file).value_or("");
        for (std::sregex_iterator found(text.begin(), text.end(), edges), end; found != end; ++found)
            EXPECT_LT(std::stof((*found)[1]), std::stof((*found)[2])) << file << ": " << found->str();
    }
}

// Whoever writes a shader sees here at once whether all its variants compile, for pictures and for shadows.
TEST_F(PictureTest, EveryVariantOfEveryShaderCompiles) {
    MeshRef nothing = Mesh::Make("nothing");  // shaders are compiled for it all the same
    nothing->SetIndices({});
    int variants = 0;
    std::vector<ShaderRef> computing;
    GameDriver game({.width = 32, .height = 32, .scene = [&] {
                         AddCamera({0, 0, -10}, {0, 0, 0});
                         // A light, so that the shadows are drawn as well.
                         Node::Make("sun").Add<Light>();
                         for (const std::string& file : Resources::In("Shaders")) {
                             const std::string text = Resources::Text(file).value_or("");  // of other tests: gone
                             // Leaves out files that contain PASS and those without a main, which
                             // can't be compiled by themselves.
                             if (text.find("PASS") != text.npos || text.find("void main") == text.npos) continue;
                             ShaderRef shader = Shader::Find(std::filesystem::path(file).stem().string());
                             // Compute shaders have no mesh to be drawn with; they are set aside
                             // and dispatched after the frame.
                             if (text.find("local_size") != text.npos) {
                                 computing.push_back(shader);
                                 continue;
                             }
                             // Each keyword alone, all, and none.
                             for (size_t i = 0; i < shader->keywords.size() + 2; ++i) {
                                 MeshRenderer& box = AddBox({0, 0, 0}, {1, 1, 1}, RED);
                                 box.mesh = nothing;
                                 box.material = Material::Make(shader);
                                 // With two keywords this makes four boxes: the first alone, the
                                 // second alone, both when i is 2, none when i is 3.
                                 for (size_t k = 0; k < shader->keywords.size(); ++k)
                                     box.material->Keyword(shader->keywords[k], k == i || i == shader->keywords.size());
                                 ++variants;
                             }
                         }
                     }});
    testing::internal::CaptureStderr();
    game.Frame();
    // Zero groups compute nothing, but the shader has to be compiled for the call.
    for (const ShaderRef& shader : computing) Compute::Dispatch(Material(shader), {}, {}, 0, 0, 0);
    // Once more as for a game that the processor draws.
    Program::Forget();
    RenderSettings::mostSamples = 1;
    // The compiled programs were dropped above, so this frame builds all of them again under the
    // changed setting.
    game.Frame();
    // The setting is shared by the whole program and has to be put back for the tests that follow.
    RenderSettings::mostSamples = 4;
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    // Without this the test would also pass if no shader had been found.
    EXPECT_GT(variants, 10);
}
