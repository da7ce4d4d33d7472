// What can be attached to a node. A Component only belongs to it and dies with it (renderers, lights, sources of
// sound); a Behaviour is also called in every frame.
#pragma once

#include <utility>

#include "Engine/Ref.h"

namespace vantorel {

class Node;

class Component : public Mortal {
public:
    Component();
    virtual ~Component() = default;

    Node& GetNode() const { return *node_; }  // works in the constructor, too

    // Own switch, and whether it counts: enabled and on a node that is active in the tree.
    void SetEnabled(bool enabled);
    bool Enabled() const { return enabled_; }
    bool Live() const { return live_; }

    void Destroy();  // at the end of the frame

protected:
    // Called whenever Live() changes: OnEnable after the component was attached, too, OnDisable before OnDestroy.
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    // The whole tree still stands; references answer none afterwards.
    virtual void OnDestroy() {}

private:
    friend class Node;
    friend struct Scene;
    void Refresh();
    void End();

    static inline Node* attachingTo_ = nullptr;
    Node* node_;
    bool enabled_ = true;
    bool live_ = false;
    bool destroyed_ = false;
};

class Behaviour : public Component {
public:
    Behaviour();
    ~Behaviour() override;

protected:
    // Once, in the frame loop, before the first update.
    virtual void OnStart() {}
    // Every frame while Live(), in the order of creation; all late updates come after all updates.
    virtual void Update() {}
    virtual void LateUpdate() {}

private:
    friend struct Scene;
    bool started_ = false;
};

}  // namespace vantorel
