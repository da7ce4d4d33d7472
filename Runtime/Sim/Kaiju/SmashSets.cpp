#include "Runtime/Sim/Kaiju/SmashSets.h"

#include "Runtime/App/Ease.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Kaiju/MotionState.h"

namespace vantorel {

namespace {

constexpr MotionState::TL Sweep = MotionState::SW, Slam = MotionState::SL;

KeyTrack Sw(float start, float a, float k, float f, float r) {
    return {{0, start},
            {Sweep.A, a, Ease::OutC},
            {Sweep.K, k, Ease::InQ},
            {Sweep.F, f, Ease::OutC},
            {Sweep.R, r, Ease::InOutS}};
}

KeyTrack Sl(float start, float a, float h, float k, float f, float r) {
    return {{0, start},
            {Slam.A, a, Ease::OutC},
            {Slam.H, h, Ease::OutQ},
            {Slam.K, k, Ease::InC},
            {Slam.F, f, Ease::OutC},
            {Slam.R, r, Ease::InOutS}};
}

// A slam track without one of the marks.
KeyTrack Without(KeyTrack track, float mark) {
    std::erase_if(track, [&](const Key& key) { return key.t == mark; });
    return track;
}

std::array<SweepSet, SmashSets::Count> MakeSweeps() {
    const SweepSet classic{
        .yaw = Sw(0, 1.45f, -0.2f, -1.45f, 0),
        .lift = Sw(-0.7f, -1.65f, -1.5f, -1.3f, -0.7f),
        .elb = Sw(-0.9f, -1.25f, -0.35f, -0.6f, -0.9f),
        .off = Sw(-0.7f, -0.45f, -1, -0.95f, -0.7f),
        .tw = Sw(0, 0.42f, -0.1f, -0.5f, 0),
        .tp = Sw(0, -0.06f, 0.12f, 0.1f, 0),
        .hy = Sw(0, -0.3f, 0.05f, -0.22f, 0),
        .roll = Sw(0, -0.035f, 0.02f, 0.04f, 0),
    };
    const SweepSet hammer{
        .yaw = Sw(0, 1, -0.15f, -1.2f, 0),
        .lift = Sw(-0.7f, -2.85f, -1.35f, -0.55f, -0.7f),
        .elb = Sw(-0.9f, -1.7f, -0.25f, -0.35f, -0.9f),
        .off = Sw(-0.7f, -0.9f, -1.2f, -1, -0.7f),
        .tw = Sw(0, 0.35f, -0.12f, -0.4f, 0),
        .tp = Sw(0, -0.22f, 0.3f, 0.22f, 0),
        .hy = Sw(0, 0.25f, -0.45f, -0.35f, 0),
        .roll = Sw(0, -0.05f, 0.03f, 0.05f, 0),
        .nk = Sw(0, -0.15f, 0.2f, 0.1f, 0),
    };
    const SweepSet rake{
        .yaw = Sw(0, 1.3f, -0.3f, -1.35f, 0),
        .lift = Sw(-0.7f, -2.25f, -1.15f, -0.6f, -0.7f),
        .elb = Sw(-0.9f, -1.65f, -0.55f, -1.25f, -0.9f),
        .off = Sw(-0.7f, -1.25f, -1.3f, -1.15f, -0.7f),
        .offElb = Sw(-0.9f, -1.5f, -1.5f, -1.4f, -0.9f),
        .tw = Sw(0, 0.55f, -0.2f, -0.65f, 0),
        .tp = Sw(0, 0.12f, 0.35f, 0.3f, 0),
        .hy = Sw(0, -0.45f, -0.75f, -0.65f, 0),
        .roll = Sw(0, -0.05f, 0.03f, 0.06f, 0),
        .nk = Sw(0, 0.18f, 0.3f, 0.25f, 0),
        .jw = Sw(0, 0.25f, 0.5f, 0.3f, 0),
    };
    const SweepSet gore{
        .yaw = Sw(0, 1.45f, -0.2f, -1.45f, 0),
        .lift = Sw(-0.7f, -1.75f, -1.5f, -1.25f, -0.7f),
        .elb = Sw(-0.9f, -1.3f, -0.3f, -0.55f, -0.9f),
        .off = Sw(-0.7f, -0.4f, -0.9f, -0.9f, -0.7f),
        .tw = Sw(0, 0.5f, -0.12f, -0.58f, 0),
        .tp = Sw(0, -0.1f, 0.18f, 0.12f, 0),
        .hy = Sw(0, -0.3f, 0.05f, -0.22f, 0),
        .roll = Sw(0, -0.04f, 0.025f, 0.045f, 0),
        .nk = Sw(0, -0.2f, 0.18f, 0.1f, 0),
        .hw = Sw(0, 0.4f, -0.1f, -0.5f, 0),
    };
    const SweepSet showboat{
        .yaw = Sw(0, 1.5f, -0.25f, -1.55f, 0),
        .lift = Sw(-0.7f, -1.8f, -1.6f, -1.45f, -0.7f),
        .elb = Sw(-0.9f, -1, -0.2f, -0.35f, -0.9f),
        .off = Sw(-0.7f, -1.2f, -1.5f, -1.55f, -0.7f),
        .offYaw = Sw(0, 0.2f, 0.6f, 1.1f, 0),
        .tw = Sw(0, 0.75f, -0.15f, -0.85f, 0),
        .tp = Sw(0, -0.1f, 0.08f, 0.06f, 0),
        .hy = Sw(0, -0.2f, 0.1f, -0.15f, 0),
        .roll = Sw(0, -0.05f, 0.03f, 0.06f, 0),
        .nk = Sw(0, -0.15f, -0.1f, -0.15f, 0),
        .tl = Sw(0, -0.4f, 0.5f, 1.1f, 0),
        .fr = Sw(0, 0.2f, 0.8f, 0.6f, 0),
    };
    return {classic, hammer, rake, gore, showboat};
}

std::array<SlamSet, SmashSets::Count> MakeSlams() {
    const SlamSet classic{
        .lift = Sl(-0.7f, -2.8f, -2.95f, -0.95f, -0.8f, -0.7f),
        .yo = Sl(0, 0.18f, 0.2f, -0.38f, -0.3f, 0),
        .elb = Without(Sl(-0.9f, -0.35f, 0, -0.15f, -0.5f, -0.9f), Slam.H),
        .tp = Sl(0, -0.28f, -0.32f, 0.42f, 0.36f, 0),
        .hy = Sl(0, 0.45f, 0.5f, -0.9f, -0.55f, 0),
        .nk = Without(Sl(0, -0.3f, -0.32f, 0.25f, 0, 0), Slam.F),
        .jw = Without(Sl(0, 0.35f, 0, 0.5f, 0.3f, 0), Slam.H),
    };
    const SlamSet hammer{
        .lift = Sl(-0.7f, -3.05f, -3.15f, -0.75f, -0.6f, -0.7f),
        .yo = Sl(0, -0.32f, -0.34f, -0.3f, -0.25f, 0),
        .elb = Sl(-0.9f, -1.75f, -1.8f, -0.1f, -0.3f, -0.9f),
        .tp = Sl(0, -0.42f, -0.46f, 0.55f, 0.45f, 0),
        .hy = Sl(0, 0.7f, 0.78f, -1.2f, -0.8f, 0),
        .nk = Sl(0, -0.35f, -0.38f, 0.3f, 0.2f, 0),
        .jw = Sl(0, 0.15f, 0.15f, 0.55f, 0.3f, 0),
    };
    const SlamSet rake{
        .lift = Sl(-0.7f, -2.6f, -2.7f, -1, -0.7f, -0.7f),
        .yo = Sl(0, 0.55f, 0.58f, -0.55f, -0.5f, 0),
        .elb = Sl(-0.9f, -1.3f, -1.35f, -0.45f, -1.1f, -0.9f),
        .tp = Sl(0, -0.1f, -0.12f, 0.6f, 0.5f, 0),
        .hy = Sl(0, 0.2f, 0.25f, -1.1f, -0.85f, 0),
        .nk = Sl(0, -0.2f, -0.22f, 0.35f, 0.3f, 0),
        .jw = Sl(0, 0.4f, 0.45f, 0.65f, 0.4f, 0),
    };
    const SlamSet gore{
        .lift = Sl(-0.7f, -1.9f, -2, -0.35f, -0.4f, -0.7f),
        .yo = Sl(0, 0.85f, 0.9f, 0.45f, 0.4f, 0),
        .elb = Sl(-0.9f, -0.6f, -0.6f, -0.35f, -0.5f, -0.9f),
        .tp = Sl(0, -0.45f, -0.5f, 0.75f, 0.6f, 0),
        .hy = Sl(0, 0.4f, 0.45f, -0.85f, -0.6f, 0),
        .nk = Sl(0, -0.55f, -0.6f, 0.6f, 0.45f, 0),
        .jw = Sl(0, 0.5f, 0.55f, 0.35f, 0.25f, 0),
        .hp = Sl(0, -0.3f, -0.35f, 0.35f, 0.25f, 0),
    };
    const SlamSet showboat{
        .lift = Sl(-0.7f, -2.9f, -3, -0.9f, -0.8f, -0.7f),
        .yo = Sl(0, 0.65f, -0.42f, -0.38f, -0.3f, 0),
        .elb = Sl(-0.9f, -0.3f, -0.15f, -0.15f, -0.5f, -0.9f),
        .tp = Sl(0, -0.35f, -0.38f, 0.42f, 0.36f, 0),
        .hy = Sl(0, 0.55f, 0.6f, -0.9f, -0.55f, 0),
        .nk = Sl(0, -0.4f, -0.42f, 0.25f, 0.2f, 0),
        .jw = Sl(0, 0.6f, 0.3f, 0.6f, 0.4f, 0),
        .fr = Sl(0, 0.8f, 0.9f, 1, 0.8f, 0),
    };
    return {classic, hammer, rake, gore, showboat};
}

}  // namespace

const std::array<SweepSet, SmashSets::Count>& SmashSets::Sweeps() {
    static const auto sets = MakeSweeps();
    return sets;
}

const std::array<SlamSet, SmashSets::Count>& SmashSets::Slams() {
    static const auto sets = MakeSlams();
    return sets;
}

}  // namespace vantorel
