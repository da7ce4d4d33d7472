// Takes a picture of a city: tool_picture --city 3 --hour 19 --from 0,120,-260 --at 0,20,0 --size 1600x900 -o city.png
// A city is its number in the campaign or its key. Without --from and --at the picture shows the whole town.
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>

#include "Engine/App.h"
#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Globals.h"
#include "Engine/Light.h"
#include "Engine/Picture.h"
#include "Engine/RenderSettings.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/City/Themes.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/CityRender/SkyAndSea.h"
#include "Runtime/CityRender/TreeLod.h"
#include "Runtime/Render/Lighting.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/VantPostFeature.h"

using namespace vantorel;

namespace {

struct Wish {
    std::string city = "0";
    float hour = 11;
    Vec3 from{-130, 150, -330}, at{0, 10, -20};
    int width = 1280, height = 720;
    float fieldOfView = 45;
    std::string file = "city.png";
};

// The city at the wished hour, without a game in it.
class View : public Behaviour {
public:
    explicit View(const Wish& wish) : wish_(wish) {
        Node& eye = Node::Make("camera");
        eye.SetPose(wish.from, LookRotation(wish.at - wish.from));
        camera_ = &eye.Add<Camera>();
        camera_->fieldOfView = wish.fieldOfView;
        camera_->near = 1;
        camera_->far = 2600;
        sun_ = &Node::Make("sun").Add<Light>();

        const auto& cities = City::Cities();
        const CityDef* def = &cities[static_cast<size_t>(std::atoi(wish.city.c_str())) % cities.size()];
        for (const CityDef& one : cities)
            if (one.key == wish.city) def = &one;
        W::Beach = def->beach && !def->endless;
        R::Seed(def->seed);
        city_ = std::make_unique<City>(*def);
        city_->Generate();
        W::Wet = city_->water;
        render_ = std::make_unique<CityRender>(*city_);
        render_->Build();
        world_ = std::make_unique<SkyAndSea>(*city_);
        std::cout << def->name << ": " << city_->buildings.size() << " buildings, " << city_->chunks.size()
                  << " chunks, " << city_->trees.size() << " trees\n";
        Tod::Begin(wish.hour);
    }

protected:
    void LateUpdate() override {
        const CityTheme* theme = city_->def.theme.get();
        const TodState& now = Tod::Now();
        const TodState& tinted = Themes::Tint(now, theme);
        auto time = static_cast<float>(Clock::GameTime);
        if (theme)
            Lighting::Apply(tinted, sun_, time, theme->roof, theme->concrete);
        else
            Lighting::Apply(tinted, sun_, time);
        Globals::Set("_VantFogRange", Vec4(tinted.near, tinted.far, 0, 0));
        camera_->clear = {Col::Encode(now.fog.r), Col::Encode(now.fog.g), Col::Encode(now.fog.b)};
        Globals::Set("_VantExposure", now.exp);
        Globals::Set("_VantBloom", Vec4(now.bloom, 0.6f, 0.85f, 0));
        Vec3 eye = camera_->GetNode().Position();
        TreeLod::Eye = eye;
        world_->Update(eye);
        render_->Draw();
    }

private:
    Wish wish_;
    Camera* camera_;
    Light* sun_;
    std::unique_ptr<City> city_;
    std::unique_ptr<CityRender> render_;
    std::unique_ptr<SkyAndSea> world_;
};

bool Read(int argc, char** argv, Wish& wish) {
    for (int i = 1; i < argc; i += 2) {
        std::string name = argv[i];
        if (i + 1 == argc) return false;
        const char* value = argv[i + 1];
        auto point = [&](Vec3& p) { return std::sscanf(value, "%f,%f,%f", &p.x, &p.y, &p.z) == 3; };
        bool fine = true;
        if (name == "--city")
            wish.city = value;
        else if (name == "--hour")
            fine = std::sscanf(value, "%f", &wish.hour) == 1;
        else if (name == "--from")
            fine = point(wish.from);
        else if (name == "--at")
            fine = point(wish.at);
        else if (name == "--fov")
            fine = std::sscanf(value, "%f", &wish.fieldOfView) == 1;
        else if (name == "--size")
            fine = std::sscanf(value, "%dx%d", &wish.width, &wish.height) == 2;
        else if (name == "-o")
            wish.file = value;
        else
            fine = false;
        if (!fine) return false;
    }
    return true;
}

}  // namespace

int main(int argc, char** argv) {
    Wish wish;
    if (!Read(argc, argv, wish)) {
        std::cerr << "tool_picture [--city NUMBER|KEY] [--hour H] [--from X,Y,Z] [--at X,Y,Z] [--fov DEGREES]"
                     " [--size WxH] [-o FILE.png]\n";
        return 2;
    }
    Clock::SetReal(0);
    VantPostFeature::Install();
    VantPostFeature::TiltAmount = 0;
    Scene::Build = [&] { Node::Make("view").Add<View>(wish); };
    if (!App::Start({.width = wish.width, .height = wish.height, .hidden = true, .realTime = false})) return 1;
    App::Frame();
    App::Frame();
    Bytes png = TakePicture().Png();
    std::ofstream out(wish.file, std::ios::binary);
    out.write(reinterpret_cast<const char*>(png.data()), static_cast<std::streamsize>(png.size()));
    bool written = static_cast<bool>(out.flush());
    std::cerr << (written ? "" : "can't write ") << wish.file << "\n";
    App::Stop();
    return written ? 0 : 1;
}
