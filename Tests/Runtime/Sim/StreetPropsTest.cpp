// What stands in the streets, how it breaks, drives and flees, and that a new run finds it whole.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Node.h"
#include "Runtime/App/Level.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Props/PropView.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"
#include "Tests/Support/GameDriver.h"

using namespace vantorel;

namespace {

constexpr float STEP = 1.0f / 60;

class StreetProps : public testing::Test {
protected:
    StreetProps() { game.Frames(2); }

    static Sim& S() { return *Sim::I; }
    void Enter(int pick) {
        Level::LoadCity(pick, false, true);
        game.Frames(3);
    }
    static Prop& First(PKind k) {
        return **std::ranges::find_if(S().props.props, [&](const auto& p) { return p->k == k && p->st == PSt::ok; });
    }
    // Seconds until `done`, or `most`.
    template <class Done>
    static float Until(float most, Done&& done) {
        float t = 0;
        for (; t < most && !done(); t += STEP) S().props.UpdateProps(STEP);
        return t;
    }

    test::GameDriver game{{.graphics = false}};
};

}  // namespace

TEST_F(StreetProps, StandWhereTheyBelong) {
    struct Case {
        int pick;
        PKind kind;  // what one knows the streets by
        int least;
    };
    for (const Case& c : {Case{0, PKind::light, 20},
                          {3, PKind::car, 250},
                          {6, PKind::tower, 5},
                          {16, PKind::signal, 80},
                          {20, PKind::light, 40},
                          {22, PKind::gondola, 30},
                          {29, PKind::board, 20},
                          {31, PKind::light, 800}}) {
        SCOPED_TRACE(c.pick);
        Enter(c.pick);
        const City& city = S().city;
        std::vector<const Prop*> parked;
        int count = 0;
        for (const auto& p : S().props.props) {
            count += p->k == c.kind;
            if (p->k == PKind::light)
                for (const City::Lane& lane : city.lanes)
                    for (size_t i = 1; i < lane.pts.size() && !lane.canal; i++)
                        ASSERT_GE(WaterMap::SdSeg(p->pos.x, p->pos.z, {lane.pts[i - 1].x, lane.pts[i - 1].z},
                                                  {lane.pts[i].x, lane.pts[i].z}),
                                  lane.w / 2);
            if (p->chunk) ASSERT_FALSE(GetsPitch(*p->chunk->bld, city.def.theme.get()));
            const bool parks = HasEngine(p->k) && !p->drive && !p->rail;
            if (parks || p->k == PKind::signal)
                for (const Vec3& green : city.greens)
                    ASSERT_GE(M3::Hypot(p->pos.x - green.x, p->pos.z - green.y), green.z);
            if (!parks) continue;
            for (const Prop* other : parked) ASSERT_GT(M3::GroundDistance(p->pos, other->pos), 1.9f);
            if (!city.def.endless) parked.push_back(p.get());
        }
        EXPECT_GE(count, c.least);
        S().Validate();
    }
}

TEST_F(StreetProps, BreakByTheirKind) {
    struct Case {
        int pick;
        PKind kind;
        PSt after;  // a foot came down on it
        bool hashed;
    };
    for (const Case& c : {Case{1, PKind::light, PSt::bent, true},
                          {1, PKind::bus, PSt::crushed, true},
                          {1, PKind::tower, PSt::fly, false},
                          {22, PKind::gondola, PSt::fade, false}}) {
        SCOPED_TRACE(static_cast<int>(c.kind));
        if (Level::CityIndex != c.pick) Enter(c.pick);
        Prop& p = First(c.kind);
        const double before = S().G.damage;
        S().props.PropCrush(&p, p.pos + Vec3(1, 0, 0));
        EXPECT_EQ(p.st, c.after);
        EXPECT_EQ(p.hk != Prop::UNHASHED, c.hashed);
        const double paid = S().G.damage - before;
        S().props.PropCrush(&p, p.pos);
        S().props.PropFling(&p, 0, 5, 0, 1);
        EXPECT_EQ(S().G.damage - before, paid) << "pays once";
        EXPECT_NE(p.st, PSt::ok);
        S().Validate();
        S().ResetWorld();
        EXPECT_EQ(p.st, PSt::ok);
        EXPECT_EQ(p.pos, p.homePos);
        EXPECT_FALSE(p.paid);
    }
}

TEST_F(StreetProps, AreFoundByTheirOwnReach) {
    Enter(22);
    Prop& bus = First(PKind::vaporetto);
    const auto found = [&](float away) {
        bool hit = false;
        S().props.PropsNear(bus.pos + Vec3(away, Props::PK(&bus).h, 0), 1, [&](Prop* p) {
            hit |= p == &bus;
            S().props.PropsNear(p->pos, 1, [](Prop*) {});
        });
        return hit;
    };
    for (float side : {-1.0f, 1.0f}) {
        EXPECT_TRUE(found(side * 10.9f));
        EXPECT_FALSE(found(side * 11.1f));
    }
}

