// Takes a picture of a city: tool_picture --city 3 --hour 19 --from 0,120,-260 --at 0,20,0 --size 1600x900 -o city.png
// A city is its number in the campaign or its key, or "endless." and the key of a region. Without --from and --at the
// picture shows the whole town; --street N stands on one of its streets. Each -o takes a picture with what was said so
// far, so one call can take many of a city: tool_picture --city 3 --hour 11 -o day.png --hour 23 -o night.png
// --skin ID puts a kaiju on a street, --pose ACT:SECONDS (sweep, slam, stomp, walk, roar, rest) moves it, and --view
// looks at it: play, front, side, face or skins.
// --isle N shows the world map instead: --stars 01233 says how far its towns are wrecked, --zoom 0.2 goes near, --town
// N to one of them, and --wreck FROM:SECONDS is a moment while that town is torn down from FROM stars. --turn
// YAW,PITCH looks from elsewhere, and --skin works, too.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <iostream>
#include <memory>
#include <vector>

#include "Engine/App.h"
#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Light.h"
#include "Engine/Picture.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/CityRender/CityLook.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/SkyAndSea.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Render/VantPostFeature.h"
#include "Runtime/Sim/Kaiju/BodyState.h"
#include "Runtime/Sim/Kaiju/KaijuModel.h"
#include "Runtime/Sim/Kaiju/SmashSets.h"

using namespace vantorel;

namespace {

struct Shot {
    std::string stars = "00000";  // of an isle
    int town = -1;
    float zoom = 1, yaw = 0, pitch = 0;
    int wreckFrom = -1;
    float wreckAt = 0;

    float hour = 11;
    Vec3 from{-130, 150, -330}, at{0, 10, -20};
    int street = -1;
    float fieldOfView = 45;
    std::string skin, pose = "rest", view;
    std::string file = "city.png";
};

struct Wish {
    std::string city = "0";
    int isle = -1;
    int width = 1280, height = 720;
    std::vector<Shot> shots;
};

// The moves' main lines, enough to judge a body in them.
void Pose(BodyState& body, const std::string& wish) {
    const size_t colon = wish.find(':');
    const std::string act = wish.substr(0, colon);
    const float t = colon == std::string::npos ? 0 : std::strtof(wish.c_str() + colon + 1, nullptr);
    const auto style = static_cast<size_t>(body.skin->smash);
    const SweepSet& sweep = SmashSets::Sweeps()[style];
    const SlamSet& slam = SmashSets::Slams()[style];
    auto at = [&](const KeyTrack& track, float rest) { return track.empty() ? rest : Track::Eval(t, track); };

    struct Arm {
        float lift = -0.7f, yaw = 0, elbow = -0.9f;
    };
    std::array<Arm, 2> arms;
    float twist = 0, pitch = 0, hips = 0, neck = 0, jaw = 0, roll = 0, headTurn = 0, headPitch = 0, walk = 0;
    std::array<Vec2, 2> legs;
    if (act == "sweep") {
        arms[1] = {at(sweep.lift, -0.7f), at(sweep.yaw, 0), at(sweep.elb, -0.9f)};
        arms[0] = {at(sweep.off, -0.7f), -at(sweep.offYaw, 0), at(sweep.offElb, -0.9f)};
        twist = at(sweep.tw, 0), pitch = at(sweep.tp, 0), hips = at(sweep.hy, 0), roll = at(sweep.roll, 0);
        neck = at(sweep.nk, 0), jaw = at(sweep.jw, 0), headTurn = at(sweep.hw, 0);
    } else if (act == "slam") {
        arms[1] = {at(slam.lift, -0.7f), at(slam.yo, 0), at(slam.elb, -0.9f)};
        arms[0] = {arms[1].lift, -arms[1].yaw, arms[1].elbow};
        pitch = at(slam.tp, 0), hips = at(slam.hy, 0), neck = at(slam.nk, 0), jaw = at(slam.jw, 0);
        headPitch = at(slam.hp, 0);
    } else if (act == "stomp") {
        legs[0] = {-1.15f, 1.25f}, hips = 0.42f, pitch = -0.14f, jaw = 0.25f, neck = -0.15f;
        arms[0] = arms[1] = {-1.25f, 0, -1.2f};
    } else if (act == "roar") {
        pitch = -0.13f, neck = -0.5f, headPitch = -0.3f, jaw = 0.6f;
        arms[0] = {-1.1f, -0.35f, -0.7f}, arms[1] = {-1.1f, 0.35f, -0.7f};
    } else if (act == "walk") {
        walk = 1;
        for (int i = 0; i < 2; i++) {
            const float side = i == 0 ? -1.0f : 1.0f;
            legs[i] = {0.55f * side * std::sin(t), 0.9f * std::max(0.0f, -side * std::cos(t))};
            arms[i].lift -= 0.25f * side * std::sin(t);
        }
    }

    const KaijuRigParts& rig = body.rig;
    const float bob = 1.1f * walk * std::sin(t) * std::sin(t);
    for (int i = 0; i < 2; i++) {
        const auto& [lift, yaw, elbow] = arms[i];
        const float raise = M3::SmoothStep(0.25f, 0.6f, -0.7f - lift);
        const float outward = rig.armScale * yaw * static_cast<float>(body.arms[i].side);
        const float raw = rig.armScale * (lift + 0.7f) - 0.7f -
                          raise * (1 - 0.5f * M3::SmoothStep(0.5f, 1.3f, outward)) * rig.armBack;
        const float floor = -(rig.armLift - 0.4f * M3::SmoothStep(0.2f, 0.8f, outward));
        body.arms[i].shoulder.Set(std::max(raw, floor), rig.armScale * yaw, 0);
        body.arms[i].elbow.Set(
            rig.armScale * (elbow + 0.9f) - 0.9f + raise * rig.elbowBend - std::max(0.0f, floor - raw) * rig.liftElbow,
            0, 0);
        body.legs[i].hip.Set(legs[i].x, 0, 0);
        body.legs[i].knee.Set(legs[i].y, 0, 0);
        body.legs[i].foot.Set(-legs[i].x - legs[i].y, 0, 0);
        Vec3 place = body.legs[i].hip.t->LocalPosition();
        place.y = rig.hipY - bob;
        body.legs[i].hip.t->SetLocalPosition(place);
    }
    Vec3 place = body.hips.t->LocalPosition();
    place.y = rig.hipY - bob + hips;
    body.hips.t->SetLocalPosition(place);
    body.monRoot.Set(0, 0, roll);
    body.torso.Set(0.3f + pitch + 0.1f * walk, twist, 0);
    body.neck.Set(-0.4f + neck, 0, 0);
    body.head.Set(headPitch, headTurn, 0);
    body.jaw.Set(jaw * rig.jawScale, 0, 0);
    for (int i = 0; i < static_cast<int>(body.tail.size()); i++)
        body.tail[i].Set(i == 0 ? 0 : 0.035f, 0.05f * std::sin(0.55f * static_cast<float>(i) + t), 0);
}

// The city at the wished hour, without a game in it.
class View : public Behaviour {
public:
    explicit View(const std::string& name) {
        auto assets = std::make_shared<VantAssets>();
        KaijuModel::AddTo(*assets);
        Mats::Assets = assets;
        camera_ = &Node::Make("camera").Add<Camera>();
        camera_->near = 1;
        camera_->far = 2600;
        sun_ = &Node::Make("sun").Add<Light>();

        const CityDef def = Named(name);
        W::Beach = def.beach && !def.endless;
        R::Seed(def.seed);
        city_ = std::make_unique<City>(def);
        city_->Generate();
        W::Wet = city_->water;
        render_ = std::make_unique<CityRender>(*city_);
        render_->Build();
        world_ = std::make_unique<SkyAndSea>(*city_);
        std::cout << def.name << ": " << city_->buildings.size() << " buildings, " << city_->chunks.size()
                  << " chunks, " << city_->trees.size() << " trees\n";
        Latest = this;
    }

