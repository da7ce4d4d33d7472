// Opening and closing, pages, the camera, and what happens in every frame.
#include <array>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Renderer.h"
#include "Runtime/City/City.h"
#include "Runtime/Map/MapLog.h"
#include "Runtime/Map/MapLook.h"
#include "Runtime/Map/MapWorld.h"
#include "Runtime/Meta/Progress.h"
#include "Runtime/Render/Quality.h"

namespace vantorel {

namespace {

constexpr float HALF_VIEW = 0.2679492f;  // tangent of half the camera's field of view
constexpr float PITCH = 0.6f, SIN_PITCH = 0.5646425f;
constexpr float CALM = 3;  // the rate at which the camera goes to where it is sent

float Wide(float aspect) { return aspect > 0 ? aspect : 16 / 9.0f; }

int IsleCount() { return static_cast<int>(MapWorld::Isles().size()); }

}  // namespace

// --- Pages ----------------------------------------------------------------------------------------------------------

void MapWorld::Show(bool on, int toPage, int focusPick) {
    if (!root) return;
    complete = false;
    if (on) {
        const double start = Clock::Real();
        page = std::clamp(toPage, 0, IsleCount() - 1);
        Refresh(page);
        MapLog::Say("open on {0}: {1:0} ms", City::Regions()[page].key, (Clock::Real() - start) * 1000);
        zoom = 1;
        pan = panZ = yaw = pitch = divePitch = 0;
        camSet = hold = false;
        LookAt(focusPick);
        PlaceKaiju();
        Active = this;
    } else {
        EndWreck();
        Route({});
        hold = driven = false;
        if (Active == this) Active = nullptr;
    }
    shown = on;
    root->SetActive(on);
    cam->SetEnabled(on);
    if (main) main->SetEnabled(!on);
    Quality::SetMap(on);
}

void MapWorld::SetPage(int p) {
    page = std::clamp(p, 0, IsleCount() - 1);
    zoom = 1;
    pan = panZ = yaw = pitch = 0;
    camRate = CALM;
    complete = false;
    Refresh(page);
}

void MapWorld::LookAt(int pick) {
    camRate = CALM;
    const bool near = zoom < 1, whole = !near && !Portrait();
    if (whole) pan = panZ = 0;
    const MapSlot* slot = SlotOf(pick);
    if (whole || !slot || Progress::RegionOf(pick) != page) return;
    pan = (slot->a + slot->b) / 2 - Isles()[page].MidU();
    panZ = near ? slot->oz - Isles()[page].MidZ() : 0;
    ClampPan();
}

void MapWorld::ClampPan() {
    const float most = 0.46f * Isles()[page].width;
    pan = std::clamp(pan, -most, most);
    panZ = std::clamp(panZ, -25.0f, 25.0f);
}

// --- The camera -----------------------------------------------------------------------------------------------------

float MapWorld::FitDist(const MapIsle& isle, float aspect) {
    const float across = std::min(aspect, 2.0f) * HALF_VIEW;  // wider screens show more of the sea
    const float deep = ((isle.south - isle.north) / 2 * SIN_PITCH + 10) / HALF_VIEW;
    return aspect < 1 ? std::max(1.15f * deep, 30 / across) : std::max(deep, (isle.width / 2 + 27) / across);
}

float MapWorld::DiveDistance(int pick, float aspect) {
    if (!SlotOf(pick)) return 40;
    return 0.145f * FitDist(Isles()[Progress::RegionOf(pick)], Wide(aspect));
}

void MapWorld::MoveCamera(float dt, float t) {
    const MapIsle& isle = Isles()[page];
    if (hold) {
        zoom = focusZoom;
        pan = -focus.x - isle.MidU();
        panZ = focus.z - isle.MidZ();
    } else if (divePitch > 0) {
        divePitch = std::max(divePitch - 0.35f * dt, 0.0f);
    }

    // Far out the middle of the view stays away from the isle's ends; close by it may reach them.
    const float ends = (Portrait() ? 0.04f : 0.12f) * std::clamp(2 * (zoom - 0.35f), 0.0f, 1.0f) * isle.width;
    const float u = std::clamp(pan + isle.MidU(), isle.u0 + ends, isle.u0 + isle.width - ends);
    camGoal = {MapIsle::X(u), panZ + isle.MidZ() + 3, FitDist(isle, Wide(cam->Aspect())) * zoom};
    camNow = camSet ? camNow + (camGoal - camNow) * M3::Damp(camRate, dt) : camGoal;
    camSet = true;

    const float around = yaw + 0.1f + (divePitch > 0 ? 0 : 0.03f * std::sin(0.1f * t)),
                down = pitch + PITCH + divePitch;
    const Vec3 middle(camNow.x, 0, camNow.y);
    const Vec3 eye =
        middle + camNow.z * Vec3(-std::cos(down) * std::sin(around), std::sin(down), std::cos(down) * std::cos(around));
    cam->GetNode().SetPose(eye, LookRotation(middle - Vec3(0, 0, 3) - eye));
}

TextureRef MapWorld::Capture(int w, int h) {
    TextureRef picture = Texture::Target("map carry", w, h, TextureFormat::Srgb8);
    if (cam) Renderer::Render(*cam, picture);
    return picture;
}

// --- Every frame ----------------------------------------------------------------------------------------------------

void MapWorld::Update(float dt) {
    if (!shown || !cam) return;
    const auto t = static_cast<float>(Clock::Real());
    MoveCamera(dt, t);
    for (const MapIsle& isle : Isles())
        if (std::abs(isle.MidX() - camNow.x) < isle.width / 2 + 160) AnimateSmoke(isle.r, t);
    if (!driven) showT += dt;
    AnimateDust();
    AnimateRoute();
    if (kaiju && !hold) kaiju->Update(dt, t);
    SeaUniforms(t);
    BuildAhead(t);
}

void MapWorld::SeaUniforms(float t) {
    static const PropertyId time = "_SeaTime", boxes = "_SeaBox", corners = "_SeaBoxR", obstacles = "_SeaObs",
                            counts = "_SeaN";
    constexpr Vec4 FAR(100000, 100000, 1, 1);
    std::array<Vec4, 16> box, corner;
    std::array<Vec4, 8> obstacle;
    box.fill(FAR);
    corner.fill({0.1f, 0, 0, 0});
    obstacle.fill(FAR);

    size_t n = 0, m = 0;
    for (int r = std::max(page - 1, 0); r <= std::min(page + 1, IsleCount() - 1); r++)
        for (const Vec4& land : Isles()[r].coast.land) {
            if (n == box.size()) break;
            corner[n] = {MapCoast::ROUND, 0, 0, 0};
            box[n++] = land;
        }
    for (const Vec4& standing : Isles()[page].coast.obs)
        if (m < obstacle.size()) obstacle[m++] = standing;

    Material& sea = *MapLook::Mat().sea;
    sea.Set(time, t);
    sea.Set(boxes, box);
    sea.Set(corners, corner);
    sea.Set(obstacles, obstacle);
    sea.Set(counts, Vec4(n, m, 0, 0));
}

// While the camera rests, one piece of the other isles at a time, the nearest first.
void MapWorld::BuildAhead(float t) {
    constexpr float PAUSE = 0.12f;
    const bool settled = std::abs(camGoal.x - camNow.x) + std::abs(camGoal.z - camNow.z) < 1;
    if (complete || !settled || t - lastBuild <= PAUSE) return;
    int budget = 1;
    complete = Refresh(page, &budget);
    for (int away = 1; away < IsleCount(); away++)
        for (int r : {page + away, page - away})
            if (r >= 0 && r < IsleCount()) complete = budget > 0 && Refresh(r, &budget) && complete;
    if (budget <= 0) lastBuild = t;
}

}  // namespace vantorel
