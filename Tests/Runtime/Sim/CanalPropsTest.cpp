// Boats float, lanterns stand on the quays, and bridges lead from land to land.
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "Runtime/App/Level.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

TEST(CanalProps, BelongToTheirCanals) {
    test::GameDriver game({.graphics = false});
    game.Frames(2);
    struct Case {
        int pick, lanterns, bridges, boats;
    };
    for (const Case& c : {Case{20, 40, 1, 20}, {22, 100, 10, 60}, {34, 300, 50, 100}}) {
        SCOPED_TRACE(c.pick);
        Level::LoadCity(c.pick, false, true);
        game.Frames(3);
        const WaterMap& water = *Sim::I->city.water;
        std::map<PKind, int> count;
        int boats = 0;
        for (const auto& p : Sim::I->props.props) {
            const auto shore = [&](float ahead) {
                return water.Shore(p->pos.x + ahead * std::sin(p->yaw), p->pos.z + ahead * std::cos(p->yaw));
            };
            count[p->k]++;
            boats += Floats(p->k);
            if (Floats(p->k)) EXPECT_GT(shore(0), 0);
            if (p->k == PKind::light) EXPECT_LT(shore(0), 0);
            if (p->k != PKind::bridge) continue;
            EXPECT_GT(shore(0), 0);
            EXPECT_LT(shore(6.3f), 0);
            EXPECT_LT(shore(-6.3f), 0);
        }
        EXPECT_GE(count[PKind::light], c.lanterns);
        EXPECT_GE(count[PKind::bridge], c.bridges);
        EXPECT_GE(boats, c.boats);
    }
}
