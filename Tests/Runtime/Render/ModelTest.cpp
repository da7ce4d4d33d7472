#include "Runtime/Render/Model.h"

#include <gtest/gtest.h>

using namespace vantorel;

TEST(Model, ComesBackFromItsFileOrNotAtAll) {
    Model model;
    model.mesh = Mesh::Make("wedge");
    model.mesh->SetPositions(std::vector<Vec3>{{0, 0, 0}, {1, 0, 0}, {0, 2, 0}});
    model.mesh->SetUv1(std::vector<Vec4>(3, Vec4(1, 2, 3, 4)));
    BoneWeights whole;
    whole.bones[0] = 1;
    whole.weights[0] = 1;
    model.mesh->SetWeights(std::vector<BoneWeights>(3, whole));
    model.mesh->SetIndices(std::vector<uint32_t>{0, 1, 2});
    model.bones = {{"hips", {0, 1, 0}}, {"head", {0, 2, 0}}};
    const Bytes file = model.Write();

    const std::optional<Model> read = Model::Read("wedge", file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->mesh->Positions(), model.mesh->Positions());
    EXPECT_EQ(read->mesh->Uv1(), model.mesh->Uv1());
    EXPECT_EQ(read->mesh->Submeshes()[0].indices, model.mesh->Submeshes()[0].indices);
    EXPECT_EQ(read->mesh->Weights()[2].bones[0], 1);
    EXPECT_EQ(read->Find("head")->at, Vec3(0, 2, 0));
    EXPECT_EQ(read->mesh->bounds.size, Vec3(1, 2, 0));

    for (size_t length = 0; length < file.size(); length++)
        EXPECT_FALSE(Model::Read("cut", ByteView(file).first(length))) << length;
    model.mesh->SetIndices(std::vector<uint32_t>{0, 1, 3});
    EXPECT_FALSE(Model::Read("index", model.Write()));
    model.mesh->SetIndices(std::vector<uint32_t>{0, 1, 2});
    model.bones.pop_back();
    EXPECT_FALSE(Model::Read("bone", model.Write()));
}