    void Aim(const Shot& shot) {
        Vec3 from = shot.from, at = shot.at;
        if (shot.street >= 0) StandOnStreet(shot.street, from, at);
        if (const SkinDef* skin = Skins::Find(shot.skin)) {
            if (kaiju_.skin != skin) {
                if (kaiju_.monster) kaiju_.monster->DestroyNow();
                kaiju_.Build(*skin, nullptr);
                kaiju_.monster->SetPosition({W::ROADS[2], 0, -57});
            }
            Pose(kaiju_, shot.pose);
            const Vec3 middle = kaiju_.monster->Position() + Vec3(0, 13, 0);
            if (shot.view == "play") at = middle, from = at + Vec3(0, 47, -85);
            if (shot.view == "front") at = middle, from = at + Vec3(10, 5, 50);
            if (shot.view == "side") at = middle, from = at + Vec3(-48, 4, -12);
            if (shot.view == "skins") at = middle, from = at + Vec3(12, 3, 41);
            if (shot.view == "face") at = kaiju_.head.t->Position() + Vec3(0, 0, 3), from = at + Vec3(7, 0, 15);
        }
        camera_->GetNode().SetPose(from, LookRotation(at - from));
        camera_->fieldOfView = shot.fieldOfView;
        Tod::Begin(shot.hour);
        if (kaiju_.skin) {  // the night's light on hide and plates, as in play
            const float night = Tod::Now().night;
            kaiju_.plateMat->Set("_Emis", Vec4(Col::Mul(kaiju_.plateEmis, 0.12f + 0.2f * night)));
            for (const MaterialRef& hide : {kaiju_.skinMat, kaiju_.hideMat, kaiju_.bellyMat})
                hide->Set("_Emis", Vec4(0.025f, 0.0375f, 0.06f, 0.5f) * night);
        }
        if (city_->def.endless) LoadAround(from);
    }

