// The kaiju's controller: stick, walk, and what runs in every frame.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

MotionState::MotionState() : moves(std::make_shared<KaijuMoves>()) {}

// Until it has its gait: it glides where the stick points.
void Sim::UpdateMonster(float dt) {
    M.clock += dt;
    if (!M.alive) {
        M.deadT += dt;
        return;
    }
    const float push = std::min(1.0f, std::hypot(input.moveX, input.moveY));
    if (G.state != GS::Play || push < 0.05f) return;
    M.heading = cam.yaw + std::atan2(input.moveX, input.moveY);
    M.speed = 15.5f * std::pow(M.S, 0.45f) * push;
    M.pos += Fwd() * M.speed * dt;
    M.pos.x = std::clamp(M.pos.x, city.bx0, city.bx1);
    M.pos.z = std::clamp(M.pos.z, city.bz0, city.bz1);
    M.y = KaijuGround();
}

void Sim::Drive(Ch, float) {}

}  // namespace vantorel
