#include "Runtime/Sim/Kaiju/KaijuFlesh.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "Engine/Node.h"
#include "Engine/SkinnedRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Lumps.h"
#include "Runtime/Render/Shapes.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

namespace {

constexpr float COARSE = 0.5f, FINE = 0.18f;  // metres between the lines that the skin is cut along; fine: at the head
constexpr float FADE = 2.4f;                  // how much farther than the nearest a part may be and still move a vertex
constexpr float FADE_FACE = 1;                // the same around the head, so that its bones stay bones
constexpr float SNUG = 0.94f;                 // of a blob's size: where its faces are, on which its decorations lie
constexpr float GAPE = 0.4f;                  // how far the mouth is open while it is sculpted

// Muscle that leads from blob to blob, in the frame of its joint.
struct Muscle {
    const char* joint;
    Vec3 a, b;
    float ra, rb;
};
const std::array MUSCLES{
    Muscle{"hips", {0, -0.3f, -3.2f}, {0, -0.6f, -6}, 3.9f, 3.1f},
    Muscle{"torso", {1.4f, 9.9f, 0.4f}, {4.1f, 8.8f, 1.2f}, 1.7f, 1.7f},
    Muscle{"torso", {-1.4f, 9.9f, 0.4f}, {-4.1f, 8.8f, 1.2f}, 1.7f, 1.7f},
    Muscle{"torso", {0.9f, 7, 2.7f}, {3.4f, 8, 1.8f}, 1.25f, 1.3f},  // the breast
    Muscle{"torso", {-0.9f, 7, 2.7f}, {-3.4f, 8, 1.8f}, 1.25f, 1.3f},
    Muscle{"neck", {0.8f, 2.4f, -0.5f}, {2.3f, -1.8f, -1.4f}, 0.8f, 1.3f},  // what carries the head
    Muscle{"neck", {-0.8f, 2.4f, -0.5f}, {-2.3f, -1.8f, -1.4f}, 0.8f, 1.3f},
    Muscle{"neck", {0, 1.4f, 0.9f}, {0, -1.6f, 0.2f}, 1.3f, 1.9f},
    Muscle{"shoulder", {0, -0.5f, 0}, {0, -1.4f, 0}, 1.55f, 1.5f},
    Muscle{"shoulder", {0, -2, 0}, {0, -5, 0}, 1.4f, 1.15f},
    Muscle{"elbow", {0, 0, 0}, {0, -4.4f, 0.1f}, 1.15f, 0.8f},
    Muscle{"elbow", {-0.5f, -4.3f, 0.2f}, {0.5f, -4.3f, 0.2f}, 0.72f, 0.72f},
    Muscle{"leg", {0, -2.5f, 0.7f}, {0, -5.4f, 0.8f}, 2.6f, 2},
    Muscle{"knee", {0, 0.2f, 0.5f}, {0, -0.6f, 0.4f}, 1.95f, 1.9f},
    Muscle{"knee", {0, -1, -0.4f}, {0, -4.8f, -0.4f}, 1.9f, 1.6f},
    Muscle{"foot", {0, 0, 1}, {0, 0, 3.8f}, 0.85f, 0.65f},
    Muscle{"foot", {0.7f, 0, 1}, {1.25f, -0.05f, 3.7f}, 0.85f, 0.65f},
    Muscle{"foot", {-0.7f, 0, 1}, {-1.25f, -0.05f, 3.7f}, 0.85f, 0.65f},
};

// All but what is painted on: the belly and its ribs.
void FindBlobs(const KaijuRigParts& rig, Node& node, std::vector<Node*>& out) {
    if (const auto* renderer = node.Get<MeshRenderer>()) {
        const MaterialRef& material = renderer->material;
        const bool chest = node.Parent() == rig.torso.Get();
        if (material == rig.skin || (!chest && (material == rig.hide || material == rig.belly))) out.push_back(&node);
    }
    for (const auto& child : node.Children()) FindBlobs(rig, *child, out);
}

class Sculptor {
public:
    explicit Sculptor(const std::vector<Node*>& blobs);
    MeshRef Sculpt();
    Geo Face(const Mesh& mesh) const;

private:
    // What is no flesh, or too fine for the net.
    struct Hard {
        BoneWeights by;
        float open, paint;
    };
    // What a vertex is, by its paint.
    static constexpr float MOUTH = -2, HIDE = -1, BELLY = 1, TOOTH = 2;