    static inline View* Latest = nullptr;

protected:
    void LateUpdate() override {
        CityLook::Apply(city_->def, sun_, camera_, static_cast<float>(Clock::GameTime));
        Vec3 eye = camera_->GetNode().Position();
        TreeLod::Eye = eye;
        world_->Update(eye);
        render_->Draw();
    }

private:
    static CityDef Named(const std::string& name) {
        for (int region = 0; region < static_cast<int>(City::Regions().size()); region++)
            if (name == "endless." + City::Regions()[region].key) return City::Endless(7, region);
        for (const CityDef& def : City::Cities())
            if (def.key == name) return def;
        return City::Cities()[static_cast<size_t>(std::atoi(name.c_str())) % City::Cities().size()];
    }

    // The tiles next to the eye, and plain boxes as far as one sees.
    void LoadAround(const Vec3& eye) {
        auto column = static_cast<int>(std::floor(eye.x / City::TILE + 0.5f));
        int row = std::min(static_cast<int>(std::floor(eye.z / City::TILE + 0.5f)), 0);
        auto live = [&](int tx, int tz) {
            return std::ranges::any_of(city_->tiles,
                                       [&](const auto& tile) { return tile->tx == tx && tile->tz == tz; });
        };
        for (int tz = row - 1; tz <= std::min(row + 1, 0); tz++) {
            for (int tx = column - 1; tx <= column + 1; tx++) {
                if (live(tx, tz)) continue;
                auto tile = city_->MakeTile(tx, tz);
                city_->AddTile(tile);
                render_->AddTile(*tile);
            }
        }
        render_->UpdateFar(column, row, live);
        render_->skyline.Build(*city_, eye);
    }

    // Eye height above a lane of a village, or above a street of the grid next to downtown.
    void StandOnStreet(int number, Vec3& from, Vec3& at) const {
        if (city_->def.layout == Layout::Village && !city_->lanes.empty()) {
            const City::Lane& lane = city_->lanes[static_cast<size_t>(number) % city_->lanes.size()];
            size_t last = lane.pts.size() - 1;
            from = lane.pts[last / 4];
            at = lane.pts[std::min(last / 4 + 8, last)];
        } else {
            auto road = static_cast<size_t>(number) % W::ROADS.size();
            from = {W::ROADS[road] + 1.5f, 0, city_->def.dt.y - 75};
            at = from + Vec3(0, 0, 60);
            if (number >= static_cast<int>(W::ROADS.size())) {
                from = {city_->def.dt.x - 75, 0, W::ROADS[road] + 1.5f};
                at = from + Vec3(60, 0, 0);
            }
        }
        from.y = std::max(W::GroundY(from.x, from.z), 0.0f) + 2.6f;
        at.y = from.y + 5;
    }

    Camera* camera_;
    BodyState kaiju_;
    Light* sun_;
    std::unique_ptr<City> city_;
    std::unique_ptr<CityRender> render_;
    std::unique_ptr<SkyAndSea> world_;
};

// The world map, without its screen.
class Isle : public Behaviour {
public:
    explicit Isle(int page) : page_(page) {
        auto assets = std::make_shared<VantAssets>();
        KaijuModel::AddTo(*assets);
        Mats::Assets = assets;
        auto& camera = Node::Make("camera").Add<Camera>();
        auto& sun = Node::Make("sun").Add<Light>();
        map_ = std::make_unique<MapWorld>(&camera, &sun);
        Latest = this;
    }

    void Aim(const Shot& shot) {
        const std::vector<MapSlot> slots(MapWorld::Isles()[page_].slots.begin(), MapWorld::Isles()[page_].slots.end());
        for (size_t k = 0; k < slots.size() && k < shot.stars.size(); k++) {
            constexpr int MASKS[] = {0, 1, 3, 7};
            Progress::ResetPick(slots[k].pick);
            if (const int stars = std::clamp(shot.stars[k] - '0', 0, 3)) Progress::Win(slots[k].pick, MASKS[stars]);
        }
        Skins::ForceId = shot.skin;
        map_->Show(false);
        map_->Show(true, page_);
        map_->zoom = shot.zoom;
        map_->yaw = shot.yaw;
        map_->pitch = shot.pitch;
        if (shot.town >= 0 && shot.town < static_cast<int>(slots.size())) {
            const MapSlot& slot = slots[shot.town];
            map_->hold = true;
            map_->focus = {slot.ox, 0, slot.oz};
            map_->focusZoom = shot.zoom;
            if (shot.wreckFrom >= 0) Wreck(slot.pick, shot);
        }
        map_->Snap();
        map_->Update(0);
    }

