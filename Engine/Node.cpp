/*
 * Keeps the tree of nodes: who owns whom, which nodes are active, and where they stand. A change
 * of local pose or parent computes nothing; Moved() marks the branch as stale, and Resolve() works
 * out the world pose from the ancestors down when somebody asks. Activity goes the other way:
 * RefreshActive() pushes it down at once and tells the components. Destruction keeps a strict
 * order: components end, the node leaves its parent, references expire, and Scene takes over the
 * memory.
 */
#include "Engine/Node.h"

#include <algorithm>
#include <cmath>

#include <glm/gtc/matrix_inverse.hpp>

#include "Engine/Log.h"
#include "Engine/Scene.h"

namespace vantorel {

Node::Node(std::string name, Node* parent) : name(std::move(name)), parent_(parent) {
    // activeSelf_ stays true, so a node made below an inactive parent comes on together with it.
    if (parent) active_ = parent->active_;
}

Node::~Node() = default;

Node& Node::Make(std::string name, Node* parent) {
    if (!parent) parent = &Scene::Root();
    parent->children_.push_back(std::unique_ptr<Node>(new Node(std::move(name), parent)));
    return *parent->children_.back();
}

// ---- destruction

void Node::Destroy() { Scene::DestroyLater(*this); }

void Node::DestroyNow() {
    // `dying_` stops a second call that comes out of a component's End().
    if (dying_ || !parent_) return;
    EndComponents();
    // From here `self` alone owns the node; without it the node would be freed in the middle of
    // its own method.
    std::unique_ptr<Node> self = parent_->Release(*this);
    ExpireTree();
    Scene::Bury(std::move(self));
}

// Components say farewell while every reference still answers.
void Node::EndComponents() {
    dying_ = true;
    // An index still works when End() makes the list grow, where an iterator would dangle.
    for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->End();
    for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->EndComponents();
}

void Node::ExpireTree() {
    Expire();
    for (auto& component : components_) component->Expire();
    for (auto& child : children_) child->ExpireTree();
}

// ---- tree

std::unique_ptr<Node> Node::Release(Node& child) {
    // The child finds itself through its parent_, so that must still point here; SetParent()
    // changes it only afterwards.
    auto at = children_.begin() + static_cast<std::ptrdiff_t>(child.SiblingIndex());
    std::unique_ptr<Node> released = std::move(*at);
    children_.erase(at);
    return released;
}

void Node::SetParent(Node* parent) {
    if (!parent) parent = &Scene::Root();
    if (parent == parent_ || !parent_) return;
    // Otherwise the branch would own itself and hang loose from the root.
    if (parent->IsWithin(*this)) {
        Log::Error("[scene] \"" + name + "\" can't be put below its own descendant \"" + parent->name + "\"");
        return;
    }
    std::unique_ptr<Node> self = parent_->Release(*this);
    parent_ = parent;
    parent->children_.push_back(std::move(self));
    Moved();
    RefreshActive();
}

void Node::SetParentKeepWorld(Node* parent) {
    // Read before the move, while the old ancestors still count.
    Vec3 position = Position(), scale = Scale();
    Quat rotation = Rotation();
    SetParent(parent);
    // World scale 2 below a parent of scale 4 gives a local 0.5. Where the parent's scale is 0,
    // the local one stays. SetPose() then marks the node as moved.
    Vec3 outer = parent_ ? parent_->Scale() : Vec3(1);
    for (int i = 0; i < 3; ++i)
        if (outer[i] != 0) scale_[i] = scale[i] / outer[i];
    SetPose(position, rotation);
}

std::size_t Node::SiblingIndex() const {
    if (!parent_) return 0;
    auto is = [this](const std::unique_ptr<Node>& node) { return node.get() == this; };
    return static_cast<std::size_t>(std::find_if(parent_->children_.begin(), parent_->children_.end(), is) -
                                    parent_->children_.begin());
}

void Node::SetSiblingIndex(std::size_t index) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    auto from = static_cast<std::ptrdiff_t>(SiblingIndex());
    // An index past the end means the last place. In A B C D, moving B to 3 gives A C D B; moving
    // D to 1 gives A D B C.
    auto to = static_cast<std::ptrdiff_t>(std::min(index, siblings.size() - 1));
    auto first = siblings.begin();
    if (from < to) std::rotate(first + from, first + from + 1, first + to + 1);
    if (from > to) std::rotate(first + to, first + from, first + from + 1);
}

