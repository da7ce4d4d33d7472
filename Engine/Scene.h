// The one scene. It is never taken apart piece by piece: App::Reload has it destroyed and built anew.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "Engine/Event.h"
#include "Engine/Node.h"

namespace vantorel {

// Answers whether the scene in which it was made still stands. Late answers (web requests, exports) ask it first.
class SceneToken {
public:
    SceneToken();  // of the current scene
    explicit operator bool() const;

private:
    std::uint32_t scene_;
};

struct Scene {
    static Node& Root();
    // The parent of the nodes that survive reloads; drawn and updated like the scene.
    static Node& PersistentRoot();

    // Builds the scene's nodes. Set by the game before App::Start.
    static inline std::function<void()> Build;

    static inline Event<> Unloaded{"scene"};  // the old scene has been destroyed
    static inline Event<> Loaded{"scene"};    // the new one is built; its first update is still to come

    // For the frame loop.
    static void Load();
    static void Unload();
    static void UnloadAll();  // together with the nodes that survive reloads
    static void Update();
    static void LateUpdate();
    static void CollectDestroyed();  // at the end of the frame

private:
    friend class Node;
    friend class Component;
    friend class Behaviour;
    static void DestroyLater(Node& node);
    static void DestroyLater(Component& component);
    static void Bury(std::unique_ptr<Node> node);
    static inline std::vector<Behaviour*> behaviours_;
};

}  // namespace vantorel