    void Head();
    void Teeth(Geo& net);
    void Tooth(Geo& net, size_t bone, const Vec3& root, const Vec3& tip, float thick);
    void Ball(Geo& net, size_t bone, const Vec3& at, const Vec3& radii, float open, float paint);

    Lattice Distances() const;
    float Distance(const std::vector<Lump>& lumps, const Vec3& p) const;
    float Open(const Vec3& p, const Vec3& normal) const;
    float Fine(const BoneWeights& by) const;
    float Paint(const Vec3& p, const Vec3& normal, const BoneWeights& by) const;
    BoneWeights Weigh(const Vec3& p) const;
    const std::string& JointOf(size_t blob) const { return blobs_[blob]->Parent()->name; }
    size_t First(const char* joint) const {
        return std::ranges::find(blobs_, joint, [](Node* blob) { return blob->Parent()->name; }) - blobs_.begin();
    }

    const std::vector<Node*>& blobs_;
    std::vector<size_t> above_;  // for each blob, the next one toward the hips
    std::vector<Lump> lumps_, brows_, holes_;
    std::vector<Hard> hard_;
    const size_t neck_, skull_, snout_, jaw_;
};

Sculptor::Sculptor(const std::vector<Node*>& blobs)
    : blobs_(blobs), neck_(First("neck")), skull_(First("head")), snout_(skull_ + 1), jaw_(First("jaw")) {
    for (size_t i = 0; i < blobs.size(); i++) {
        const Node &blob = *blobs[i], &joint = *blob.Parent();
        size_t above = i;
        for (const Node* node = &joint; node && above == i; node = node->Parent())
            above = std::find_if(blobs.begin(), blobs.begin() + i, [&](Node* b) { return b->Parent() == node; }) -
                    blobs.begin();
        if (above == i) above = 0;  // legs hang from the root
        above_.push_back(above);
        if (joint.name == "head" || joint.name == "jaw") continue;

        const int bone = static_cast<int>(i);
        const Vec3 radii = blob.LocalScale() * (joint.name == "foot"   ? Vec3(0.75f, 0.9f, 0.7f)
                                                : joint.name == "neck" ? Vec3(0.66f, SNUG, 0.74f)
                                                                       : Vec3(SNUG));
        lumps_.push_back(Lump::Egg(bone, joint.World() * TRS(blob.LocalPosition(), blob.LocalRotation()), radii,
                                   0.4f * std::min({radii.x, radii.y, radii.z})));
        const Node& next = *blobs[above];
        if (above != i && next.Parent() == &joint) continue;  // the joint's second
        for (const Muscle& m : MUSCLES)
            if (joint.name == m.joint)
                lumps_.push_back(Lump::Bar(bone, joint.World(), m.a, m.b, m.ra, m.rb, 0.5f * std::min(m.ra, m.rb)));
        if (above != i && joint.name == next.Parent()->name) {  // along the tail
            const float r0 = 0.84f * next.LocalScale().x, r1 = 0.9f * radii.x;
            lumps_.push_back(Lump::Bar(bone, Mat4(1), next.Position(), blob.Position(), r0, r1, 0.5f * r1));
        }
    }
    Head();
}

// Long and flat: brows that run down to the nose and shade the eyes, cheekbones below them, a heavy jaw.
void Sculptor::Head() {
    auto frame = [&](size_t bone) { return blobs_[bone]->Parent()->World(); };
    auto ball = [&](size_t bone, const Vec3& at, const Vec3& radii, float blend) {
        lumps_.push_back(Lump::Egg(static_cast<int>(bone), frame(bone) * TRS(at, Quat(1, 0, 0, 0)), radii, blend));
    };
    auto bar = [&](size_t bone, const Vec3& a, const Vec3& b, float ra, float rb, float blend) {
        lumps_.push_back(Lump::Bar(static_cast<int>(bone), frame(bone), a, b, ra, rb, blend));
    };
    ball(skull_, {0, 0.5f, 0.6f}, {2.1f, 1.7f, 2.5f}, 1);
    ball(snout_, {0, 0.5f, 3.2f}, {1.35f, 0.85f, 2.8f}, 0.7f);
    ball(snout_, {0, 0.52f, 5}, {1.1f, 0.6f, 1.1f}, 0.4f);
    bar(snout_, {0, 1.3f, 1.8f}, {0, 0.95f, 5}, 0.4f, 0.24f, 0.4f);
    ball(jaw_, {0, -0.68f, 2.1f}, {1.35f, 0.6f, 2.3f}, 0.5f);
    ball(jaw_, {0, -0.48f, 3.9f}, {1.05f, 0.5f, 0.95f}, 0.4f);
    for (float s : {-1.0f, 1.0f}) {
        ball(skull_, {1.7f * s, -0.1f, 0.4f}, {0.75f, 1.3f, 1.5f}, 0.7f);                  // where the jaw is hinged
        bar(skull_, {1.95f * s, 0.35f, 1.3f}, {1.3f * s, 0.5f, 3.7f}, 0.48f, 0.3f, 0.3f);  // cheekbone
        bar(snout_, {1.5f * s, 0.25f, 2}, {0.9f * s, 0.2f, 5.2f}, 0.42f, 0.3f, 0.25f);     // lip
        ball(snout_, {0.5f * s, 0.95f, 5.45f}, {0.36f, 0.28f, 0.42f}, 0.2f);               // nostril
        bar(jaw_, {1.65f * s, -0.35f, -0.3f}, {0.85f * s, -0.38f, 4}, 0.72f, 0.4f, 0.35f);
        bar(jaw_, {1.3f * s, -0.2f, 1.8f}, {0.98f * s, -0.13f, 3.9f}, 0.28f, 0.26f, 0.2f);  // where the teeth stand
        bar(jaw_, {0.98f * s, -0.13f, 3.9f}, {0, -0.1f, 4.6f}, 0.26f, 0.26f, 0.15f);
        for (const auto& [a, b, ra, rb] :
             {std::tuple(Vec3(0.7f, 1.22f, 4.1f), Vec3(1.55f, 1.68f, 2.9f), 0.2f, 0.36f),
              std::tuple(Vec3(1.55f, 1.68f, 2.9f), Vec3(1.7f, 1.55f, 0.9f), 0.36f, 0.3f)}) {
            const Vec3 side(s, 1, 1);
            bar(skull_, a * side, b * side, ra, rb, 0.22f);
            brows_.push_back(lumps_.back());
        }
        bar(skull_, {1.6f * s, 1.5f, 0.9f}, {1.95f * s, 1.9f, -1.6f}, 0.34f, 0.1f, 0.2f);  // horns of hide
        brows_.push_back(lumps_.back());
        bar(skull_, {1.9f * s, 0.6f, 0.4f}, {2.35f * s, 0.6f, -1.5f}, 0.34f, 0.1f, 0.2f);
        brows_.push_back(lumps_.back());
        holes_.push_back(Lump::Egg(0, frame(skull_) * TRS({1.75f * s, 1.02f, 3.15f}, Quat(1, 0, 0, 0)),
                                   {0.5f, 0.34f, 0.62f}, 0.15f));
    }
}

// Teeth that show with the mouth closed, the upper ones over the lip; nostrils and a tongue.
void Sculptor::Teeth(Geo& net) {
    Ball(net, jaw_, {0, -0.05f, 2.2f}, {0.62f, 0.16f, 1.9f}, 0.6f, MOUTH);
    for (float s : {-1.0f, 1.0f}) {
        Ball(net, snout_, {0.6f * s, 1.04f, 5.68f}, {0.17f, 0.13f, 0.2f}, 0, MOUTH);
        for (int i = 0; i < 9; i++) {
            const auto n = static_cast<float>(i);
            const float z = 5.7f - 0.42f * n, x = i == 0 ? 0.4f : 0.74f + 0.085f * n;
            const float down = i == 1 || i == 5 ? -0.85f : i % 2 ? -0.5f : -0.4f;
            Tooth(net, snout_, {x * s, 0.4f, z}, {x * s, down, z - 0.1f}, i == 1 || i == 5 ? 0.42f : 0.36f);
            if (i > 2 && i < 8) Tooth(net, jaw_, {(x - 0.1f) * s, -0.25f, z - 0.8f}, {x * s, 0.4f, z - 0.85f}, 0.32f);
        }
    }
}

// A cone that ends a little crooked.
void Sculptor::Tooth(Geo& net, size_t bone, const Vec3& root, const Vec3& tip, float thick) {
    constexpr int SIDES = 5;
    const Mat4 frame = blobs_[bone]->Parent()->World();
    const BoneWeights by = Weigh(TransformPoint(frame, root));
    const int first = net.V();
    auto add = [&](const Vec3& p, float open) {
        net.pos.push_back(TransformPoint(frame, p));
        hard_.push_back({by, open, TOOTH});
    };
    for (float t : {0.0f, 0.55f})
        for (int i = 0; i < SIDES; i++) {
            const float a = M3::TAU * static_cast<float>(i) / SIDES, r = 0.5f * thick * (1 - 0.6f * t);
            const Vec3 at = root + (tip - root) * t;
            add(at + Vec3(r * std::cos(a), 0, r * std::sin(a) + 0.06f * t), 0.45f + 0.5f * t);
        }
    add(tip, 1);
    const bool up = tip.y > root.y;
    for (int i = 0; i < SIDES; i++) {
        const int j = (i + 1) % SIDES, a = first + i, b = first + j, c = a + SIDES, d = b + SIDES;
        for (const auto& [u, v, w] : {std::tuple(a, c, b), std::tuple(b, c, d), std::tuple(c, first + 2 * SIDES, d)})
            for (int k : {u, up ? v : w, up ? w : v}) net.idx.push_back(k);
    }
}

void Sculptor::Ball(Geo& net, size_t bone, const Vec3& at, const Vec3& radii, float open, float paint) {
    const Geo ball = Shapes::Sphere(1, 8, 6);
    const Mat4 frame = blobs_[bone]->Parent()->World() * TRS(at, Quat(1, 0, 0, 0), radii);
    const int first = net.V();
    BoneWeights by;
    by.bones[0] = static_cast<uint16_t>(bone);
    by.weights[0] = 1;
    for (const Vec3& p : ball.pos) {
        net.pos.push_back(TransformPoint(frame, p));
        hard_.push_back({by, open, paint});
    }
    for (int i : ball.idx) net.idx.push_back(first + i);
}

float Sculptor::Distance(const std::vector<Lump>& lumps, const Vec3& p) const {
    float d = Lump::Distance(lumps, p);
    for (const Lump& hole : holes_)
        if (glm::length(p - hole.middle) - hole.reach < 1 - d) d = -Lump::Join(-d, hole.Distance(p), hole.blend);
    return d;
}

Lattice Sculptor::Distances() const {
    Vec3 low(1e9f), high(-1e9f);
    for (const Lump& lump : lumps_) {
        low = glm::min(low, lump.middle - lump.reach - 2 * COARSE);
        high = glm::max(high, lump.middle + lump.reach + 2 * COARSE);
    }
    const Vec3 skull = blobs_[skull_]->Position();
    auto lines = [&](int axis, float below, float above) {
        return Lattice::Lines(low[axis], high[axis], COARSE, FINE, skull[axis] - below, skull[axis] + above);
    };
    Lattice field{lines(0, 2, 2), lines(1, 2.6f, 1.6f), lines(2, 0, 4.8f), {}};
    field.values.resize(field.xs.size() * field.ys.size() * field.zs.size());
    // Block by block: one value does for those that lie away from the skin, and few lumps reach into the others.
    constexpr size_t BLOCK = 4;
    const auto end = [](const std::vector<float>& on, size_t from) { return std::min(from + BLOCK, on.size()); };
    std::vector<Lump> near;
    for (size_t z0 = 0; z0 < field.zs.size(); z0 += BLOCK)
        for (size_t y0 = 0; y0 < field.ys.size(); y0 += BLOCK)
            for (size_t x0 = 0; x0 < field.xs.size(); x0 += BLOCK) {
                const size_t x1 = end(field.xs, x0), y1 = end(field.ys, y0), z1 = end(field.zs, z0);
                const Vec3 from(field.xs[x0], field.ys[y0], field.zs[z0]);
                const Vec3 to(field.xs[x1 - 1], field.ys[y1 - 1], field.zs[z1 - 1]), middle = (from + to) / 2.0f;
                const float d = Distance(lumps_, middle), half = glm::length(to - from) / 2;
                const bool free = 0.7f * std::abs(d) > half + COARSE;
                near.clear();
                for (const Lump& lump : lumps_)
                    if (!free && glm::length(lump.middle - middle) - lump.reach < d + 2.5f * half + lump.blend)
                        near.push_back(lump);
                for (size_t z = z0; z < z1; z++)
                    for (size_t y = y0; y < y1; y++)
                        for (size_t x = x0; x < x1; x++)
                            field.values[field.At(x, y, z)] =
                                free ? d : Distance(near, {field.xs[x], field.ys[y], field.zs[z]});
            }
    return field;
}

// To the sky: less in folds.
float Sculptor::Open(const Vec3& p, const Vec3& normal) const {
    float hidden = 0;
    for (float h : {0.6f, 1.6f}) hidden += std::max(0.0f, h - Distance(lumps_, p + normal * h)) / h;
    return std::max(0.2f, 1 - 0.7f * hidden);
}

// By the parts that are near, of those that hang together with the nearest.
BoneWeights Sculptor::Weigh(const Vec3& p) const {
    std::vector<float> d(blobs_.size(), 1e9f);
    size_t best = 0;
    for (const Lump& lump : lumps_) {
        if (glm::length(p - lump.middle) - lump.reach > d[best] + FADE) continue;
        d[lump.bone] = std::min(d[lump.bone], lump.Distance(p));
        if (d[lump.bone] < d[best]) best = lump.bone;
    }
    std::vector<std::pair<float, size_t>> shares;
    for (size_t i = 0; i < d.size(); i++) {
        const bool throat = std::min(i, best) == neck_ && std::max(i, best) == jaw_;
        if (i != best && above_[i] != best && above_[best] != i && !throat) continue;
        const bool stiff = std::max(i, best) == skull_ || i == jaw_ || best == jaw_;
        shares.emplace_back(std::pow(std::max(0.0f, 1 - (d[i] - d[best]) / (stiff ? FADE_FACE : FADE)), 3.0f), i);
    }
    std::ranges::sort(shares, std::greater());
    shares.resize(std::min<size_t>(shares.size(), 4));

    float sum = 0;
    for (const auto& [share, bone] : shares) sum += share;
    BoneWeights by;
    for (size_t k = 0; k < shares.size(); k++) {
        by.weights[k] = shares[k].first / sum;
        by.bones[k] = static_cast<uint16_t>(shares[k].second);
    }
    return by;
}

// Scales are small on the face.
float Sculptor::Fine(const BoneWeights& by) const {
    float fine = 0;
    for (size_t k = 0; k < 4; k++)
        if (JointOf(by.bones[k]) == "head" || JointOf(by.bones[k]) == "jaw") fine += by.weights[k];
    return fine;
}

// The belly runs from the chin down the front and on below the tail.
float Sculptor::Paint(const Vec3& p, const Vec3& normal, const BoneWeights& by) const {
    float trunk = 0, foot = 0, jaw = 0, head = 0;
    for (size_t k = 0; k < 4; k++) {
        const std::string& joint = JointOf(by.bones[k]);
        if (joint == "hips" || joint == "torso" || joint == "neck" || joint == "tailseg") trunk += by.weights[k];
        if (joint == "foot") foot += by.weights[k];
        if (joint == "jaw") jaw += by.weights[k];
        if (joint == "head") head += by.weights[k];
    }
    const float down = M3::SmoothStep(-2, -6, p.z), toBelly = M3::Lerp(normal.z - 0.2f * normal.y, -normal.y, down);
    const float belly = M3::SmoothStep(0.3f, 0.55f, toBelly) * M3::SmoothStep(4, 3.2f, std::abs(p.x));
    float paint = trunk * belly * BELLY + foot * HIDE;
    if (jaw > 0) {
        const Node& joint = *blobs_[jaw_]->Parent();
        const float up = glm::dot(normal, Vec3(joint.World()[1]));
        paint += jaw * (M3::SmoothStep(-0.35f, -0.75f, joint.PointToLocal(p).y) * BELLY +
                        M3::SmoothStep(0.55f, 0.85f, up) * MOUTH);
    }
    if (head > 0) {
        float brow = 1;
        for (const Lump& lump : brows_) brow = std::min(brow, lump.Distance(p));
        const float roof = M3::SmoothStep(0.5f, 0.8f, -normal.y) *
                           M3::SmoothStep(0.5f, 0.3f, blobs_[skull_]->Parent()->PointToLocal(p).y);
        paint += head * (roof * MOUTH + M3::SmoothStep(0.3f, 0, brow) * 0.7f * HIDE);
    }
    return paint;
}

MeshRef Sculptor::Sculpt() {
    Geo net = Distances().Surface();
    const auto flesh = static_cast<size_t>(net.V());
    Teeth(net);
    MeshRef mesh = Mesh::Make("flesh");
    mesh->SetPositions(net.pos);
    mesh->SetIndices(std::vector<uint32_t>(net.idx.begin(), net.idx.end()));
    mesh->RecalculateNormals();
    mesh->RecalculateBounds();

    std::vector<Vec2> open;
    std::vector<Vec4> rest;
    std::vector<BoneWeights> weights;
    for (size_t i = 0; i < flesh; i++) {
        const Vec3 &p = net.pos[i], &normal = mesh->Normals()[i];
        weights.push_back(Weigh(p));
        open.emplace_back(Fine(weights.back()), Open(p, normal));
        rest.emplace_back(p, Paint(p, normal, weights.back()));
    }
    for (size_t i = 0; i < hard_.size(); i++) {
        open.emplace_back(0, hard_[i].open);
        rest.emplace_back(net.pos[flesh + i], hard_[i].paint);
        weights.push_back(hard_[i].by);
    }
    mesh->SetUv(open);
    mesh->SetUv1(rest);
    mesh->SetWeights(weights);
    std::vector<Mat4> poses;
    for (const Node* blob : blobs_) poses.push_back(glm::inverse(blob->World()));
    mesh->SetBindPoses(poses);
    return mesh;
}

Geo Sculptor::Face(const Mesh& mesh) const {
    const Mat4 toHead = glm::inverse(blobs_[skull_]->Parent()->World());
    auto onFace = [&](uint32_t v) {
        const BoneWeights& by = mesh.Weights()[v];
        return mesh.Uv1()[v].w > HIDE - 0.2f && mesh.Uv1()[v].w < TOOTH &&
               (by.bones[0] == skull_ || by.bones[0] == snout_);
    };
    Geo face;
    std::vector<int> at(mesh.VertexCount(), -1);
    const std::vector<uint32_t>& idx = mesh.Submeshes()[0].indices;
    for (size_t i = 0; i < idx.size(); i += 3) {
        if (!onFace(idx[i]) || !onFace(idx[i + 1]) || !onFace(idx[i + 2])) continue;
        for (size_t k = i; k < i + 3; k++) {
            int& vertex = at[idx[k]];
            if (vertex < 0) {
                vertex = face.V();
                face.Add(TransformPoint(toHead, mesh.Positions()[idx[k]]), glm::mat3(toHead) * mesh.Normals()[idx[k]],
                         {0, 0});
            }
            face.idx.push_back(vertex);
        }
    }
    return face;
}

struct Sculpture {
    MeshRef mesh;
    Geo face;
    Mat4 head;  // the head's frame in the mesh
};

// Of the reference body. Its arms are spread and its mouth is open, else they would grow together with the rest.
Sculpture SculptReference() {
    const KaijuRigParts rig = KaijuCtx(Skins::Classic()).Build(nullptr);
    for (const KaijuRigParts::Arm& arm : rig.arms) {
        arm.shoulder->SetLocalRotation(M3::EulerYXZ(-0.9f, 0, 0.7f * static_cast<float>(arm.side)));
        arm.elbow->SetLocalRotation(M3::EulerXYZ(-0.2f, 0, 0));
    }
    rig.jaw->SetLocalRotation(M3::EulerXYZ(GAPE, 0, 0));
    std::vector<Node*> blobs;
    FindBlobs(rig, *rig.root, blobs);
    Sculptor sculptor(blobs);
    const MeshRef mesh = sculptor.Sculpt();
    Sculpture made{mesh, sculptor.Face(*mesh), rig.head->World()};
    rig.root->DestroyNow();
    return made;
}

const Sculpture& Reference() {
    static const Sculpture made = SculptReference();
    return made;
}

// With a snout so flat that a visor looks over it.
Sculpture Flattened(const Sculpture& other) {
    auto flat = [](Vec3 p) {
        p.y -= 0.6f * M3::SmoothStep(2.2f, 3.2f, p.z) * std::max(0.0f, p.y - 0.25f);
        return p;
    };
    Sculpture made{Mesh::Make("flesh"), other.face, other.head};
    for (Vec3& p : made.face.pos) p = flat(p);
    const Mat4 toHead = glm::inverse(other.head);
    std::vector<Vec3> places;
    for (const Vec3& p : other.mesh->Positions())
        places.push_back(TransformPoint(other.head, flat(TransformPoint(toHead, p))));
    made.mesh->SetPositions(places);
    made.mesh->SetIndices(other.mesh->Submeshes()[0].indices);
    made.mesh->RecalculateNormals();
    made.mesh->bounds = other.mesh->bounds;
    made.mesh->SetUv(other.mesh->Uv());
    made.mesh->SetUv1(other.mesh->Uv1());
    made.mesh->SetWeights(other.mesh->Weights());
    made.mesh->SetBindPoses(other.mesh->BindPoses());
    return made;
}

const Sculpture& For(const SkinDef& skin) {
    if (!Has(skin.extras, SkinExtra::Visor)) return Reference();
    static const Sculpture made = Flattened(Reference());
    return made;
}

}  // namespace

