#pragma once

#include <array>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/City/Building.h"
#include "Runtime/City/Chunk.h"
#include "Runtime/City/CityDef.h"
#include "Runtime/City/CityRecords.h"
#include "Runtime/City/CityStock.h"
#include "Runtime/City/CityTheme.h"
#include "Runtime/City/DK.h"
#include "Runtime/City/Fam.h"
#include "Runtime/City/Families.h"
#include "Runtime/City/RoadNet.h"
#include "Runtime/City/WaterMap.h"

namespace vantorel {

// One generated city: plain data that `Generate` fills once, the same for the same seed down to the last chunk.
// Recorded duels name chunks by their place in `chunks`, so the order of every list is part of the contract, and so is
// the number and order of the draws from `R`. The seven road lines W::ROADS make a grid of 6 × 6 blocks; the water lies
// toward +z. Sizes are metres, rectangles go from (x0, z0) to (x1, z1), a level is 6 m high.
// A City is never copied: its lists point into each other.
class City {
public:
    // --- Life cycle ---------------------------------------------------------------------------------------------

    explicit City(CityDef def);
    City();  // Harbour Point
    City(const City&) = delete;
    City& operator=(const City&) = delete;
    ~City();

    // Fills the city. The caller has seeded `R`. Once per city.
    void Generate();

    // --- Records ------------------------------------------------------------------------------------------------

    struct Field {  // of a farm
        float cx = 0, cz = 0, w = 0, d = 0;
        Color col;
        Color rowCol;
        int rows = 0;
        bool rowsAlongX = false;
        float rowW = 0;
        bool flooded = false;  // paddies and ditches
    };

    struct DressRec {  // a decoration that a set piece plans
        DK kind = DK::trim;
        Chunk* host = nullptr;
        Mat4 m = Mat4(1);  // its place in the world
        Color col = {1, 1, 1, 1};
        bool hasCol = false;
        bool strict = false;       // vanishes instead of falling when its host leaves its place
        std::vector<Chunk*> span;  // the chunks it rests on, where they are several
    };

    struct Lane {
        std::vector<Vec3> pts;
        float w = 0;
        bool loop = false;
        bool canal = false;
        std::vector<int> nodes;  // of the road graph along it
    };

    enum class Plot {
        Empty = 0,
        Field = 1,
        Farm = 2,
        Orchard = 3,
        Grove = 4,
        Irrigated = 5,
        Vineyard = 6,
        Pasture = 7,
        Forest = 8,
        Paddy = 9,
        Suburb = 10,
        Greenhouse = 11,
        Meadow = 12,
    };

    struct ParkCar {
        float x = 0, z = 0, yaw = 0;
    };

    struct Density {
        float levels = 0;
        float dist = 0;  // to the nearest downtown
    };

    // --- What the generator lays out ----------------------------------------------------------------------------

    CityDef def;
    std::vector<Building*> buildings;
    std::vector<Chunk*> chunks;  // after `Finish` and after splitting, a chunk's place here is its idx
    std::vector<Tree> trees;
    std::vector<RoofPlan> roofPlan;
    std::vector<Slab> slabs;
    std::vector<Plaza> plazas;
    std::vector<Vec4> lotSurfaces;  // paved rectangles: centre x, z and size
    std::vector<LotLine> lotLines;
    std::vector<ParkCar> parkCars;
    std::vector<Building*> viaSpans;  // of the elevated road, from west to east; also among the buildings
    float MaxR = 0;                   // largest radius of a chunk
    std::vector<Fam> AtlasFams;       // the rows of the facade atlas
    std::vector<Field> fields;
    std::vector<Vec4> tracks;  // farm tracks: centre x, z and size
    Color trackCol;
    std::shared_ptr<WaterMap> water;  // none for a dry city
    Vec3 isle = Vec3(0);              // a village's island in the lagoon: centre x, z and radius
    std::vector<Vec4> squares;        // paved squares of the lagoon: (x0, z0, x1, z1)
    std::optional<RoadNet> net;       // roads, or the canals of a town afloat
    std::vector<Building*> landmarks;
    std::vector<Building*> bazaars;
    float bx0 = -178, bx1 = 178, bz0 = -178, bz1 = 230;  // where the monster may go
    std::vector<DressRec> dress;
    std::vector<Lane> lanes;
    std::vector<Vec3> greens;  // discs: centre x, z and radius

    // A child city that makes one tile of the endless city, around the origin.
    bool tileMode = false;
    Vec2 tileOrigin = Vec2(0);
    std::function<Density(float x, float z)> density;
    std::optional<std::vector<std::string>> tileLandmarks;
    std::vector<Fam> missingFams;  // of a tile's buildings that the atlas lacks

    // The endless city.
    std::vector<std::shared_ptr<CityTile>> tiles;  // attached ones
    std::optional<CityDef> tileDef;

    std::shared_ptr<CityStock> stock;  // keeps every building and chunk above, but those of tiles

    // --- Constants and tables -----------------------------------------------------------------------------------

