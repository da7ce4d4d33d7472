// The scene is a tree of named nodes. A parent owns its children; whoever else keeps a node holds a NodeRef.
// World poses are current at once: turn a joint, and its descendants answer their new place in the same line.
// Non-uniform scale belongs on nodes without rotated children.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "Engine/Component.h"
#include "Engine/Math.h"
#include "Engine/Ref.h"

namespace vantorel {

class Node;
using NodeRef = Ref<Node>;

// Layers with a meaning to the engine and the game.
struct Layer {
    static constexpr int Default = 0, Interface = 5, Map = 12;
    static constexpr int Count = 32;
};

class Node final : public Mortal {
public:
    // The last child of `parent`, or of the scene's root. Position 0, no rotation, scale 1, active, layer 0.
    static Node& Make(std::string name, Node* parent = nullptr);
    ~Node();

    // Destroys the node with all its descendants and components. References answer none at once, or from the end of
    // the frame on; the memory lives until the frame ends, so a component may destroy its own node.
    void DestroyNow();
    void Destroy();

    std::string name;
    int layer = Layer::Default;

    // Tree. `parent` none: the scene's root.
    Node* Parent() const { return parent_; }
    std::size_t ChildCount() const { return children_.size(); }
    Node& Child(std::size_t index) const { return *children_[index]; }
    // For loops that neither add nor remove children.
    std::span<const std::unique_ptr<Node>> Children() const { return children_; }
    void SetParent(Node* parent);           // keeps the local pose
    void SetParentKeepWorld(Node* parent);  // keeps the world pose
    std::size_t SiblingIndex() const;
    void SetSiblingIndex(std::size_t index);
    bool IsWithin(const Node& ancestor) const;  // or the ancestor itself
    // The first descendant of exactly that name, depth first, inactive ones included.
    Node* Find(std::string_view name) const;
    // Leaves the scene: survives all reloads, until it is destroyed or the game ends.
    void Persist();

    // Own switch, and whether all ancestors are switched on too.
    void SetActive(bool active);
    bool ActiveSelf() const { return activeSelf_; }
    bool Active() const { return active_; }

    // Pose in the parent's space.
    const Vec3& LocalPosition() const { return position_; }
    const Quat& LocalRotation() const { return rotation_; }
    const Vec3& LocalScale() const { return scale_; }
    void SetLocalPosition(const Vec3& position);
    void SetLocalRotation(const Quat& rotation);
    void SetLocalScale(const Vec3& scale);
    void SetLocalScale(float scale) { SetLocalScale(Vec3(scale)); }
    void SetLocal(const Vec3& position, const Quat& rotation);

    // Pose in the world.
    Vec3 Position() const { return Vec3(World()[3]); }
    Quat Rotation() const;
    Vec3 Scale() const;  // product of all scales up to the root
    void SetPosition(const Vec3& position);
    void SetRotation(const Quat& rotation);
    void SetPose(const Vec3& position, const Quat& rotation);
    void LookAt(const Vec3& target, const Vec3& up = {0, 1, 0});
    Vec3 Forward() const { return Rotation() * Vec3(0, 0, 1); }
    Vec3 Right() const { return Rotation() * Vec3(1, 0, 0); }
    Vec3 Up() const { return Rotation() * Vec3(0, 1, 0); }

    // From the node's space to the world and back. Points take position, rotation and scale, directions rotation only.
    const Mat4& World() const;
    Vec3 PointToWorld(const Vec3& local) const { return TransformPoint(World(), local); }
    Vec3 PointToLocal(const Vec3& world) const;
    Vec3 DirectionToWorld(const Vec3& local) const { return Rotation() * local; }
    Vec3 DirectionToLocal(const Vec3& world) const { return glm::conjugate(Rotation()) * world; }

    // Components, in the order in which they were attached.
    template <class T, class... Args>
    T& Add(Args&&... args) {
        Component::attachingTo_ = this;
        auto component = std::make_unique<T>(std::forward<Args>(args)...);
        T& added = *component;
        Attach(std::move(component));
        return added;
    }
    template <class T>
    T* Get() const {
        for (const auto& component : components_)
            if (auto* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    std::span<const std::unique_ptr<Component>> Components() const { return components_; }

private:
    friend struct Scene;
    friend class Component;
    Node(std::string name, Node* parent);

    void Attach(std::unique_ptr<Component> component);
    std::unique_ptr<Component> Detach(Component& component);
    std::unique_ptr<Node> Release(Node& child);
    void EndComponents();
    void ExpireTree();
    void RefreshActive();
    void Moved() const;  // the world poses of this node and its descendants are out of date
    void Resolve() const;

    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::vector<std::unique_ptr<Component>> components_;

    Vec3 position_{0};
    Quat rotation_{1, 0, 0, 0};
    Vec3 scale_{1};

    // Where `stale_` is set it is set in all descendants too.
    mutable bool stale_ = true;
    mutable Mat4 world_{1};
    mutable Quat worldRotation_{1, 0, 0, 0};

    bool activeSelf_ = true;
    bool active_ = true;
    bool dying_ = false;
};

}  // namespace vantorel