    static inline Isle* Latest = nullptr;

protected:
    void LateUpdate() override { map_->ApplyLook(); }

private:
    void Wreck(int pick, const Shot& shot) {
        const auto town = map_->BeginWreck(pick, shot.wreckFrom, MapWorld::StarsOf(pick));
        if (!town) return;
        map_->driven = true;
        map_->kaiju->pos = town->walk.front();
        const float length = MapGeo::Length(town->walk);
        for (float t = 0; t <= shot.wreckAt; t += 1 / 60.0f) {
            if (t <= town->walkSecs) map_->kaiju->Step(MapGeo::On(town->walk, length * t / town->walkSecs));
            map_->kaiju->wade = map_->SeaDepth(map_->kaiju->pos);
            map_->kaiju->Update(1 / 60.0f, t);
        }
        map_->ShowClock(shot.wreckAt);
    }

    int page_;
    std::unique_ptr<MapWorld> map_;
};

bool Read(int argc, char** argv, Wish& wish) {
    Shot shot;
    for (int i = 1; i < argc; i += 2) {
        std::string name = argv[i];
        if (i + 1 == argc) return false;
        const char* value = argv[i + 1];
        auto point = [&](Vec3& p) { return std::sscanf(value, "%f,%f,%f", &p.x, &p.y, &p.z) == 3; };
        bool fine = true;
        if (name == "--city")
            wish.city = value;
        else if (name == "--isle")
            fine = std::sscanf(value, "%d", &wish.isle) == 1 && wish.isle >= 0 &&
                   wish.isle < static_cast<int>(City::Regions().size());
        else if (name == "--stars")
            shot.stars = value;
        else if (name == "--town")
            fine = std::sscanf(value, "%d", &shot.town) == 1, shot.wreckFrom = -1;
        else if (name == "--zoom")
            fine = std::sscanf(value, "%f", &shot.zoom) == 1;
        else if (name == "--turn")
            fine = std::sscanf(value, "%f,%f", &shot.yaw, &shot.pitch) == 2;
        else if (name == "--wreck")
            fine = std::sscanf(value, "%d:%f", &shot.wreckFrom, &shot.wreckAt) == 2;
        else if (name == "--hour")
            fine = std::sscanf(value, "%f", &shot.hour) == 1;
        else if (name == "--from")
            fine = point(shot.from), shot.street = -1, shot.view.clear();
        else if (name == "--at")
            fine = point(shot.at), shot.street = -1;
        else if (name == "--street")
            fine = std::sscanf(value, "%d", &shot.street) == 1;
        else if (name == "--fov")
            fine = std::sscanf(value, "%f", &shot.fieldOfView) == 1;
        else if (name == "--size")
            fine = std::sscanf(value, "%dx%d", &wish.width, &wish.height) == 2;
        else if (name == "--skin")
            shot.skin = value, fine = Skins::Find(value) != nullptr;
        else if (name == "--pose")
            shot.pose = value;
        else if (name == "--view")
            shot.view = value;
        else if (name == "-o")
            shot.file = value, wish.shots.push_back(shot);
        else
            fine = false;
        if (!fine) return false;
    }
    if (wish.shots.empty()) wish.shots.push_back(shot);
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    Wish wish;
    if (!Read(argc, argv, wish)) {
        std::cerr
            << "tool_picture [--city NUMBER|KEY] [--size WxH] { [--hour H] [--from X,Y,Z] [--at X,Y,Z] [--street N]"
               " [--fov DEGREES] [--skin ID] [--pose ACT:SECONDS] [--view play|front|side|face|skins] [-o FILE.png] "
               "}\n"
               "tool_picture --isle NUMBER [--size WxH] { [--stars 01233] [--zoom SHARE] [--turn YAW,PITCH] [--town N] "
               "[--wreck FROM:SECONDS] [--skin ID] [-o FILE.png] }\n";
        return 2;
    }
    Clock::SetReal(0);
    VantPostFeature::Install();
    VantPostFeature::TiltAmount = 0;
    VantPostFeature::AO = true;
    Scene::Build = [&] {
        Node& view = Node::Make("view");
        if (wish.isle >= 0)
            view.Add<Isle>(wish.isle);
        else
            view.Add<View>(wish.city);
    };
    if (!App::Start({.width = wish.width, .height = wish.height, .hidden = true, .realTime = false})) return 1;
    App::Frame();
    bool saved = true;
    for (const Shot& shot : wish.shots) {
        if (Isle::Latest)
            Isle::Latest->Aim(shot);
        else
            View::Latest->Aim(shot);
        App::Frame();
        if (Files::Write(shot.file, TakePicture().Png()))
            std::cerr << shot.file << "\n";
        else
            saved = false;
    }
    App::Stop();
    return saved ? 0 : 1;
}
