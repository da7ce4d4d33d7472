/*
 * Checks the tree of nodes: poses through parents, search by name, the order in which components
 * are called, and references that outlive their targets. Nodes hang in one global scene, which the
 * fixture unloads after each test. Component calls are logged to a shared diary; taking it empties
 * it, so each comparison covers what happened since the one before.
 */
#include "Engine/Node.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "Engine/Scene.h"

using namespace vantorel;

namespace {

// What happened to the components of a test, in order.
std::vector<std::string> diary;

class Diarist : public Behaviour {
public:
    explicit Diarist(std::string name) : name_(std::move(name)) {}

protected:
    void OnEnable() override { Write("on"); }
    void OnDisable() override { Write("off"); }
    void OnStart() override { Write("start"); }
    void Update() override { Write("update"); }
    void LateUpdate() override { Write("late"); }
    void OnDestroy() override { Write("end"); }

private:
    void Write(const char* what) { diary.push_back(name_ + " " + what); }
    std::string name_;
};

class NodeTest : public testing::Test {
protected:
    void SetUp() override { diary.clear(); }
    // Nodes that were made persistent survive this, so a test that makes some has to call
    // UnloadAll itself.
    void TearDown() override { Scene::Unload(); }

    static std::vector<std::string> TakeDiary() { return std::exchange(diary, {}); }
    static void ExpectNear(const Vec3& actual, const Vec3& expected) {
        EXPECT_LT(glm::length(actual - expected), 1e-4f) << actual.x << ", " << actual.y << ", " << actual.z;
    }
};

using Lines = std::vector<std::string>;

}  // namespace

TEST_F(NodeTest, WorldPosesAreCurrentAtOnce) {
    Node& hip = Node::Make("hip");
    Node& knee = Node::Make("knee", &hip);
    Node& foot = Node::Make("foot", &knee);
    hip.SetLocalPosition({0, 10, 0});
    knee.SetLocalPosition({0, -4, 0});
    foot.SetLocalPosition({0, -4, 0});
    ExpectNear(foot.Position(), {0, 2, 0});

    knee.SetLocalRotation(EulerDegrees(90, 0, 0));
    // The turn carries up to forward, so the foot's offset of -4 in y becomes -4 in z, seen from
    // the knee at height 6.
    ExpectNear(foot.Position(), {0, 6, -4});
    hip.SetLocalScale(2);
    // The scale acts on the offsets below the hip: the knee drops from 10 to 2 and the foot lies 8
    // behind it.
    ExpectNear(foot.Position(), {0, 2, -8});
    ExpectNear(foot.Up(), {0, 0, 1});

    foot.SetPosition({1, 2, 3});
    ExpectNear(foot.Position(), {1, 2, 3});
    ExpectNear(foot.PointToLocal(foot.PointToWorld({5, 6, 7})), {5, 6, 7});
    hip.SetLocalScale(0);
    // A scale of zero can't be undone; the answer is zero and not infinite.
    ExpectNear(foot.PointToLocal({1, 2, 3}), {0, 0, 0});
}

TEST_F(NodeTest, ReparentingKeepsTheLocalOrTheWorldPose) {
    Node& hand = Node::Make("hand");
    hand.SetPose({10, 0, 0}, EulerDegrees(0, 90, 0));
    hand.SetLocalScale(2);
    Node& rock = Node::Make("rock");
    rock.SetPosition({1, 2, 3});

    rock.SetParentKeepWorld(&hand);
    ExpectNear(rock.Position(), {1, 2, 3});
    ExpectNear(rock.Forward(), {0, 0, 1});
    // The hand's scale of 2 is made up for by a local scale of a half.
    ExpectNear(rock.Scale(), {1, 1, 1});

    rock.SetLocal({0, 0, 1}, Quat(1, 0, 0, 0));
    // The hand turns forward to the right and doubles it: 10 + 2 = 12.
    ExpectNear(rock.Position(), {12, 0, 0});
    rock.SetParent(nullptr);
    ExpectNear(rock.Position(), {0, 0, 1});

    hand.SetParent(&rock);
    rock.SetParent(&hand);  // refused: it would cut both off
    EXPECT_EQ(rock.Parent(), &Scene::Root());
}

