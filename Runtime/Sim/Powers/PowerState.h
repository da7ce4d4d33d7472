// Power-ups: where they stand, and which ones work.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/App/L.h"
#include "Runtime/Sim/Powers/PU.h"

namespace vantorel {

class Node;
struct Chunk;
struct PowerWork;

struct PowerState {
    // Every table is by PU.
    static constexpr int POWERS = 6;
    static constexpr std::array PU_NAME = {L::N("Overcharge"), L::N("Adrenaline"), L::N("Armour"),
                                           L::N("Fury"),       L::N("Frenzy"),     L::N("Titan")};
    static constexpr std::array PU_TIME = {15.0f, 20.0f, 20.0f, 15.0f, 20.0f, 10.0f};  // seconds
    static constexpr std::array PU_WEIGHT = {1.0f, 1.0f, 1.0f, 1.0f, 0.6f, 0.3f};  // how often each stands on a roof
    static constexpr std::array PU_COL = {"#7df0ff", "#8dff7a", "#8ab4ff", "#ff6a3c", "#ffd84a", "#ff5ad8"};
    static_assert(PU_NAME.size() == POWERS && PU_TIME.size() == POWERS && PU_WEIGHT.size() == POWERS &&
                  PU_COL.size() == POWERS);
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
