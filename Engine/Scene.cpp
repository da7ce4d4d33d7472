#include "Engine/Scene.h"

#include <memory>
#include <vector>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Guard.h"
#include "Engine/Log.h"

namespace vantorel {

namespace {

std::uint32_t scene = 0;  // counts up with every scene that ends

// What dies at the end of the frame, and what is dead but may still have functions running.
std::vector<NodeRef> doomedNodes;
std::vector<Ref<Component>> doomedComponents;
std::vector<std::unique_ptr<Node>> buriedNodes;
std::vector<std::unique_ptr<Component>> buriedComponents;

}  // namespace

SceneToken::SceneToken() : scene_(scene) {}
SceneToken::operator bool() const { return scene_ == scene; }

Node& Scene::Root() {
    static std::unique_ptr<Node> root(new Node("scene", nullptr));
    return *root;
}

Node& Scene::PersistentRoot() {
    static std::unique_ptr<Node> root(new Node("persistent", nullptr));
    return *root;
}

void Scene::Load() {
    Clock::SceneTime = 0;
    if (Build && !Guarded("scene", Build)) App::Fail("the scene can't be built: " + Log::LastError());
    Loaded();
}

void Scene::Unload() {
    Node& root = Root();
    while (root.ChildCount() > 0) root.Child(0).DestroyNow();
    ++scene;
    CollectDestroyed();
    Unloaded();
}

void Scene::UnloadAll() {
    Unload();
    Node& root = PersistentRoot();
    while (root.ChildCount() > 0) root.Child(0).DestroyNow();
    CollectDestroyed();
}

void Scene::Update() {
    for (std::size_t i = 0, count = behaviours_.size(); i < count; ++i) {
        Behaviour& behaviour = *behaviours_[i];
        if (!behaviour.Live() || behaviour.started_) continue;
        behaviour.started_ = true;
        Guarded("start", [&] { behaviour.OnStart(); });
    }
    for (std::size_t i = 0, count = behaviours_.size(); i < count; ++i) {
        Behaviour& behaviour = *behaviours_[i];
        if (behaviour.Live() && behaviour.started_) Guarded("update", [&] { behaviour.Update(); });
    }
}

void Scene::LateUpdate() {
    for (std::size_t i = 0, count = behaviours_.size(); i < count; ++i) {
        Behaviour& behaviour = *behaviours_[i];
        if (behaviour.Live() && behaviour.started_) Guarded("late update", [&] { behaviour.LateUpdate(); });
    }
}

void Scene::DestroyLater(Node& node) { doomedNodes.push_back(&node); }
void Scene::DestroyLater(Component& component) { doomedComponents.push_back(&component); }
void Scene::Bury(std::unique_ptr<Node> node) { buriedNodes.push_back(std::move(node)); }

void Scene::CollectDestroyed() {
    // Farewells may doom more; by index, since the lists grow meanwhile.
    for (std::size_t i = 0; i < doomedNodes.size(); ++i)
        if (Node* node = doomedNodes[i].Get()) node->DestroyNow();
    for (std::size_t i = 0; i < doomedComponents.size(); ++i)
        if (Component* component = doomedComponents[i].Get())
            buriedComponents.push_back(component->GetNode().Detach(*component));
    doomedNodes.clear();
    doomedComponents.clear();
    // Destructors may bury more: that waits for the next time.
    auto nodes = std::exchange(buriedNodes, {});
    auto components = std::exchange(buriedComponents, {});
}

}  // namespace vantorel