TEST_F(NodeTest, FindsTheFirstDescendantDepthFirst) {
    Node& root = Node::Make("tail");
    Node& a = Node::Make("a", &root);
    Node& deep = Node::Make("tail", &a);
    Node& shallow = Node::Make("tail", &root);
    a.SetActive(false);
    // Depth first means that the whole branch of a comes before its sibling. An inactive branch is
    // searched too, and the node that is asked doesn't count, though it has the name itself.
    EXPECT_EQ(root.Find("tail"), &deep);
    shallow.SetSiblingIndex(0);
    EXPECT_EQ(root.Find("tail"), &shallow);
    EXPECT_EQ(root.Find("Tail"), nullptr);
}

TEST_F(NodeTest, ComponentsLiveThroughTheirTurnsInOrder) {
    Node& parent = Node::Make("parent");
    Node& child = Node::Make("child", &parent);
    parent.Add<Diarist>("p");
    Diarist& c = child.Add<Diarist>("c");
    Scene::Update();
    Scene::LateUpdate();
    EXPECT_EQ(TakeDiary(), (Lines{"p on", "c on", "p start", "c start", "p update", "c update", "p late", "c late"}));

    parent.SetActive(false);
    EXPECT_FALSE(child.Active());
    EXPECT_TRUE(child.ActiveSelf());
    // The parent's switch already turned c off, so this writes no second "off"; it keeps c from
    // coming back with the parent.
    c.SetEnabled(false);
    parent.SetActive(true);
    Scene::Update();
    // Coming back doesn't start p again: "start" comes once in a component's life.
    EXPECT_EQ(TakeDiary(), (Lines{"p off", "c off", "p on", "p update"}));

    parent.Destroy();
    // Destroy alone calls nothing; the last calls come with CollectDestroyed.
    EXPECT_EQ(TakeDiary(), Lines{});
    Scene::CollectDestroyed();
    // c was already off, so it gets its end without another "off".
    EXPECT_EQ(TakeDiary(), (Lines{"p off", "p end", "c end"}));
}

TEST_F(NodeTest, ReferencesToTheDeadAnswerNone) {
    struct Suicidal : Behaviour {
        int* seen;
        explicit Suicidal(int* seen) : seen(seen) {}
        void Update() override {
            GetNode().DestroyNow();
            ++*seen;  // still there, although its node is gone
        }
    };
    int seen = 0;
    NodeRef parent = &Node::Make("parent");
    NodeRef child = &Node::Make("child", parent.Get());
    Ref<Component> component = &parent->Add<Suicidal>(&seen);
    Scene::Update();
    EXPECT_EQ(seen, 1);
    EXPECT_FALSE(parent);
    EXPECT_FALSE(child);
    EXPECT_FALSE(component);
    Scene::CollectDestroyed();
    NodeRef other = &Node::Make("other");  // may take the same memory and slot
    EXPECT_EQ(parent.Get(), nullptr);
    // Comparing memory or slot alone could take the new node for the dead one.
    EXPECT_NE(parent, other);
}

TEST_F(NodeTest, AThrowingUpdateStopsNobodyElse) {
    struct Thrower : Behaviour {
        void Update() override { throw std::runtime_error("on purpose"); }
    };
    Node::Make("a").Add<Thrower>();
    Node::Make("b").Add<Diarist>("b");
    testing::internal::CaptureStderr();
    Scene::Update();
    // The whole output is compared, so the exception has to be reported once and nothing else
    // logged.
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "[update] exception: on purpose\n");
    EXPECT_EQ(TakeDiary(), (Lines{"b on", "b start", "b update"}));
}

TEST_F(NodeTest, PersistentNodesSurviveTheScene) {
    Node& kept = Node::Make("kept");
    NodeRef gone = &Node::Make("gone");
    kept.Persist();
    SceneToken token;
    // A token is true as long as the scene in which it was made is loaded.
    EXPECT_TRUE(token);
    Scene::Unload();
    EXPECT_FALSE(token);
    EXPECT_FALSE(gone);
    EXPECT_EQ(Scene::PersistentRoot().Find("kept"), &kept);
    Scene::UnloadAll();
    EXPECT_EQ(Scene::PersistentRoot().Find("kept"), nullptr);
}