bool Node::IsWithin(const Node& ancestor) const {
    for (const Node* node = this; node; node = node->parent_)
        if (node == &ancestor) return true;
    return false;
}

Node* Node::Find(std::string_view wanted) const {
    for (auto& child : children_) {
        if (child->name == wanted) return child.get();
        if (Node* found = child->Find(wanted)) return found;
    }
    return nullptr;
}

void Node::Persist() { SetParentKeepWorld(&Scene::PersistentRoot()); }

// ---- active

void Node::SetActive(bool active) {
    activeSelf_ = active;
    RefreshActive();
}

void Node::RefreshActive() {
    bool active = activeSelf_ && (!parent_ || parent_->active_);
    // A child with its own switch off stays inactive either way, so its whole branch is passed
    // over.
    if (active == active_) return;
    active_ = active;
    for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->Refresh();
    for (std::size_t i = 0; i < children_.size(); ++i) children_[i]->RefreshActive();
}

void Node::Attach(std::unique_ptr<Component> component) {
    components_.push_back(std::move(component));
    components_.back()->Refresh();
}

std::unique_ptr<Component> Node::Detach(Component& component) {
    component.End();
    component.Expire();
    // Looked up after End(), which may have changed the list.
    auto at =
        std::find_if(components_.begin(), components_.end(), [&](auto& held) { return held.get() == &component; });
    std::unique_ptr<Component> detached = std::move(*at);
    components_.erase(at);
    return detached;
}

// ---- pose

void Node::Moved() const {
    // A stale node has only stale descendants, so the walk can end here: many changes between two
    // readings cost one walk.
    if (stale_) return;
    stale_ = true;
    for (auto& child : children_) child->Moved();
}

void Node::Resolve() const {
    if (!stale_) return;
    world_ = TRS(position_, rotation_, scale_);
    worldRotation_ = rotation_;
    if (parent_) {
        // The ancestors become current first, so no current node is left below a stale one, which
        // Moved() relies on.
        parent_->Resolve();
        world_ = parent_->world_ * world_;
        worldRotation_ = parent_->worldRotation_ * rotation_;
    }
    stale_ = false;
}

const Mat4& Node::World() const {
    Resolve();
    return world_;
}

Quat Node::Rotation() const {
    Resolve();
    return worldRotation_;
}

Vec3 Node::Scale() const {
    Vec3 scale = scale_;
    for (const Node* node = parent_; node; node = node->parent_) scale *= node->scale_;
    return scale;
}

void Node::SetLocalPosition(const Vec3& position) {
    position_ = position;
    Moved();
}

void Node::SetLocalRotation(const Quat& rotation) {
    rotation_ = rotation;
    Moved();
}

void Node::SetLocalScale(const Vec3& scale) {
    scale_ = scale;
    Moved();
}

void Node::SetLocal(const Vec3& position, const Quat& rotation) {
    position_ = position;
    rotation_ = rotation;
    Moved();
}

void Node::SetPosition(const Vec3& position) { SetLocalPosition(parent_ ? parent_->PointToLocal(position) : position); }

void Node::SetRotation(const Quat& rotation) {
    // Takes the parent's turn off: 90 degrees in the world below a parent turned by 30 about the
    // same axis leaves 60. Normalizing keeps rounding errors from piling up.
    SetLocalRotation(parent_ ? glm::normalize(glm::conjugate(parent_->Rotation()) * rotation) : rotation);
}

void Node::SetPose(const Vec3& position, const Quat& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

void Node::LookAt(const Vec3& target, const Vec3& up) { SetRotation(LookRotation(target - Position(), up)); }

Vec3 Node::PointToLocal(const Vec3& world) const {
    const Mat4& matrix = World();
    // Below a node of scale zero every point is the origin.
    if (!std::isnormal(glm::determinant(glm::mat3(matrix)))) return Vec3(0);
    return TransformPoint(glm::affineInverse(matrix), world);
}

}  // namespace vantorel
