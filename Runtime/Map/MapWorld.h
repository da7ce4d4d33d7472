// The world map: six isles with five toy towns each, wrecked as far as the player got. It has a camera of its own,
// which sees nothing but the map, and a daylight of its own. The map's screen makes it, opens it, calls Update once a
// frame while it is open, and plays its shows with the operations below. Towns and isles are built when they are first
// seen and kept for the whole process.
#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "Engine/Camera.h"
#include "Engine/Light.h"
#include "Engine/Material.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Runtime/Map/MapIsle.h"
#include "Runtime/Map/MapKaiju.h"
#include "Runtime/Map/MapSwarm.h"
#include "Runtime/Map/MapTown.h"

namespace vantorel {

class MapWorld {
public:
    // --- Life -------------------------------------------------------------------------------------------------------

    // With the game's camera and sun; hidden.
    MapWorld(Camera* main, Light* sun);
    ~MapWorld() { Destroy(); }
    MapWorld(const MapWorld&) = delete;
    MapWorld& operator=(const MapWorld&) = delete;
    void Destroy();  // gives the screen back to the game's camera; the end of the scene calls it, too

    inline static MapWorld* Active = nullptr;  // the one that is open
    static bool Covering() { return Active && Active->shown && Active->root; }
    void ApplyLook();  // each late update while it covers the screen

    // --- The camera and its page ------------------------------------------------------------------------------------

    static constexpr float FOV = 30;  // degrees

    void Show(bool on, int toPage = 0, int focusPick = -1);  // an upright screen begins at the pick given
    void SetPage(int p);                                     // the camera glides there
    void LookAt(int pick);                                   // and to a town, where only a part of the isle is seen
    void Update(float dt);
    void ClampPan();  // after every drag
    void Snap() { camSet = false; }
    float ViewDist() const { return camNow.z; }
    bool Portrait() const { return cam && cam->Aspect() < 1; }
    TextureRef Capture(int w, int h);  // what the window shows, once

    static float FitDist(const MapIsle& isle, float aspect);
    // How far above a town the dive into it ends.
    static float DiveDistance(int pick, float aspect);

    // Written by the map's screen.
    float zoom = 1;            // of the distance that frames the whole isle
    float pan = 0, panZ = 0;   // from the isle's middle, in u and z
    float yaw = 0, pitch = 0;  // added to the view's own
    bool hold = false;         // a show leads the camera to `focus`, at `focusZoom`, and poses the figures
    Vec3 focus{0};
    float focusZoom = 1, camRate = 3;
    float divePitch = 0;

    Ref<Camera> cam;
    int page = 0;
    bool shown = false;

    // --- Where things are, by pick ----------------------------------------------------------------------------------

    static std::vector<MapIsle>& Isles();
    static const MapSlot* SlotOf(int pick);  // none for a daily city
    static int StarsOf(int pick);            // that a town shows
    static int StarsFor(int mask);
    static Vec3 Gate(int pick);                        // where the kaiju waits
    static constexpr float GATE_FACING = -0.9600704f;  // and its heading there
    static std::vector<Vec3> RoadTo(int pick);         // from a town to the next one of its isle
    float SeaDepth(const Vec3& p) const;               // how deep the kaiju wades there
    static Vec3 PinAt(int pick);                       // above the town
    static float TownTop(int pick);

    // --- Shows, on a clock of their own -----------------------------------------------------------------------------

    float showT = -100;  // seconds; goes on by itself unless `driven`
    bool driven = false;
    void ShowClock(float t);

    // Tears a town down from some stars to more. None when there is nothing to tear down.
    std::shared_ptr<const MapTownOut> BeginWreck(int pick, int from, int to);
    void EndWreck();
    bool IsWrecking() const { return wreck.has_value(); }

    void DustReset(int n);
    void DustCloud(const Vec3& p, float size, float t0, int n);

    // Lights along a way that go on one after the other, and out at `routeOff`.
    void Route(const std::vector<Vec3>& path, float t0 = 0, float secs = 0);
    static constexpr float NEVER = 1e9f;
    float routeOff = NEVER;

    // --- The figures ------------------------------------------------------------------------------------------------

    std::unique_ptr<MapKaiju> kaiju, rival;
    void PlaceKaiju();  // in the worn skin, at the gate of the city to be won next
    MapKaiju& Rival(const SkinDef& skin);
    void RivalOff() { rival.reset(); }

    // --- Towns ------------------------------------------------------------------------------------------------------

    // A new town, or one that is torn down where `from` is below `stars`. The game's chance goes on undisturbed.
    static std::shared_ptr<const MapTownOut> BuildTown(int pick, int from, int stars);
    static std::shared_ptr<const MapTownOut> TownFor(int pick, int stars);  // from the cache, or built
    // Brings an isle up to date; each piece of ground and each town costs one of the budget, where there is one. False:
    // the budget ran out before.
    bool Refresh(int r, int* budget = nullptr);

private:
    struct Town {
        int stars = -1;  // that it shows; -1 none yet
        std::shared_ptr<const MapTownOut> o;
        NodeRef go;
    };
    struct Plume {
        enum Fade { Steady, Out, In };
        Vec3 at;
        float size;
        int phase;  // its own, whatever comes and goes beside it
        Fade fade = Steady;
        float start = 0;
    };
    struct Place {  // an isle in the scene
        NodeRef root;
        std::array<Town, 5> towns;
        std::vector<Plume> plumes;
        std::unique_ptr<MapSwarm> smoke;
        Ref<MeshRenderer> smokePart;
    };
    struct Wrecking {
        int r, k;
        std::shared_ptr<const MapTownOut> o;
        NodeRef go;
        MaterialRef scorchIn, scorchOut;
    };
    struct Puff {
        Vec3 at;
        float size;
        float start;
    };

    Node& ShowTown(int r, const MapTownOut& town, const std::string& name, const MaterialRef& scorch);
    void SmokeMesh(int r);
    void AnimateSmoke(int r, float t);
    void AnimateDust();
    void AnimateRoute();
    void SeaUniforms(float t);
    void MoveCamera(float dt, float t);
    void BuildAhead(float t);

    Ref<Camera> main;
    Ref<Light> sun;
    NodeRef root;
    std::vector<Place> places;  // one for each isle
    std::optional<Wrecking> wreck;

    Vec3 camNow{0};  // middle of the view in x and z, and the distance
    Vec3 camGoal{0};
    bool camSet = false;
    float lastBuild = 0;
    bool complete = false;  // every isle is built and up to date

    std::unique_ptr<MapSwarm> dust;
    Ref<MeshRenderer> dustPart;
    std::vector<Puff> puffs;  // a ring: the next one takes the place of the oldest
    int dustN = 0;
    bool dustLive = false;

    std::unique_ptr<MapSwarm> route;
    Ref<MeshRenderer> routePart;
    std::vector<Vec3> routeDots;
    float routeT0 = 0, routeSecs = 0;
};

}  // namespace vantorel
