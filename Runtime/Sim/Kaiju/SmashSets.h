// How each smash style moves: one track of keys for every part of the pose, over the marks of the sweep and the slam.
// An empty track drives nothing.
#pragma once

#include <array>
#include <vector>

#include "Runtime/App/Track.h"
#include "Runtime/Meta/SkinDef.h"

namespace vantorel {

using KeyTrack = std::vector<Key>;

struct SweepSet {
    KeyTrack yaw, lift, elb;       // the swinging arm
    KeyTrack off, offElb, offYaw;  // the other one
    KeyTrack tw, tp;               // torso: twist, pitch
    KeyTrack hy, roll;             // hips: height; body roll
    KeyTrack nk, jw, tl, hw, fr;   // neck, jaw, tail, hip twist, frill
};

struct SlamSet {
    KeyTrack lift, yo, elb;  // both arms: lift, outward yaw, elbows
    KeyTrack tp, hy, nk, jw, fr, hp, tl;
};

struct SmashSets {
    static constexpr int Count = 5;  // by SmashStyle
    static const std::array<SweepSet, Count>& Sweeps();
    static const std::array<SlamSet, Count>& Slams();
};

}  // namespace vantorel
