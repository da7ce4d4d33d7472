// Power-ups: where they stand, and which ones work.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/Sim/Powers/PU.h"

namespace vantorel {

class Node;
struct Chunk;
struct PowerWork;

struct PowerState {
    // Every table is by PU.
    static constexpr int POWERS = 6;
    static constexpr std::array<const char*, POWERS> PU_NAME = {"Overcharge", "Adrenaline", "Armour",
                                                                "Fury",       "Frenzy",     "Titan"};
    static constexpr std::array<float, POWERS> PU_TIME = {15, 20, 20, 15, 20, 10};
    static constexpr std::array<float, POWERS> PU_WEIGHT = {1, 1, 1, 1, 0.6f, 0.3f};
    static constexpr std::array<const char*, POWERS> PU_COL = {"#7df0ff", "#8dff7a", "#8ab4ff",
                                                               "#ff6a3c", "#ffd84a", "#ff5ad8"};
    static constexpr int PU_SOURCES = 2;
    static constexpr float PU_BEAM = 150;   // height of the light over a source
    static constexpr float TITAN_S = 2.6f;  // least size under Titan
    std::array<float, POWERS> powerT{};     // seconds left
    float puRespawn = 0;                    // until an endless city gets its next source

    struct PowerSource {
        PU type = PU::Overcharge;
        Chunk* host = nullptr;  // stands on its roof
        Vec3 top{0};
        Ref<Node> root;
    };
    std::vector<std::shared_ptr<PowerSource>> sources;

    std::shared_ptr<PowerWork> work;  // what is seen of them
};

}  // namespace vantorel
