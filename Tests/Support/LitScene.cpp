#include "Tests/Support/LitScene.h"

#include <array>
#include <cmath>
#include <string_view>
#include <vector>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"

namespace vantorel::test {

MeshRef BoxMesh(const Vec3& size) {
    std::vector<Vec3> positions, normals;
    std::vector<uint32_t> indices;
    for (int axis = 0; axis < 3; ++axis) {
        for (float side : {-1.0f, 1.0f}) {
            Vec3 normal(0), u(0), v(0);
            normal[axis] = side;
            u[(axis + 1) % 3] = side;
            v[(axis + 2) % 3] = 1;  // u x v = normal
            auto first = static_cast<uint32_t>(positions.size());
            for (Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
                positions.push_back((normal + u * corner.x + v * corner.y) * size * 0.5f);
                normals.push_back(normal);
            }
            for (uint32_t i : {0u, 1u, 2u, 0u, 2u, 3u}) indices.push_back(first + i);
        }
    }
    MeshRef mesh = Mesh::Make("box");
    mesh->SetPositions(positions);
    mesh->SetNormals(normals);
    mesh->SetIndices(indices);
    mesh->RecalculateBounds();
    return mesh;
}

namespace {

struct Record {
    Vec4 rows[3];
    Vec4 color;
    Vec4 extra;
};

Record MakeRecord(const Vec3& center, const Vec3& size, const Color& color) {
    return {{Vec4(size.x, 0, 0, center.x), Vec4(0, size.y, 0, center.y), Vec4(0, 0, size.z, center.z)}, color, {}};
}

// Letters of 5 by 7 squares, the top row first.
constexpr std::array<std::array<std::string_view, 7>, 4> LETTERS = {{
    {"11110", "10001", "10001", "11110", "10100", "10010", "10001"},  // R
    {"11111", "10000", "10000", "11110", "10000", "10000", "11111"},  // E
    {"01110", "10001", "10001", "11111", "10001", "10001", "10001"},  // A
    {"11110", "10001", "10001", "10001", "10001", "10001", "11110"},  // D
}};

MeshRef ArrowMesh() {
    const std::vector<Vec3> positions = {{-14, 0, -2}, {-14, 0, 2}, {4, 0, 2}, {4, 0, -2},
                                         {4, 0, -6},   {4, 0, 6},   {14, 0, 0}};
    const std::vector<Vec3> normals(positions.size(), Vec3(0, 1, 0));
    const std::vector<uint32_t> indices = {0, 1, 2, 0, 2, 3, 4, 5, 6};
    MeshRef mesh = Mesh::Make("arrow");
    mesh->SetPositions(positions);
    mesh->SetNormals(normals);
    mesh->SetIndices(indices);
    mesh->RecalculateBounds();
    return mesh;
}

void AddObject(const char* name, const MeshRef& mesh, const Vec3& position, const Color& color) {
    MaterialRef material = Material::Make(Shader::Find("Vantorel/Obj"), name);
    material->Set("_Color", color);
    Node& node = Node::Make(name);
    node.SetLocalPosition(position);
    node.Add<MeshRenderer>(mesh, material);
}

}  // namespace

LitScene& LitScene::Make() { return Node::Make("lit scene").Add<LitScene>(); }

LitScene::LitScene() {
    Node& sunNode = Node::Make("sun");
    sunNode.SetLocalRotation(LookRotation({-0.55f, -0.7f, 0.45f}, {0, 1, 0}));
    sun = &sunNode.Add<Light>();
    sun->color = {1, 0.945f, 0.847f};
    sun->intensity = 3;

    Node& eye = Node::Make("camera");
    eye.SetLocalPosition({0, 55, -105});
    eye.LookAt({0, 0, 5});
    camera = &eye.Add<Camera>();
    camera->far = 4000;
    camera->clear = {0.81f, 0.89f, 0.95f};

    AddObject("ground", BoxMesh({4000, 1, 4000}), {0, -0.5f, 0}, {0.30f, 0.32f, 0.22f});
    AddObject("square", BoxMesh({110, 0.1f, 90}), {0, 0.05f, 0}, {0.42f, 0.40f, 0.37f});
    AddObject("arrow", ArrowMesh(), {0, 0.2f, 26}, {0.7f, 0.05f, 0.03f});
    AddObject("tower", BoxMesh({8, 34, 8}), {38, 17, 22}, {0.55f, 0.5f, 0.42f});

    std::vector<Record> all;
    all.reserve(BOXES);
    for (size_t letter = 0; letter < LETTERS.size(); ++letter)
        for (size_t row = 0; row < 7; ++row)
            for (size_t column = 0; column < 5; ++column)
                if (LETTERS[letter][row][column] == '1')
                    all.push_back(MakeRecord(
                        {-34.5f + 3 * static_cast<float>(letter * 6 + column), 1, 4 - 3 * static_cast<float>(row)},
                        {2.8f, 2, 2.8f}, {0.02f, 0.11f, 0.35f}));

    // The town: blocks of houses with streets between them, higher towards the middle.
    const Color walls[] = {{0.55f, 0.42f, 0.30f},
                           {0.62f, 0.58f, 0.50f},
                           {0.40f, 0.24f, 0.17f},
                           {0.48f, 0.50f, 0.52f},
                           {0.68f, 0.62f, 0.48f}};
    uint32_t seed = 1;
    auto chance = [&seed] {
        seed = seed * 1664525u + 1013904223u;
        return static_cast<float>(seed >> 8) / 16777216.0f;
    };
    for (int i = 0; static_cast<int>(all.size()) < BOXES; ++i) {
        int x = i % 180 - 90, z = i / 180 - 30;
        if (x % 6 == 0 || z % 5 == 0) continue;
        Vec3 place(static_cast<float>(x) * 12, 0, static_cast<float>(z) * 12);
        if (std::abs(place.x) < 66 && place.z > -200 && place.z < 56) continue;
        float reach = std::exp(-glm::length(place - Vec3(0, 0, 350)) / 260);
        float a = chance(), b = chance(), c = chance();
        Vec3 size(8 + 3 * a, 5 + 7 * b + 110 * reach * c * c, 8 + 3 * b);
        all.push_back(MakeRecord(place + Vec3(0, size.y * 0.5f, 0), size, walls[static_cast<int>(c * 4.99f)]));
    }
    records = GpuBuffer::Make(BOXES, sizeof(Record));
    records->Write(0, BOXES, all.data());
    boxes.material = Material::Make(Shader::Find("Vantorel/Inst"), "boxes");
    boxes.bounds = {{0, 60, 900}, {2400, 130, 2600}};
    boxes.shadows = ShadowMode::On;
}

void LitScene::LateUpdate() {
    static const MeshRef box = BoxMesh(Vec3(1));
    Draw::Instances(boxes, box, records, BOXES);
}

}  // namespace vantorel::test
