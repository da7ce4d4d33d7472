// The making of one toy town from its city, pass by pass. Every piece goes through a sink, which says into which mesh
// and, for what changes while a town is torn down, when and how it comes or goes.
#pragma once

#include <memory>
#include <optional>
#include <unordered_map>
#include <vector>

#include "Runtime/City/City.h"
#include "Runtime/Map/MapBatch.h"
#include "Runtime/Map/MapIsle.h"
#include "Runtime/Map/MapRng.h"
#include "Runtime/Map/MapTown.h"

namespace vantorel {

class TownBuild {
public:
    TownBuild(const City& city, const MapSlot& slot, int from, int stars, const MapCoast& coast);
    std::shared_ptr<const MapTownOut> Run();

private:
    static constexpr float S = MapSlot::S;
    static constexpr float SHRINK = 0.9f;  // houses are drawn smaller than they are, around their middle
    enum Damage { Standing, Chipped, Broken, Levelled };

    struct Sink {
        MapBatch *solid, *flat, *glow;
        // For the shader that moves the pieces: time, pivot x and z, and what happens.
        Vec4 solidTag{0}, flatTag{0}, glowTag{0};
        bool lit = false;  // glowing pieces lie among lit ones

        void Solid(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry = 0, float rx = 0,
                   float rz = 0) const;
        void Solid(const MapShape& shape, const Mat4& matrix, MapColor color) const;
        void Flat(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor color, float ry = 0) const;
        void Glow(const MapShape& shape, const Vec3& at, const Vec3& size, MapColor linear) const;
        void Glow(const MapShape& shape, const Mat4& matrix, MapColor linear) const;

    private:
        MapColor Lit(MapColor linear) const;
    };

    struct Column {  // of a house whose footprint is cut
        float x, z, hx, hz, top;
    };
    struct House {  // or a landmark
        const Building* b;
        std::vector<Column> columns;  // empty: one over the whole footprint
        bool inCrop;
        // When it changes, the moment and the way it falls.
        float t = 0, way = 0;

        float Top() const;  // metres
    };
    struct Spot {  // of a ruin that may smoke
        Vec2 p;
        float t;  // of its change; below 0 for none
    };
    struct Ruins {
        std::vector<Vec2> levelled, broken;
    };
    // What some stars make of the town.
    struct State {
        int stars = 0;
        float reach = 0;
        MapTown::Path trail;
        std::vector<int> dmg;  // by house
        std::vector<Spot> levelled, broken;
    };
    struct Moment {
        float t;
        Vec2 away;  // from the trail
    };

    // One of a list of colours, by a share below 1.
    template <class List>
    static std::string_view Choose(const List& list, float share) {
        return list[static_cast<size_t>(share * static_cast<float>(std::size(list)))];
    }

    // --- Plan (TownBuild.cpp)
    void ListHouses();
    MapTown::Path ChooseTrail() const;
    void Walk();
    Damage Dmg(const State& state, const Building& b) const;
    void Judge(State& state);
    Moment When(float x, float z);

    // What marks, leaves or arrives at a time.
    Sink Mark(float t, const Vec2& pivot);
    Sink Leave(float t, const Vec2& pivot, float way);
    Sink Arrive(float t, const Vec2& pivot);

    // --- Ground (TownGround.cpp)
    void Ground();
    void Fields();
    void Water();
    void Roads();
    void JoinVillage(const Vec3& road);
    void Plate(float x, float z, float w, float d, float y, MapColor color);
    void Strip(const Vec3& a, const Vec3& b, float w, float y);
    void Footprints();
    void Gouges();
    void Scorch(MapBatch& into, const State& state) const;
    bool InWater(float x, float z) const { return city.water && city.water->InWater(x, z); }

    // --- Buildings (TownHouses.cpp)
    void Houses();
    void Landmarks();
    Ruins DrawHouse(int i, int damage, const Sink& sink) const;
    void DrawLevelled(const House& house, MapRng& rng, const Sink& sink) const;
    bool DrawChipped(const House& house, const Vec2& at, const Vec3& size, MapRng& rng, const Sink& sink) const;
    void DrawBroken(const House& house, const Vec2& at, const Vec3& size, MapRng& rng, const Sink& sink) const;
    void RoofCap(const House& house, const Vec2& at, const Vec3& size, const Sink& sink) const;
    void Domes(const House& house, const Sink& sink) const;
    void NeonSign(const House& house, const Sink& sink) const;
    void Heap(MapRng& rng, const Sink& sink, const Vec2& at, const Vec2& size, float height, const Color& color, int n,
              bool burnt) const;
    int LandmarkDamage(int i, const State& state) const;
    static void Keep(State& state, const Ruins& ruins, float t);

    // --- Dressing (TownDress.cpp)
    struct Seat {  // of what stands on a building
        Sink sink;
        const Building* pulled = nullptr;  // houses are drawn smaller, and take it along
    };
    std::optional<Seat> SeatOn(const Chunk& host);  // none: it isn't there
    void Dress();
    void RoofItems();
    void Trees();
    void StandingTree(const Tree& tree, const Sink& sink) const;

    // --- Smoke and fire (TownFires.cpp)
    void Fires();
    std::vector<Spot> Plumes(const State& state, std::vector<Vec4>& into, std::vector<float>* starts) const;
    static void Fire(const Sink& sink, const Vec2& at);

    const City& city;
    const MapSlot& slot;
    const MapCoast& coast;
    const CityTheme& theme;
    const uint32_t kh;  // of the city's key
    const bool village;

    State now, old;  // the same where nothing is torn down
    bool wrecks;
    std::vector<float> lengths;  // of the trail up to each point
    float last = 0;              // the latest change

    std::vector<House> houses;
    std::unordered_map<const Building*, int> houseOf;
    std::unordered_map<const Chunk*, std::optional<Sink>> knocked;  // off a landmark: none before, else as it leaves

    std::shared_ptr<MapTownOut> out = std::make_shared<MapTownOut>();
    MapBatch solid, flat, glow;
    MapBatch scorch{MapBatch::Extra::Uv}, scorchFrom{MapBatch::Extra::Uv};
    MapBatch moving{MapBatch::Extra::Tags};
    const Sink still{&solid, &flat, &glow};
};

}  // namespace vantorel
