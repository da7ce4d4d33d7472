#include <gtest/gtest.h>

#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/App/M3.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Army/ArmyWork.h"
#include "Runtime/Sim/Army/UnitStep.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"
#include "Tests/Support/Player.h"

using namespace vantorel;

namespace {

// A run in a city of the campaign, in which only the military moves.
class Military : public test::Player {
protected:
    Sim& In(int city) {
        game.Frames(2);
        WinCities(30);
        return game.Play(city);
    }
    static void Pass(Sim& sim, float seconds, const std::function<void()>& each = {}) {
        for (float t = 0; t < seconds; t += DT) {
            sim.army.UpdateUnits(DT);
            sim.army.UpdateShots(DT);
            if (each) each();
        }
    }

    static constexpr float DT = 1.0f / 60;
    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(Military, AlertRisesWithTimeAndDamage) {
    struct Case {
        int city;
        float t;
        int leveled, level;
    };
    for (const Case& c : {
             Case{4, 10, 0, 1}, Case{4, 10, 60, 5}, Case{4, 300, 0, 5}, Case{5, 59, 100, 2}, Case{5, 61, 100, 3},
             Case{5, 111, 100, 4}, Case{5, 900, 900, 4},  // a village
             Case{0, 900, 900, 3},                        // the first one
         }) {
        Sim& sim = In(c.city);
        sim.G.t = c.t;
        sim.G.leveled = c.leveled;
        sim.army.Director(0);
        EXPECT_EQ(sim.G.level, c.level) << "city " << c.city << " after " << c.t << " s";
    }
}

TEST_F(Military, JetsHitWhoStandsStill) {
    Sim& sim = In(14);
    int bombs = 0, near = 0;
    for (int i = 0; i < 4; i++) {
        sim.army.SpawnUnit(UType::Jet);
        Pass(sim, 8, [&] {
            for (const Shot& shot : sim.army.shots)
                if (shot.kind == "bomb" && shot.pos.y + shot.vel.y * DT < 1) {
                    bombs++;
                    near += M3::GroundDistance(shot.pos, sim.M.pos) < 40;
                }
        });
    }
    EXPECT_GE(bombs, 16);
    EXPECT_GT(near * 4, bombs * 3);
}

TEST_F(Military, CarsDontStandInsideEachOther) {
    Sim& sim = In(29);
    sim.M.pos = {20, 0, -15};
    for (int i = 0; i < 12; i++) sim.army.SpawnUnit(i % 2 ? UType::Police : UType::Tank);
    Pass(sim, 30);
    int inside = 0, frames = 0;  // pairs, in all frames
    Pass(sim, 30, [&] {
        frames++;
        for (const auto& a : sim.army.units)
            for (const auto& b : sim.army.units)
                inside += a->id < b->id && M3::GroundDistance(a->mesh->Position(), b->mesh->Position()) < 3;
    });
    EXPECT_EQ(sim.army.units.size(), 12u);
    EXPECT_LT(inside, frames / 2);
}

TEST_F(Military, WhatIsDestroyedLiesOnTheStreetAndGoes) {
    Sim& sim = In(4);
    for (int type = 0; type < 9; type++) {
        if (type == static_cast<int>(UType::Troop))
            sim.army.SpawnTroop({0, 0, 0});
        else
            sim.army.SpawnUnit(static_cast<UType>(type));
    }
    for (const auto& unit : sim.army.units) {
        sim.army.DestroyUnit(*unit);
        sim.army.DestroyUnit(*unit);
    }
    EXPECT_EQ(sim.G.kills, 9);
    Pass(sim, 6);
    for (const auto& wreck : sim.army.units) {
        if (Army::IsAir(wreck->type)) continue;
        for (const Ref<MeshRenderer>& part : wreck->renderers)
            if (part->Live()) EXPECT_GT(part->WorldBounds().Min().y, -0.5f) << wreck->label;
    }
    Pass(sim, 9);
    EXPECT_TRUE(sim.army.units.empty());
    EXPECT_EQ(sim.army.work->unitRoot->ChildCount(), sim.army.shots.size());
}

TEST_F(Military, AResetLeavesNothing) {
    Sim& sim = In(4);
    for (UType type : {UType::Heli, UType::Attack, UType::Tank, UType::Missile}) sim.army.SpawnUnit(type);
    Pass(sim, 5);
    sim.army.ResetMilitary();
    EXPECT_TRUE(sim.army.units.empty() && sim.army.shots.empty());
    EXPECT_EQ(sim.army.work->unitRoot->ChildCount(), 0u);
}