    static constexpr int PER_REGION = 5;
    static constexpr float VIA_Z = -174;  // axis of the elevated road
    static constexpr float VIA_X0 = -528, VIA_X1 = 528;
    static constexpr float VIA_SPAN = 24;
    static constexpr float VIA_TOP = 14.2f;
    static constexpr float SPLIT_DEFAULT = 6;
    static constexpr int RING = 2;  // rings of blocks that the countryside adds
    static constexpr float LAGOON_RIM_BASE = -1.3f;
    static constexpr float TILE = 276;
    static constexpr float DT_CELL = 420;  // one downtown of the endless city in each cell of this size
    static constexpr float LANE_STEP = 5;
    static constexpr float GREEN_SEATS = 12.4f;  // half size of the plaza on a round green

    static const std::array<CityDef, 30>& Cities();  // at region * PER_REGION + slot
    static constexpr std::array MAX_SIZE = {2, 3, 4, 4, 5};
    static const std::array<RegionDef, 6>& Regions();
    static CityDef Endless(int seed, int region);

    inline static float SplitCap = SPLIT_DEFAULT;  // widest column of a chunk that the simulation asks for

    static const std::array<Vec2, 10> Searchlights;  // nothing is built around them
    static bool NearSearchlight(const Area& r, float margin);
    static const std::array<std::string_view, 11> BoxPaint;
    static const std::vector<std::string>& TILE_LANDMARKS(std::string_view region);  // what endless tiles may build
    static const std::string_view BellTowerLabel;
    static const std::string_view ClockTowerLabel;
    static const std::string_view FishMarketLabel;
    static const std::string_view ShipLabel;
    static const std::string_view PyramidTowerLabel;

    std::string_view RegionKey() const {
        return def.theme && !def.theme->key.empty() ? std::string_view(def.theme->key) : "metro";
    }

    // --- Buildings and chunks -----------------------------------------------------------------------------------

    Fam ChooseFam(int levels);
    Fam FamOf(int levels, float chance) const;  // with a chance from 0 to 1 of one's own
    // `shaped` lets the footprint be cut, if the definition does.
    Building* MakeBuilding(float x0, float z0, float x1, float z1, int levels, Fam fam, bool shaped);
    static Shape PickShape(Fam fam, int nx, int nz, int L, float u);
    // Whether a cell of level l stays empty, in a building of L levels.
    static bool Carved(Fam fam, Shape shape, int corner, int l, int ix, int iz, int L, int nx, int nz);
    // One chunk, entered in the lists and sums of its building and of the city, but not in the building's grid.
    Chunk* NewChunk(Building* b, int ix, int iz, int l, float hx, float hy, float hz, const Vec3& home, float rate);
    // Scattered in [0, 1) by position (to 1/8 m) and salt alone, whatever was generated before.
    static float Hash01(float x, float z, int salt);
    static float H01(int a, int b, int c, int salt);
    void AddTree(float x, float z, float s);

    // --- Lots and industry --------------------------------------------------------------------------------------

    void MakeLot(float x0, float z0, float x1, float z1);
    void IndustrialBlock(float x0, float z0, float x1, float z1);
    // A building without a shape, roof props or wall decorations.
    Building* MakePlain(float x0, float z0, float x1, float z1, int levels, Fam fam);
    void DropRoofPlans(const Building* b);

    // --- Avenue, elevated road and canals -----------------------------------------------------------------------

    void LayAvenue();
    bool OffAvenue(float x0, float z0, float x1, float z1) const;  // whether the avenue needs the ground
    float LaneGap(float x, float z) const;                         // metres to the edge of the nearest lane
    void LayVia();
    void PlanWater();
    static const std::shared_ptr<WaterMap>& EndlessWater();
    // Shrinks a rectangle to ground that is dry within the margin; false when too little is left.
    bool DryRect(float& x0, float& z0, float& x1, float& z1, float margin) const;
    bool BlockCut(float x0, float z0, float x1, float z1) const;  // whether water runs into a block
    void FinishWater();
    RoadNet WaterNet(bool boats) const;
    bool Afloat() const { return water && !(def.canals && def.canals->docks); }
    Chunk* DeckAt(float x, float z) const;   // of the elevated road
    static constexpr float RING_HALF = 230;  // half size of the square that the simulation looks buildings up in

    // --- Finishing and splitting --------------------------------------------------------------------------------

    void Finish();
    void FellMisplacedTrees();                   // on streets, in houses and where street props will stand
    static std::optional<Fam> GroundRow(Fam f);  // the family that a building's ground floor is drawn with

    // The columns that each chunk was cut into. A lookup only: its order is by address.
    using ColumnMap = std::unordered_map<const Chunk*, std::span<Chunk* const>>;

    // Cuts all chunks into columns no wider than the cap. The old chunks stay alive, but in no list.
    ColumnMap SplitChunks(float cap);
    static void SplitBuildings(std::span<Building* const> bs, float cap, ColumnMap& map,
                               std::vector<Chunk*>& outChunks);
    // The column of the old chunk p under a point given from p's centre.
    static Chunk* ColumnAt(const Chunk& p, std::span<Chunk* const> columns, float x, float z);

