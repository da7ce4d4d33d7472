#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <set>
#include <utility>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Scene.h"
#include "Engine/SkinnedRenderer.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Kaiju/BodyState.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/KaijuBuilder.h"
#include "Runtime/Sim/Kaiju/KaijuModel.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

class KaijuBody : public testing::Test {
protected:
    void TearDown() override {
        Scene::Unload();
        Mats::Assets = nullptr;
    }

    static KaijuRigParts Build(const char* skin) { return KaijuBuilder::Build(*Skins::Find(skin), nullptr); }
    static void ExpectNear(const Quat& a, const Quat& b) { EXPECT_GT(std::abs(glm::dot(a, b)), 0.999999f); }
};

// However many spikes a skin has, what one joint carries in one material is drawn at once.
TEST_F(KaijuBody, DecorationsAreMergedByJoint) {
    for (const SkinDef& skin : Skins::All()) {
        const KaijuRigParts rig = KaijuBuilder::Build(skin, nullptr);
        if (!skin.model.empty()) continue;  // one skin, and all that it carries
        std::set<std::pair<const Node*, const Material*>> drawn;
        const std::function<void(const Node&)> visit = [&](const Node& node) {
            for (const auto& child : node.Children()) {
                if (child->name == "addon")
                    EXPECT_TRUE(drawn.emplace(&node, child->Get<MeshRenderer>()->material.get()).second) << skin.id;
                visit(*child);
            }
        };
        visit(*rig.root);
        EXPECT_EQ(drawn.size(), rig.meshes.size()) << skin.id;
    }
}

TEST_F(KaijuBody, ASkinAlwaysGivesTheSameBodyAndDrawsNothing) {
    const R::Words before = R::State();
    for (const char* skin : {"moss", "riptide", "lantern"}) {
        const KaijuRigParts one = Build(skin);
        Build("carnevale");
        const KaijuRigParts two = Build(skin);
        ASSERT_EQ(one.meshes.size(), two.meshes.size());
        for (size_t i = 0; i < one.meshes.size(); i++)
            EXPECT_EQ(one.meshes[i]->Positions(), two.meshes[i]->Positions()) << skin;
    }
    EXPECT_EQ(R::State(), before);
}

TEST_F(KaijuBody, HingesAndFollowersTurnWithTheirJoint) {
    KaijuRigParts rig;
    for (int side : {-1, 1}) rig.arms.push_back({&Node::Make("shoulder"), &Node::Make("elbow"), side});
    Node& clavicle = Node::Make("clavicle");
    const Quat rest = M3::EulerXYZ(0, 0.4f, 0);
    rig.followers = {{1, &clavicle, 0.5f, rest}};
    rig.elbowHinge = {Vec3(0), Vec3(0, 0, 1)};

    Joint plain = Joint::Elbow(rig, 0), hinged = Joint::Elbow(rig, 1);
    plain.Set(-0.9f, 0, 0);
    hinged.Set(-0.9f, 0.3f, 0.3f);
    ExpectNear(plain.t->LocalRotation(), hinged.t->LocalRotation());
    hinged.Set(-1.4f, 0, 0);
    ExpectNear(hinged.t->LocalRotation(), M3::EulerXYZ(-0.9f, 0, 0) * M3::AxisAngle({0, 0, 1}, 0.5f));

    EXPECT_TRUE(Joint::Shoulder(rig, 0).follow.empty());
    Joint shoulder = Joint::Shoulder(rig, 1);
    shoulder.Set(-1, 0, 0);
    ExpectNear(clavicle.LocalRotation(), Slerp(rest, M3::EulerYXZ(-1, 0, 0), 0.5f));
}

// Every skin that names the model wears it; whatever drives a body of blocks finds the same joints in it.
TEST_F(KaijuBody, TheModelIsFittedToTheRig) {
    auto assets = std::make_shared<VantAssets>();
    KaijuModel::AddTo(*assets);
    Mats::Assets = assets;
    for (const SkinDef& skin : Skins::All()) {
        BodyState body;
        body.Build(skin, nullptr);
        EXPECT_EQ(body.rig.model != nullptr, !skin.model.empty()) << skin.id;
        EXPECT_EQ(body.arms.size() + body.legs.size() + body.tail.size(), 14u) << skin.id;
        if (!body.rig.model) continue;
        EXPECT_NEAR(body.head.t->Position().y, 25.5f * 0.96f, 0.05f);
        EXPECT_NEAR(body.hips.t->Position().z, -1.5f, 0.01f);
        EXPECT_LT(body.rig.armBack, 0.05f);  // it was sculpted in the pose that the rig calls neutral
        EXPECT_GT(body.rig.darkened, 50);
        // Nothing is far from where the rest of the body is.
        Mesh posed;
        body.rig.model->Bake(posed);
        const Bounds around = Bounds::Around(posed.Positions());
        EXPECT_LT(glm::length(around.size * body.rig.model->GetNode().Scale()), 70);
        for (const BoneWeights& by : body.rig.model->mesh->Weights())
            ASSERT_NEAR(by.weights[0] + by.weights[1] + by.weights[2] + by.weights[3], 1, 1e-4f);
    }
}

// Wherever its limbs are, the skin lies on the blobs that it covers.
TEST_F(KaijuBody, OneSkinCoversABodyOfBlobs) {
    for (const char* skin : {"classic", "ironclad"}) {
        const KaijuRigParts rig = Build(skin);
        rig.arms[0].shoulder->SetLocalRotation(M3::EulerXYZ(-2.5f, 0, 0));
        rig.legs[1].knee->SetLocalRotation(M3::EulerXYZ(1, 0, 0));
        const auto* flesh = dynamic_cast<SkinnedRenderer*>(rig.root->Find("flesh")->Get<MeshRenderer>());
        Mesh posed;
        flesh->Bake(posed);
        float farthest = 0;
        for (const Vec3& p : posed.Positions()) {
            float nearest = 99;
            for (const NodeRef& blob : flesh->bones) nearest = std::min(nearest, glm::length(blob->PointToLocal(p)));
            farthest = std::max(farthest, nearest);
        }
        EXPECT_LT(farthest, 1.5f) << skin;  // 1: on a blob's surface
        EXPECT_GT(posed.VertexCount(), 5000u);
    }
}

TEST(LeagueMark, EmbersFlyFromCapitalOn) {
    test::GameDriver game({.graphics = false});
    ASSERT_TRUE(game.Until([] { return Sim::I != nullptr; }));
    Sim& sim = *Sim::I;
    if (!sim.kaiju.monster) sim.kaiju.BuildRig();
    if (!sim.fx.fire) sim.fx.fire = std::make_shared<PSys>(100, true);

    sim.kaiju.MarkPreview = 3;
    sim.kaiju.MarkSpawned = 0;
    sim.kaiju.emberAcc = 0.9f;
    sim.kaiju.UpdateMark(1.4f / 6);  // six a second
    EXPECT_EQ(sim.kaiju.MarkSpawned, 2);
    EXPECT_NEAR(sim.kaiju.emberAcc, 0.3f, 1e-4f);

    sim.kaiju.MarkPreview = 2;  // an edge of light, but no embers
    sim.kaiju.UpdateMark(10);
    EXPECT_EQ(sim.kaiju.MarkSpawned, 2);
    EXPECT_EQ(sim.kaiju.emberAcc, 0);
    EXPECT_EQ(sim.kaiju.rimWas, 0.12f);
}

}  // namespace
