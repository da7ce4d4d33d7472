// The kaiju on the world map: the body of the game, small, that walks, leaps, wades, roars and looks around.
// The map's screen moves it; it only poses itself.
#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/Sim/Kaiju/Joint.h"
#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

class Node;
struct SkinDef;

class MapKaiju {
public:
    static constexpr float SCALE = 0.13f;  // of the game's

    MapKaiju(const SkinDef& skin, Node& parent);
    ~MapKaiju() { Destroy(); }
    MapKaiju(const MapKaiju&) = delete;
    MapKaiju& operator=(const MapKaiju&) = delete;

    void Build(const SkinDef& skin);  // another body
    void Destroy();
    bool Alive() const { return static_cast<bool>(holder); }
    void Show(bool on);

    void Step(const Vec3& to);  // every frame of a walk, with its next point
    void Face(float h) { heading = h; }
    // Lands with the heading `face` and as deep in the water as `wadeTo`, where they are given.
    void Leap(const Vec3& to, float seconds, float height, std::optional<float> face = {},
              std::optional<float> wadeTo = {});
    void Roar();
    void Settle();  // ends whatever it does

    void Update(float dt, float t);

    bool Leaping() const { return leapT >= 0; }
    bool Roaring() const { return roarT >= 0; }

    // Written freely by who moves it.
    Vec3 pos{0};        // of its feet
    float heading = 0;  // 0 looks toward +z
    float wade = 0;     // how deep it stands in the water
    std::function<void(const Vec3&)> onLand;

    const SkinDef* skin = nullptr;
    Ref<Node> holder;

private:
    struct LegJoints {
        Joint hip, knee, foot;
        float side;
    };
    struct ArmJoints {
        Joint shoulder, elbow;
        float side;
    };

    void Fly(float k);
    void Pose(float dt, float t, float y);
    void LookAround(float dt, float t, float roar);
    float RoarNow() const;

    KaijuRigParts rig;
    Joint rigRoot, hips, torso, neck, head, jaw, tailRoot;
    std::vector<LegJoints> legs;
    std::vector<ArmJoints> arms;
    std::vector<Joint> tail;

    float ph = 0, walkA = 0;  // phase and strength of the walk
    float lift = 0;           // how far the legs are drawn up in a leap
    float roarT = -1, leapT = -1;
    float leapDur = 0, leapH = 0;
    Vec3 leapFrom{0}, leapTo{0};
    float headFrom = 0, headTo = 0, wadeFrom = 0;
    std::optional<float> leapFace, leapWade;
    float look = 0, lookGoal = 0, lookT = 0;
};

}  // namespace vantorel