    // --- Endless city -------------------------------------------------------------------------------------------

    void GenerateEndless();
    // The tile depends on the seed and its place alone; `R` goes on as if nothing had been drawn.
    std::shared_ptr<CityTile> MakeTile(int tx, int tz);
    void AddTile(const std::shared_ptr<CityTile>& t);
    void RemoveTile(const std::shared_ptr<CityTile>& t);
    int TileSeed(int tx, int tz) const;
    Density EndlessDensity(float x, float z) const;
    std::vector<std::string> LandmarksFor(int tx, int tz) const;
    int ArenaTx0() const { return -(def.arena / 2); }  // first column of a duel arena
    float ArenaMidX() const { return (static_cast<float>(def.arena - 1) / 2 + static_cast<float>(ArenaTx0())) * TILE; }

    // --- Villages -----------------------------------------------------------------------------------------------

    void GenerateVillage();
    static Vec3 PointAtRadius(const Lane& lane, const Vec3& g, float r);
    void BuildLaneNet();
    bool RectOnLane(float x0, float z0, float x1, float z1, float clear) const;
    void VillageWater();
    void CanalLanes(std::span<const int> spokes);  // places in `lanes`
    void Barene(float cx, float cz, float clear);  // islets of salt marsh
    static constexpr float ISLAND_HALF = 154;      // half size of the lagoon island

    // --- Countryside --------------------------------------------------------------------------------------------

    void GenerateCountryside();
    static Plot PickPlot(std::string_view region, float u);
    static Plot PickEdge(std::string_view region, float u);
    void MakePlot(Plot plot, std::string_view region, const Area& r);

    // --- Set pieces: the toolkit --------------------------------------------------------------------------------

    void GenerateTheme();
    Building* Landmark(std::string_view label, Fam fam, float cx, float cz, float w, float d, int nx, int nz,
                       int levels, bool custom);
    Building* GridBuilding(std::string_view label, Fam fam, float x0, float z0, float x1, float z1, int L, float cell,
                           bool landmark, const std::function<bool(int ix, int iz, int l)>& keep = {});
    Chunk* Piece(Building* b, int ix, int iz, int l, const Vec3& home, const Vec3& half, Chunk* support = nullptr);
    // Plans a decoration. An empty `col` leaves the colour to the kind.
    void Dress(DK kind, Chunk* host, const Vec3& pos, const Vec3& scale, std::string_view col = {},
               const Quat& rot = Quat(1, 0, 0, 0), const std::vector<Chunk*>& span = {}, bool strict = false);
    static void Stone(Chunk* c, int v);
    void ClearTrees(float x0, float z0, float x1, float z1);
    Area ClearBlock(float x, float z);  // empties the block that holds the point
    static std::vector<Chunk*> TopsUnder(const Building* b, float x, float z, float hx, float hz);  // nearest first

    // --- Set pieces ---------------------------------------------------------------------------------------------

    Chunk* BellTower(float cx, float cz, int L, std::string_view label, float lean, float half);
    void BellTowers(int n, int L);
    Chunk* ClockTower(float cx, float cz, float half, int L);
    void ClockTowerOnSquare();
    void Columns(float cx, float cz, float gap);
    void Piazza();
    void Exchange(float cx, float cz);
    void DucalPalace(float x0, float z0, float x1, float z1);
    void MerchantsBridge(float cx, float z0, float z1, float width);
    void CustomsHouse(float x0, float z0, float x1, float z1);
    void Lighthouse(float cx, float cz);
    void FishMarket(float cx, float cz);
    void Cranes();
    void Pyramid(float cx, float cz, int n, std::string_view label);
    void Sphinx(float cx, float cz);
    void Bazaars();
    void PyramidTower();
    void Castle(float cx, float cz, bool crag);
    void TownHall();
    void SkyTower();
    void Bridge(float x);
    void Ship(float cx, float cz);
    void Footbridges(int count);
    void Footbridge(float x, float z, bool spanX);

    // --- The terrain rim around the bounds, but for the water side ----------------------------------------------

    float Beyond(float x, float z, bool wobble) const;  // metres outside the bounds, negative inside
    Vec3 OutwardAt(float x, float z) const;
    bool HasRim() const { return !def.endless; }
    std::string_view RimStyle() const { return RegionKey(); }
    float RimY(float x, float z) const;  // metres above the ground
    bool RimWoods(float x, float z) const;
    void GenerateRim();

private:
    // The grid, step by step.
    void GenerateBlock(int i, int j);
    void BuildIndustry(Area a);
    void BuildLoose(const Area& a, float t, float density);
    void BuildLots(std::vector<Area> lots, float density);
    void PlantStreets();
    void LayBorder();
    void DrainTrees();  // takes those away that stand in the water or at its edge
    void ChooseAtlasFams();
    void ChooseFacades(Building* b);
};

}  // namespace vantorel