TEST_F(StreetProps, ThrownOnesLieOnABroadSideAndGo) {
    Enter(1);
    for (int i = 0; i < 30; i++) {
        Prop& car = First(PKind::car);
        const float spin = 3 + 0.2f * static_cast<float>(i);
        S().props.PropFling(&car, 3, 8, -2, spin);
        ASSERT_LT(Until(9, [&] { return car.st == PSt::fade; }), 8);
        Until(0.5f, [] { return false; });
        if (W::InWater(car.pos.x, car.pos.z)) continue;
        const Vec3 nose = car.q * Vec3(0, 0, 1);
        EXPECT_LT(std::abs(nose.y), 0.1f);
        const float ground = S().fx.SurfaceY(car.pos.x, car.pos.z);
        EXPECT_GT(car.pos.y, ground - 0.01f);
        EXPECT_LT(car.pos.y, ground + 2);
        EXPECT_LT(Until(4, [&] { return car.st == PSt::gone; }), 3);
    }
    Prop& fountain = First(PKind::fountain);
    S().props.PropFling(&fountain, 1, 9, 2, 9);
    Until(9, [&] { return fountain.st == PSt::fade; });
    Until(0.5f, [] { return false; });
    EXPECT_GT(std::abs((fountain.q * Vec3(0, 1, 0)).y), 0.98f) << "stands on its rim";
    S().Validate();
}

TEST_F(StreetProps, TrafficKeepsOffTheGreenAndFleesTheKaiju) {
    Enter(16);
    const Vec3 green = S().city.greens.at(0);
    for (int i = 0; i < 60; i++) {
        for (const Prop* p : S().props.drivers) ASSERT_GT(M3::Hypot(p->pos.x - green.x, p->pos.z - green.y), green.z);
        Until(0.5f, [] { return false; });
    }
    Enter(4);
    S().StartGame(false);
    S().M.pos = {0, 0, 0};
    Until(10, [] { return false; });
    for (const Prop* p : S().props.drivers)
        if (p->st == PSt::ok) EXPECT_GT(M3::GroundDistance(p->pos, S().M.pos), 100);
}

TEST_F(StreetProps, FallWithWhatCarriedThem) {
    Enter(1);
    const auto train = std::ranges::find_if(S().props.props, [](const auto& p) { return p->k == PKind::train; })->get();
    Prop& tower = First(PKind::tower);
    S().wreck.KillChunk(tower.chunk);
    for (float side : {-2.0f, 2.0f}) S().wreck.KillChunk(S().city.DeckAt(0, City::VIA_Z + side));
    EXPECT_LT(Until(55, [&] { return train->st != PSt::ok; }), 52) << "one way round takes 50 s";
    EXPECT_NE(tower.st, PSt::ok);
    EXPECT_LT(std::abs(train->pos.x), 30);
}

TEST_F(StreetProps, OfATileAreTheSameWhenItComesBack) {
    Enter(34);
    CityTile& tile = *S().city.tiles[0];
    const auto place = [&] {
        const size_t before = S().props.props.size();
        R::Seed(5);
        S().props.TileProps(tile);
        tile.props.assign(S().props.props.begin() + static_cast<std::ptrdiff_t>(before), S().props.props.end());
        S().props.AppendProps(tile.props);
    };
    const auto look = [&] {
        std::vector<std::pair<PKind, float>> all;
        for (const auto& p : tile.props) all.emplace_back(p->k, p->homePos.x);
        return all;
    };
    const auto remove = [&] {
        S().props.RemoveProps(tile.props);
        tile.props.clear();
    };
    remove();
    place();
    const auto first = look();
    const int drawn = S().props.propBatch[0]->count;
    remove();
    S().Validate();
    place();
    EXPECT_EQ(look(), first);
    EXPECT_EQ(S().props.propBatch[0]->count, drawn) << "takes the places that were left";
    S().Validate();
}

TEST_F(StreetProps, AreSeenUpToTheEdgesOfThePicture) {
    Enter(1);
    const Camera& camera = *S().camera;
    const PropView view(camera, {0, 1, 0});
    const auto at = [&](float x, float y) { return camera.GetNode().Position() + 100.0f * camera.Ray({x, y}); };
    for (const Vec2& within : {Vec2(0.5f), Vec2(0), Vec2(1), Vec2(0, 1)})
        EXPECT_GT(view.Depth(at(within.x, within.y), 0), 50) << within.x << ", " << within.y;
    for (const Vec2& beyond : {Vec2(-0.5f, 0.5f), Vec2(1.5f, 0.5f), Vec2(0.5f, 1.5f)}) {
        EXPECT_LT(view.Depth(at(beyond.x, beyond.y), 1), 0) << beyond.x << ", " << beyond.y;
        EXPECT_GE(view.Depth(at(beyond.x, beyond.y), 80), 0) << "reaches into the picture";
    }
    EXPECT_LT(view.Depth(camera.GetNode().Position() - 20.0f * camera.GetNode().Forward(), 9), 0) << "behind the eye";
}
