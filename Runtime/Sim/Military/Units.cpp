#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

void Sim::InitMilitary() {}

void Sim::ResetMilitary() {}

void Sim::Director(float dt) { G.t += dt; }

void Sim::UpdateUnits(float) {}

void Sim::UpdateShots(float) {}

std::unique_ptr<Unit> Sim::MakeUnit(UType type) { return std::make_unique<Unit>(type, Def(type)); }

void Sim::DestroyUnit(Unit&) {}

std::vector<Vec3> Sim::LandingSpots() { return {}; }

void Sim::FireShot(const std::string&, const Vec3&, const std::optional<Vec3>&, float, float, float, float, float,
                   float, const std::optional<Vec3>&) {}

Node& Sim::Part(const MeshRef& mesh, const MaterialRef& material, Node& parent, const Vec3& pos, const Vec3& scale,
                const Quat& rotation, bool shadow) {
    Node& node = Node::Make("p", &parent);
    node.SetLocal(pos, rotation);
    node.SetLocalScale(scale);
    auto& renderer = node.Add<MeshRenderer>(mesh, material);
    renderer.shadows = shadow ? ShadowMode::On : ShadowMode::Off;
    Mats::FitBounds(renderer, mesh);
    return node;
}

}  // namespace vantorel
