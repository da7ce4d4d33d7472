// Boats float, lanterns stand on the quays, and bridges lead from land to land.
#include <gtest/gtest.h>

#include <cmath>
#include <map>

#include "Runtime/App/Level.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

std::pair<Vec2, Vec2> Keel(const Prop& boat) {
    const Vec2 middle(boat.pos.x, boat.pos.z);
    const Vec2 ahead = (boat.k == PKind::gondola ? 5.5f : 3.3f) * Vec2(std::sin(boat.yaw), std::cos(boat.yaw));
    return {middle - ahead, middle + ahead};
}

}  // namespace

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
        std::vector<const Prop*> moored;
        int boats = 0;
        for (const auto& p : Sim::I->props.props) {
            const auto shore = [&](float ahead) {
                return water.Shore(p->pos.x + ahead * std::sin(p->yaw), p->pos.z + ahead * std::cos(p->yaw));
            };
            count[p->k]++;
            boats += Floats(p->k);
            if (Floats(p->k)) EXPECT_GT(shore(0), 0);
            if (Floats(p->k) && !p->drive) moored.push_back(p.get());
            if (p->k == PKind::light) EXPECT_LT(shore(0), 0);
            if (p->k != PKind::bridge) continue;
            EXPECT_GT(shore(0), 0);
            EXPECT_LT(shore(6.3f), 0);
            EXPECT_LT(shore(-6.3f), 0);
        }
        for (const Prop* boat : moored)
            for (const Prop* other : moored) {
                if (boat == other) continue;
                const auto [stern, bow] = Keel(*other);
                for (const Vec2& end : {Keel(*boat).first, Keel(*boat).second})
                    EXPECT_GT(WaterMap::SdSeg(end.x, end.y, stern, bow), 0.5f) << end.x << ", " << end.y;
            }
        EXPECT_GE(count[PKind::light], c.lanterns);
        EXPECT_GE(count[PKind::bridge], c.bridges);
        EXPECT_GE(boats, c.boats);
    }
}
