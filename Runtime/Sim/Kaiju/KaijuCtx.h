// The build of one body of blocks. Joints are empty nodes; on them hang blobs, each a node that draws a shared mesh,
// and decorations, which grow into one mesh for each joint and kind of material. Names of joints are fixed: the rival
// boss looks them up.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "Engine/Node.h"
#include "Runtime/Meta/SkinDef.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Sim/Kaiju/KaijuRigParts.h"

namespace vantorel {

class KaijuCtx {
public:
    explicit KaijuCtx(const SkinDef& skin);
    KaijuRigParts Build(Node* parent);

    float Rnd();  // in [0, 1), seeded by the skin's id; never two draws in one expression

private:
    // Kinds of decoration, by their material.
    enum class AK { Plate, Matte, Gloss, Metal, Glow, Glow2, Membrane, Count };

    // Shapes that all decorations are made of. Tall ones stand on y = 0 and are 1 high.
    struct Geos {
        Geo ico1, ico0, plate, claw, horn, spike, prism, box, sphere, coral, post, barnacle, ring;
    };
    static const Geos& G();  // made once

    // Where the plates of the back stand, in the torso's frame.
    struct BackPlace {
        float y, h, s;
    };
    static constexpr std::array<BackPlace, 6> BACK_ROWS{
        {{-0.2f, 2.2f, 1}, {1.6f, 2.7f, 1.25f}, {3.4f, 3, 1.4f}, {5.2f, 3, 1.4f}, {7, 2.6f, 1.25f}, {8.6f, 2.1f, 1}}};

    void Materials();
    void Trunk();
    void ClassicBack();
    void Head();
    void Arm(int side);
    void Leg(int side);
    void Tail();

    // Decorations.
    void Sail();
    void BackRow(const BackPlace& row, int i);
    void TailPiece(Node& segment, int k, float r, float len);
    std::pair<float, float> BackZ(float py, float off) const;  // where the back's surface is at a height, and its tilt
    void Coral(Node& joint, const Vec3& at, float len, float rad, int depth, float tilt, float lean);
    void Branch(Node& joint, const Mat4& m, float len, float rad, int depth, const Color& color);
    void Lantern(Node& joint, const Vec3& at, float s, float tilt);
    void HeadExtras();
    void HeadSides(Node& head, float u);
    void Shell(const std::function<float(const Vec3&)>& inside, float metal, const Color& edge, const Color& color);
    void Mask();
    void Visor(Node& head);
    void Frill(Node& head);
    void ArmExtras(Node& shoulder, Node& elbow);
    void LegExtras(Node& knee);
    void BuildTip(Node& segment, float len);
    void Marks();
    void Lichen(Node& blob, int n);
    void Cracks(Node& blob, int n);
    void Barnacles(Node& blob, int n);
    void Circuit(Node& blob, const Vec3& from, const Vec3& to, float width);
    void Diamonds(Node& blob, float lat0, float lat1, float lon0, float lon1, int nLat, int nLon, float size);

    // Tools.
    static Node& Make(Node* parent, const char* name, float x, float y, float z);
    Node& Blob(const std::shared_ptr<Material>& material, const Vec3& scale, const Vec3& position, Node& parent,
               const std::shared_ptr<Mesh>& mesh = nullptr, bool shadow = true);
    void Add(Node& joint, AK kind, const Geo& geo, const Mat4& m, const Color& color);
    void Flush();  // turns the decorations into meshes
    static Mat4 T(float x, float y, float z, float sx = 1, float sy = 1, float sz = 1, float rx = 0, float ry = 0,
                  float rz = 0);
    static Mat4 T(const Vec3& at) { return T(at.x, at.y, at.z); }
    static Mat4 R(float rx, float ry, float rz) { return T(0, 0, 0, 1, 1, 1, rx, ry, rz); }
    static Mat4 S(float x, float y, float z) { return T(0, 0, 0, x, y, z); }
    // From the blob's unit sphere to its parent's frame.
    static Mat4 BlobM(const Node& blob);
    // Stands on the unit sphere at `n`: z outward, x along `along` or level.
    static Mat4 Frame(const Vec3& n, const std::optional<Vec3>& along, float lift);
    // Puts a piece onto the blob's surface; size and lift are the unit sphere's, so the piece stretches with the blob.
    void Stick(Node& blob, const Geo& geo, AK kind, const Color& color, const Vec3& n, const Vec3& size,
               const std::optional<Vec3>& along, float lift);
    // Grows along y and bends about x at each of its segments.
    void Horn(Node& joint, Mat4 m, float len, float rad, float bend, int segs, AK kind, const Color& color);
    Vec3 RandDir(float minY);
    Vec3 RandVec();  // each in [-0.5, 0.5)
    static float Avg(const Node& blob);
    bool Has(SkinExtra extra) const { return vantorel::Has(sk.extras, extra); }

    const SkinDef& sk;
    KaijuRigParts P;
    const float bulk, arm, tail, leg, snout;
    const float dz;    // how far the longer snout carries what sits on it
    const float deep;  // how far a bulkier chest comes forward
    uint32_t seed;

    struct Buffer {
        Node* joint;
        AK kind;
        Geo geo;
    };
    std::vector<Buffer> geos;  // in the order of first use
    // Of joints: how high on the body, and how far from the trunk. Their decorations glow by it.
    std::vector<std::pair<Node*, float>> pOf, orderOf;
    std::array<std::shared_ptr<Material>, static_cast<size_t>(AK::Count)> mats;
    std::shared_ptr<Mesh> icoMesh, plateMesh, clawMesh;

    // Blobs that carry markings.
    Node *hipBlob = nullptr, *headBlob = nullptr;
    std::vector<Node*> tailBlobs, limbBlobs;
    std::vector<std::pair<Node*, int>> upperLegs;

    Color cPlate, cPlate2, cClaw, cHide, cA1, cA2, cA3;
};

}  // namespace vantorel
