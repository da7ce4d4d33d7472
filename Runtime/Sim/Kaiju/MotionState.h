// How the kaiju moves: walk, acts, leap, rage; its health and its life between the blows.
#pragma once

#include <array>
#include <memory>
#include <optional>

#include "Engine/Math.h"

namespace vantorel {

class PushingBody;
struct KaijuMoves;

struct MotionState {
    MotionState();

    // The moments of an act, in seconds after its start.
    struct TL {
        float A, H, K, F, R;  // wound up, held, struck, followed through, over
        float hit0, hit1;     // between these a sweep strikes
        float cancel;         // from here on a queued act takes over
        float move;           // from here on stick or breath end the act
        float K0, K1;         // take-off of the leap, release of the throw
    };
    static constexpr TL SW{.A = 0.085f,
                           .K = 0.165f,
                           .F = 0.255f,
                           .R = 0.42f,
                           .hit0 = 0.11f,
                           .hit1 = 0.215f,
                           .cancel = 0.22f,
                           .move = 0.28f};
    static constexpr TL SL{.A = 0.15f, .H = 0.19f, .K = 0.255f, .F = 0.33f, .R = 0.56f, .cancel = 0.4f, .move = 0.44f};
    static constexpr TL ST{.A = 0.2f, .H = 0.24f, .K = 0.285f, .F = 0.37f, .R = 0.55f, .cancel = 0.36f, .move = 0.42f};
    static constexpr TL LP{.A = 0.24f, .K = 0.88f, .F = 1.22f, .R = 1.55f, .cancel = 1.26f, .move = 1.3f, .K0 = 0.3f};
    static constexpr TL GB{
        .A = 0.1f, .H = 0.36f, .K = 0.21f, .F = 0.86f, .R = 1.15f, .cancel = 1, .move = 1.02f, .K1 = 0.66f};

    // Centre and radius of the spheres that stand for its body, in its own space at size 1; `MW` has their centres in
    // the world.
    static constexpr std::array<Vec4, 10> MS{{
        {0, 11, -0.6f, 5.3f},    // belly and hips
        {0, 18.5f, 2.8f, 5.4f},  // chest
        {0, 25.5f, 6.8f, 3.4f},  // head
        {-4.4f, 5, 0.3f, 3.1f},  // legs
        {4.4f, 5, 0.3f, 3.1f},
        {0, 8, -9, 3.5f},  // tail
        {0, 5, -15, 2.6f},
        {0, 3, -21, 1.8f},
        {-5, 14.5f, 6.5f, 2.4f},  // arms
        {5, 14.5f, 6.5f, 2.4f},
    }};
    std::array<Vec3, 10> MW{};

    int hitCounter = 1;  // the last hit id: what one blow does to a thing, it does once
    int runStomps = 0;   // landings in this run
    int runBreaths = 0;

    std::optional<Vec3> hurtFrom;  // where the blow comes from that Hurt is about to deal
    // The health of a kaiju that the first minutes of a duel don't spare. Off at -1.
    float shadowHp = -1;
    float shadowBite = 1;     // share of each hurt that the real one feels
    double shadowScore = -1;  // dollars at its death

    // Energy of the breath, which has 100 at most: to begin, and spent and regained in a second.
    static constexpr float BREATH_NEEDS = 18, BREATH_COSTS = 26, BREATH_GAINS = 13;
    bool beamWant = false;    // the breath is to be heard
    float plateBase = 0.12f;  // glow of the back plates
    float rippleT = -1;       // into the light that runs along them; -1 none
    Vec3 breathMouthLift{0};  // how far breathing raises the mouth
    PushingBody* mBody = nullptr;

    float rageT = -1;     // into the rage move; -1 none
    float rageWait = -1;  // since it was armed; -1 not armed

    std::shared_ptr<KaijuMoves> moves;  // the moves' own matters
};

}  // namespace vantorel
