// The drawable side of one generated city: all chunks in one batch, the ground, the trees, the terrain rim with
// the cordon, and in the endless city the batches of the loaded tiles and the far city around them.
// One lives per scene. `Build` runs right after the city was generated, `Draw` every frame.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Runtime/CityRender/Skyline.h"

namespace vantorel {

class City;
class FacadeAtlas;
class Geo;
class Material;
class Mesh;
class TreeLod;
enum class Fam;
enum class TreeStyle;
struct Chunk;
struct ChunkInst;
struct FacadeInst;
struct CityTheme;
struct CityTile;
struct InstData;
struct LotLine;
struct Slab;
struct Tree;
template <class T>
class InstanceBatch;

using BatchRef = std::shared_ptr<InstanceBatch<InstData>>;
using BatchList = std::vector<BatchRef>;

// What the box builders lay: full sizes in metres.
struct GroundBox {
    Vec3 centre, size;
};
struct TurnedBox {
    Vec3 centre;
    Quat rotation;
    Vec3 size;
};
struct ColouredBox {
    Vec3 centre, size;
    Color colour;
};

class CityRender {
public:
    static constexpr int JSEG_DESKTOP = 3, JSEG_MOBILE = 2;  // subdivisions of the jagged fragment box
    static constexpr int FAR_R = 4;                          // reach of the far city, in tiles
    static constexpr float PAVE_Y = 0.25f;                   // raised paving of lagoon towns
    static constexpr float KERB = 0.17f;                     // kerbs and quay copings above the paving beside them
    static constexpr float WALL_FOOT = -3.2f;                // foot of the quay walls, under water

    static const CityTheme& DefaultTheme();  // for cities whose definition has no theme
    static Color CrownMat();
    static Color DownCrown();
    static Color Trunk();
    static Color Snow();
    static constexpr Vec3 PALM_TOP{0.95f, 7.1f, 0};  // where fronds and coconuts sit on the palm's trunk
    static constexpr float PINE_TIER[3][3] = {{2.1f, 2.7f, 2.5f}, {1.65f, 2.4f, 3.85f}, {1.1f, 2.1f, 5.1f}};  // r, h, y

    explicit CityRender(City& city);
    ~CityRender();

    // Everything, once. Draws from `R`: the atlas, then one value a tree, then the cordon.
    void Build();
    // Records the draws of this frame.
    void Draw();

    City& city;
    std::unique_ptr<FacadeAtlas> atlas;
    std::shared_ptr<Material> facadeMat;  // all chunk batches
    std::shared_ptr<Material> fragMat;    // flying fragments of the simulation
    std::shared_ptr<Material> partMat;    // voxel parts of carved chunks
    std::shared_ptr<InstanceBatch<ChunkInst>> chunks;
    BatchList statics;
    BatchRef trunks;
    BatchRef crowns;  // with `crownLod`, its far batch
    std::shared_ptr<TreeLod> crownLod;
    BatchRef far, farTrees;  // the far city, once `UpdateFar` has run
    Color trunkCol;
    BatchRef treeSnow;
    Skyline skyline;

    // Chunks ------------------------------------------------------------------------------------------------
    void BuildChunks();  // makes the batch anew; again after every change of `City.chunks`
    // Writes a chunk's record; the next draw uploads it. `hidden`: drawn otherwise at the moment (as voxel parts).
    void Write(const Chunk& chunk, bool hidden);
    void Write(const Chunk& chunk, const Vec3& pos, const Quat& rotation, bool hidden);
    static bool TopFacade(Fam fam);  // families whose top face shows the facade too
    // A chunk as it is drawn where it lies. The parts and fragments that it breaks into begin with the same values.
    static FacadeInst Describe(const Chunk& chunk);
    static Vec4 AtRest(const Chunk& chunk);  // ChunkInst::rest

    // Ground ------------------------------------------------------------------------------------------------
    // Batches of unit boxes, one material and one draw a key. They go into `target`, or `statics` without one.
    BatchRef Boxes(const std::string& key, Color colour, float rough, std::span<const GroundBox> boxes,
                   bool castShadows = false, BatchList* target = nullptr);
    BatchRef RotBoxes(const std::string& key, Color colour, float rough, std::span<const TurnedBox> boxes);
    BatchRef Discs(const std::string& key, Color colour, float rough, std::span<const GroundBox> boxes);
    BatchRef ColBoxes(const std::string& key, float rough, std::span<const ColouredBox> boxes);
    BatchRef Flat(std::shared_ptr<Mesh> mesh, const std::string& key, Color colour, float rough, float metal,
                  std::span<const GroundBox> boxes, BatchList* target = nullptr);
    static Geo TopOf(const Geo& geo);  // only the triangles that face up

    void BuildGround();
    // Block slabs, parking lots and their lines: the city's, or a tile's.
    void SlabsAndLots(const CityTheme& theme, std::span<const Slab> slabs, std::span<const Vec4> lots,
                      std::span<const LotLine> lines, BatchList& target);
    void SquareLines();
    void Markings(const Vec3& origin, int roads, BatchList* target = nullptr);
    void LagoonGround(const CityTheme& theme);
    // Joins segments that meet end to start into straight runs. A segment is (x, z) to (x, z).
    struct Segment {
        Vec2 a, b;
    };
    static std::vector<Segment> MergeRuns(std::span<const Segment> segments);
    void LaneGround(const CityTheme& theme, float y, bool strips);
    void VillageGround(const CityTheme& theme);
    void FarmGround();
    void BuildBeach();

    // Endless city ------------------------------------------------------------------------------------------
    void AddTile(CityTile& tile);  // one draw from `R` a tree: run it inside the tile's own random state
    void RemoveTile(CityTile& tile);
    void UpdateFar(int kx, int kz, const std::function<bool(int, int)>& live);
    void RewriteTileTrees(CityTile& tile);

    // Trees -------------------------------------------------------------------------------------------------
    void BuildTrees();
    void WriteTree(int i);
    void WriteTileTree(CityTile& tile, int i);
    void FlattenTrees(const Vec3& at, float radius);
    void ResetTrees();
    struct TreeMeshSet {
        std::shared_ptr<Mesh> trunk, crown, snow;  // snow: none but for pines
    };
    static TreeMeshSet TreeMeshes(TreeStyle style);
    static std::shared_ptr<Mesh> FarCrown(TreeStyle style);
    static Color PickCrown(const CityTheme& theme);  // one draw from `R`

    // Surroundings ------------------------------------------------------------------------------------------
    void BuildRim();
    void BuildCordon();
    // The height of the far scenery of a theme, and its colour.
    static float BackdropH(const CityTheme& theme, float x, float z, Color& colour);

private:
    const CityTheme& Theme() const;
    Color CrownOf(const Tree& tree) const;
    std::shared_ptr<Material> MakeFacade(const std::string& name, const std::string& keyword = {});
    std::shared_ptr<InstanceBatch<ChunkInst>> MakeChunkBatch(size_t count) const;
    // A surface in world coordinates, drawn where it was built.
    void Land(const Geo& surface, const std::string& name, const std::shared_ptr<Material>& material,
              bool receiveShadows, const Color& colour = {1, 1, 1, 1});
    static std::shared_ptr<Material> GroundMaterial(const std::string& key, float rough);
    void Quay(const CityTheme& theme, float x, float width, BatchList& target);
    void RoadPaint(const CityTheme& theme, const Vec3& origin, int roads, BatchList& target);
    void LagoonTileGround(CityTile& tile, const CityTheme& theme, float front);
    void AddTileTrees(CityTile& tile);
    void MakeFar();
};

}  // namespace vantorel
