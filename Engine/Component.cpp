#include "Engine/Component.h"

#include "Engine/Guard.h"
#include "Engine/Node.h"
#include "Engine/Scene.h"

namespace vantorel {

Component::Component() : node_(std::exchange(attachingTo_, nullptr)) {}

void Component::SetEnabled(bool enabled) {
    enabled_ = enabled;
    Refresh();
}

void Component::Refresh() {
    bool live = enabled_ && !destroyed_ && node_->Active();
    if (live == live_) return;
    live_ = live;
    Guarded("scene", [&] { live ? OnEnable() : OnDisable(); });
}

void Component::Destroy() { Scene::DestroyLater(*this); }

void Component::End() {
    if (destroyed_) return;
    destroyed_ = true;
    Refresh();
    Guarded("scene", [&] { OnDestroy(); });
}

Behaviour::Behaviour() { Scene::behaviours_.push_back(this); }

Behaviour::~Behaviour() { std::erase(Scene::behaviours_, this); }

}  // namespace vantorel
