// Decorations of buildings.
#pragma once

#include <array>
#include <memory>
#include <utility>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/InstData.h"
#include "Runtime/Sim/Decos/DecoRec.h"

namespace vantorel {

struct InstData;
template <class T>
class InstanceBatch;

struct DecoState {
    static constexpr int DECO_KINDS = static_cast<int>(DK::COUNT);
    static constexpr std::size_t LOOSE_MAX = 160;  // what comes off beyond that is gone at once
    static constexpr float LOOSE_FALL = 5;         // seconds after which a piece lies, wherever it is
    using DecoLists = std::array<std::vector<std::shared_ptr<DecoRec>>, DECO_KINDS>;

    // One that falls, or lies where it fell.
    struct LooseDeco {
        DecoRec* d = nullptr;
        Vec3 pivot = Vec3(0);  // centre of its shape
        Vec3 v = Vec3(0), w = Vec3(0);
        Quat q = Quat(1, 0, 0, 0);  // turned since it came loose
        Mat4 S = Mat4(1);           // its shape when it came loose, around the pivot
        float t = 0, rest = 0;      // seconds since it came loose, and since it landed
        float hy = 0, r = 0;        // half its height, half its width
        bool down = false;
    };

    DecoLists decoRecs;
    std::array<std::shared_ptr<InstanceBatch<InstData>>, DECO_KINDS> decoBatch;
    std::vector<LooseDeco> looseDecos;
    std::vector<std::pair<Vec3, Chunk*>> chimneys;  // that smoke: the top, and what it stands on

    struct DecoWork;
    std::shared_ptr<DecoWork> work;  // what only the decorations know
};

}  // namespace vantorel