void KaijuFlesh::Sculpt() { Reference(); }
const Geo& KaijuFlesh::Face(const SkinDef& skin) { return For(skin).face; }

void KaijuFlesh::Cover(KaijuRigParts& rig, const SkinDef& skin) {
    const MeshRef& mesh = For(skin).mesh;
    std::vector<Node*> blobs;
    FindBlobs(rig, *rig.root, blobs);
    for (Node* blob : blobs) blob->Get<MeshRenderer>()->SetEnabled(false);
    for (const auto& part : rig.torso->Children())  // the belly and its ribs are painted on
        if (auto* renderer = part->Get<MeshRenderer>())
            if (renderer->material == rig.belly || renderer->material == rig.hide) renderer->SetEnabled(false);

    auto& skinned = Node::Make("flesh", rig.root.Get()).Add<SkinnedRenderer>(mesh, rig.skin);
    skinned.bones.assign(blobs.begin(), blobs.end());
    skinned.localBounds = Bounds{mesh->bounds.center, mesh->bounds.size * 1.6f};  // room for every pose
    rig.skin->Keyword("_SCULPT");
    rig.skin->Set("_Hide", Vec4(Col::Hex(skin.hide)));
    rig.skin->Set("_Belly", Vec4(Col::Hex(skin.belly)));
    rig.skin->Set("_Claw", Vec4(Col::Hex(skin.claw)));
}

}  // namespace vantorel
