// Searchlights sweep the sky until the kaiju's head comes into their reach.
#include <gtest/gtest.h>

#include <algorithm>

#include "Runtime/App/Level.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Props/Props.h"
#include "Runtime/Sim/Sim.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

TEST(Searchlights, FollowAKaijuInReachAndLightIt) {
    test::GameDriver game({.graphics = false});
    game.Frames(2);
    Level::LoadCity(1, false, true);
    game.Frames(3);
    Sim& sim = *Sim::I;
    sim.StartGame(false);
    const auto found = std::ranges::find_if(sim.props.props, [](const auto& p) { return p->k == PKind::searchlight; });
    ASSERT_NE(found, sim.props.props.end());
    const Prop& light = **found;

    struct Case {
        float hour, size, away;
        bool followed, lit;
    };
    for (const Case& c : {Case{23, 0.6f, 45, true, true},
                          {23, 0.6f, 55, false, false},
                          {23, 2.1f, 180, true, true},
                          {12, 2.1f, 60, true, false}}) {
        SCOPED_TRACE(c.away);
        Tod::Begin(c.hour);
        sim.M.S = c.size;
        sim.M.y = 0;
        const Vec3 out = Normalized({light.pos.x, 0, light.pos.z});
        sim.M.pos = light.pos + c.away * out;
        sim.camera->GetNode().SetPosition(sim.M.pos + 60.0f * out + Vec3(0, 30, 0));
        for (int i = 0; i < 300; i++) sim.props.UpdateSearchlights(1 / 60.0f);
        EXPECT_EQ(light.sl->track, c.followed);
        EXPECT_LE(std::ranges::count_if(sim.props.props, [](const auto& p) { return p->sl && p->sl->track; }), 2);
        EXPECT_EQ(sim.fx.spots[0].intensity > 0, c.lit);
        const Vec3 head = Normalized(sim.kaiju.ToWorld(0, 26, 3) - light.pos);
        EXPECT_EQ(glm::dot(light.sl->aim, head) > 0.97f, c.followed) << glm::dot(light.sl->aim, head);
    }
}
