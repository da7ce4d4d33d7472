// Props as they are drawn: a batch for each kind, and further ones for its lights and pictures.
#include <array>
#include <string>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Props/PropShapes.h"
#include "Runtime/Sim/Props/PropTextures.h"
#include "Runtime/Sim/Props/PropView.h"
#include "Runtime/Sim/Props/PropWork.h"
#include "Runtime/Sim/Sim.h"

namespace vantorel {

namespace {

// Light on the street before a vehicle.
Geo BeamGeo(float front, float length, float width) {
    return Shapes::Plane(width, length).RotateX(-M3::PI / 2).Translate(0, 0.09f, front + length / 2);
}

// The picture of a billboard, which reads right from +z: there +x is on the left.
Geo FaceGeo() {
    Geo g = Shapes::Plane(7.2f, 3.1f).Translate(0, 5.4f, 0);
    for (Vec2& uv : g.uv) uv.x = 1 - uv.x;
    return g;
}

Geo BoxAt(const Vec3& size, const Vec3& middle) {
    return Shapes::Box(size.x, size.y, size.z).Translate(middle.x, middle.y, middle.z);
}

// Closed shapes: a light that shows its far side, too, would shine twice.
MaterialRef Closed(MaterialRef mat) {
    mat->Set("_Cull", 2.0f);
    return mat;
}

// Glows, but is as solid as the prop that carries it.
MaterialRef Solid(MaterialRef mat) {
    mat->Set("_ZWrite", 1.0f);
    mat->queue = 2001;
    return mat;
}

}  // namespace

void MakePropMats(Sim& sim) {
    PropState::PropWork& w = *sim.props.work;
    sim.props.Soft = MakeSoft();
    w.propMat = Mats::Inst("prop", {.rough = 0.75f, .metal = 0.15f, .vertexColors = true});
    w.paintMat = Mats::Inst("paint", {.rough = 0.32f, .metal = 0.35f, .vertexColors = true, .sky = 0.9f});
    w.paintMat->Set("_Paint", 1.0f);
    const auto unlit = [](const char* name, const Color& col, bool additive, bool vcol,
                          const TextureRef& tex = nullptr) {
        return Fx::UnlitMat(name, col, {.additive = additive, .vertexColors = vcol, .instanced = true, .texture = tex});
    };
    w.lightGlowMat = Closed(Solid(unlit("lampglow", Col::Hex("#ffe6b0"), false, false)));
    w.headWinMat = Closed(unlit("trainwin", Col::Hex("#ffcf8a"), true, false));
    w.sigMat = Closed(Solid(unlit("signal", {1, 1, 1, 1}, false, false)));
    w.spireBlinkMat = Solid(unlit("blink", Col::Hex("#ff3a2a"), false, false));
    w.adMat = Closed(Solid(unlit("ads", {1, 1, 1, 1}, false, false, AdTex())));
    w.adMat->Keyword("_ATLAS4");
    sim.props.headLampMat = Closed(unlit("headlamp", {1, 1, 1, 1}, true, true));
    for (const MaterialRef& mat :
         {w.lightGlowMat, w.headWinMat, w.sigMat, w.spireBlinkMat, w.adMat, sim.props.headLampMat})
        mat->Keyword("CUTAWAY");  // opens with what carries it
    Color beam = Col::Hex("#ffeccc");
    beam.a = 0;
    sim.props.headBeamMat = unlit("headbeam", beam, true, false, BeamTex());
    sim.props.headBeamMat->Keyword("_GROUND");
}

void Props::MakePropKind(int k, int cap) {
    PropWork& w = *work;
    const PKind kind = static_cast<PKind>(k);
    const bool lantern = kind == PKind::light && sim.city.water;
    Prop probe;
    probe.k = kind;

    const auto batch = [&](const std::string& name, const std::function<Geo()>& make, const MaterialRef& mat) {
        auto made = std::make_shared<InstanceBatch<InstData>>(Mats::Mesh(name, make), mat, cap, false, false);
        made->group = BatchGroup::Props;
        return made;
    };
    const std::string name = lantern ? "prop_lantern" : "prop_" + std::to_string(k);
    const auto shape = [&](bool plain) { return lantern ? LanternGeo(plain) : PropGeo(kind, plain); };
    propBatch[k] = batch(
        name + "_far", [&] { return shape(true); }, Painted(kind) ? w.paintMat : w.propMat);

    const auto extra = [&](const char* name, const MaterialRef& mat, const std::function<Geo()>& make) -> Extra& {
        Extra& e = extras[k].emplace_back();
        e.b = batch(name, make, mat);
        return e;
    };
    const auto atNight = [&](const char* name, const MaterialRef& mat, const std::function<Geo()>& make) -> Extra& {
        Extra& e = extra(name, mat, make);
        w.headExtras.push_back(e.b);
        return e;
    };
    const auto lamps = [&](const char* name, float front, float rear, float y, float x, float width, float height) {
        const auto make = [=] { return LampGeo(front, rear, y, std::array{-x, x}, width, height); };
        atNight(name, headLampMat, make).lamp = true;
    };
    const auto beam = [&](const char* name, float front, float length, float width) {
        atNight(name, headBeamMat, [=] { return BeamGeo(front, length, width); }).lamp = true;
    };
    switch (kind) {
        case PKind::light:
            if (lantern) {
                extra("x_lanternglow", w.lightGlowMat, [] { return BoxAt({0.54f, 0.62f, 0.54f}, {0, 4.45f, 0}); });
            } else {
                extra("x_glow", w.lightGlowMat, [] { return BoxAt({0.44f, 0.06f, 0.8f}, {0, 8.7f, 3.1f}); });
            }
            break;
        case PKind::signal:
            extra("x_sig", w.sigMat, [] { return BoxAt({0.3f, 0.3f, 0.06f}, {0, 6.55f, 4.9f}); }).sig = true;
            break;
        case PKind::car:
            lamps("x_carlamp", 2.14f, -2.14f, 0.85f, 0.58f, 0.4f, 0.2f);
            beam("x_carbeam", 2.3f, 13, 6.5f);
            break;
        case PKind::bus:
            lamps("x_buslamp", 5.04f, -5.04f, 0.95f, 0.95f, 0.45f, 0.28f);
            beam("x_busbeam", 5.2f, 15, 7.5f);
            break;
        case PKind::board:
            extra("x_face", w.adMat, FaceGeo).atlas = true;
            break;
        case PKind::spire:
            extra("x_blink", w.spireBlinkMat, [] { return Shapes::Sphere(0.35f, 8, 6).Translate(0, 13.1f, 0); });
            break;
        case PKind::train:
            lamps("x_trainlamp", 5.54f, 0, 1.6f, 0.95f, 0.5f, 0.32f);
            beam("x_trainbeam", 5.7f, 24, 6);
            atNight("x_trainwin", w.headWinMat, [] { return BoxAt({3.12f, 0.8f, 9.5f}, {0, 2.5f, 0}); });
            break;
        case PKind::vaporetto:
            atNight("x_vapwin", w.headWinMat, [] { return BoxAt({4.1f, 0.8f, 12.2f}, {0, 2, -1}); });
            break;
        default:
            break;
    }
    w.pictures[k] = std::make_shared<PropPicture>(Mats::Mesh(name, [&] { return shape(false); }), *propBatch[k],
                                                  extras[k], PK(&probe).shadow);
}

}  // namespace vantorel
