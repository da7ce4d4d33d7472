#include "Runtime/Sim/Kaiju/KaijuFlesh.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "Engine/Node.h"
#include "Engine/SkinnedRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Lumps.h"
#include "Runtime/Sim/Kaiju/KaijuCtx.h"

namespace vantorel {

namespace {

constexpr float COARSE = 0.5f, FINE = 0.28f;  // metres between the lines that the skin is cut along; fine: at the head
constexpr float FADE = 2.4f;                  // how much farther than the nearest a part may be and still move a vertex
constexpr float SNUG = 0.94f;                 // of a blob's size: where its faces are, on which its decorations lie

// Muscle that leads from blob to blob, in the frame of its joint.
struct Muscle {
    const char* joint;
    Vec3 a, b;
    float ra, rb;
};
const std::array MUSCLES{
    Muscle{"hips", {0, -0.3f, -3.2f}, {0, -0.6f, -6}, 3.9f, 3.1f},
    Muscle{"torso", {1.4f, 10.3f, 0.6f}, {3.9f, 8.7f, 1.3f}, 1.8f, 1.6f},
    Muscle{"torso", {-1.4f, 10.3f, 0.6f}, {-3.9f, 8.7f, 1.3f}, 1.8f, 1.6f},
    Muscle{"head", {0, 0.3f, 2}, {0, 0.05f, 4.4f}, 1.6f, 1.15f},
    Muscle{"head", {1.5f, -0.3f, 2}, {0.7f, -0.25f, 5.2f}, 0.5f, 0.4f},  // lips
    Muscle{"head", {-1.5f, -0.3f, 2}, {-0.7f, -0.25f, 5.2f}, 0.5f, 0.4f},
    Muscle{"head", {0.55f, 0.85f, 4.7f}, {0.5f, 0.75f, 5.2f}, 0.42f, 0.34f},  // nostrils
    Muscle{"head", {-0.55f, 0.85f, 4.7f}, {-0.5f, 0.75f, 5.2f}, 0.42f, 0.34f},
    Muscle{"head", {1.6f, -0.4f, -0.2f}, {1.6f, -0.5f, 1}, 1, 0.8f},  // where the jaw is hinged
    Muscle{"head", {-1.6f, -0.4f, -0.2f}, {-1.6f, -0.5f, 1}, 1, 0.8f},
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
    MeshRef Sculpt() const;

private:
    Lattice Distances() const;
    float Open(const Vec3& p, const Vec3& normal) const;
    float Paint(const Vec3& p, const Vec3& normal, const BoneWeights& by) const;
    BoneWeights Weigh(const Vec3& p) const;

    const std::vector<Node*>& blobs_;
    std::vector<size_t> above_;  // for each blob, the next one toward the hips
    std::vector<Lump> lumps_;
};

Sculptor::Sculptor(const std::vector<Node*>& blobs) : blobs_(blobs) {
    for (size_t i = 0; i < blobs.size(); i++) {
        const Node &blob = *blobs[i], &joint = *blob.Parent();
        size_t above = i;
        for (const Node* node = &joint; node && above == i; node = node->Parent())
            above = std::find_if(blobs.begin(), blobs.begin() + i, [&](Node* b) { return b->Parent() == node; }) -
                    blobs.begin();
        if (above == i) above = 0;  // legs hang from the root
        above_.push_back(above);

        const int bone = static_cast<int>(i);
        const Vec3 radii = blob.LocalScale() * (joint.name == "foot" ? Vec3(0.75f, 0.9f, 0.7f) : Vec3(SNUG));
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
}

Lattice Sculptor::Distances() const {
    Vec3 low(1e9f), high(-1e9f);
    for (const Lump& lump : lumps_) {
        low = glm::min(low, lump.middle - lump.reach - 2 * COARSE);
        high = glm::max(high, lump.middle + lump.reach + 2 * COARSE);
    }
    const auto head = std::ranges::find(blobs_, "head", [](Node* blob) { return blob->Parent()->name; });
    const Vec3 eyes = (*head)->Position() + Vec3(0, 0, 1.5f);
    auto lines = [&](int axis, float fine) {
        return Lattice::Lines(low[axis], high[axis], COARSE, FINE, eyes[axis] - fine, eyes[axis] + fine);
    };
    Lattice field{lines(0, 2), lines(1, 2), lines(2, 4), {}};
    field.values.resize(field.xs.size() * field.ys.size() * field.zs.size());
    for (size_t z = 0; z < field.zs.size(); z++)
        for (size_t y = 0; y < field.ys.size(); y++)
            for (size_t x = 0; x < field.xs.size();) {
                const float d = Lump::Distance(lumps_, {field.xs[x], field.ys[y], field.zs[z]});
                // So far nothing can begin or end.
                const float free = field.xs[x] + 0.7f * std::abs(d) - COARSE;
                do field.values[field.At(x, y, z)] = d;
                while (++x < field.xs.size() && field.xs[x] < free);
            }
    return field;
}

// To the sky: less in folds.
float Sculptor::Open(const Vec3& p, const Vec3& normal) const {
    float hidden = 0;
    for (float h : {0.6f, 1.6f}) hidden += std::max(0.0f, h - Lump::Distance(lumps_, p + normal * h)) / h;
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
    for (size_t i = 0; i < d.size(); i++)
        if (i == best || above_[i] == best || above_[best] == i)
            shares.emplace_back(std::pow(std::max(0.0f, 1 - (d[i] - d[best]) / FADE), 3.0f), i);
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

// -1 on the feet, 0 skin, 1 on the belly, which runs from the chin down the front and on below the tail, 2 in the
// mouth.
float Sculptor::Paint(const Vec3& p, const Vec3& normal, const BoneWeights& by) const {
    float trunk = 0, foot = 0, jaw = 0, head = 0;
    for (size_t k = 0; k < 4; k++) {
        const std::string& joint = blobs_[by.bones[k]]->Parent()->name;
        if (joint == "hips" || joint == "torso" || joint == "neck" || joint == "tailseg") trunk += by.weights[k];
        if (joint == "foot") foot += by.weights[k];
        if (joint == "jaw") jaw += by.weights[k];
        if (joint == "head") head += by.weights[k];
    }
    const float down = M3::SmoothStep(-2, -6, p.z), toBelly = M3::Lerp(normal.z - 0.2f * normal.y, -normal.y, down);
    const float belly = M3::SmoothStep(0.3f, 0.55f, toBelly) * M3::SmoothStep(4, 3.2f, std::abs(p.x));
    const float gums = M3::SmoothStep(0.5f, 0.8f, normal.y), roof = M3::SmoothStep(0.5f, 0.8f, -normal.y);
    return trunk * belly + jaw * (1 + gums) + head * 2 * roof - foot;
}

MeshRef Sculptor::Sculpt() const {
    const Geo net = Distances().Surface();
    MeshRef mesh = Mesh::Make("flesh");
    mesh->SetPositions(net.pos);
    mesh->SetIndices(std::vector<uint32_t>(net.idx.begin(), net.idx.end()));
    mesh->RecalculateNormals();
    mesh->RecalculateBounds();

    std::vector<Vec2> open;
    std::vector<Vec4> rest;
    std::vector<BoneWeights> weights;
    for (size_t i = 0; i < net.pos.size(); i++) {
        const Vec3 &p = net.pos[i], &normal = mesh->Normals()[i];
        weights.push_back(Weigh(p));
        open.emplace_back(0, Open(p, normal));
        rest.emplace_back(p, Paint(p, normal, weights.back()));
    }
    mesh->SetUv(open);
    mesh->SetUv1(rest);
    mesh->SetWeights(weights);
    std::vector<Mat4> poses;
    for (const Node* blob : blobs_) poses.push_back(glm::inverse(blob->World()));
    mesh->SetBindPoses(poses);
    return mesh;
}

// Of the reference body. Its arms are spread and its mouth is open, else they would grow together with the rest.
MeshRef SculptReference() {
    const KaijuRigParts rig = KaijuCtx(Skins::Classic()).Build(nullptr);
    for (const KaijuRigParts::Arm& arm : rig.arms) {
        arm.shoulder->SetLocalRotation(M3::EulerYXZ(-0.9f, 0, 0.7f * static_cast<float>(arm.side)));
        arm.elbow->SetLocalRotation(M3::EulerXYZ(-0.2f, 0, 0));
    }
    rig.jaw->SetLocalRotation(M3::EulerXYZ(0.7f, 0, 0));
    std::vector<Node*> blobs;
    FindBlobs(rig, *rig.root, blobs);
    MeshRef mesh = Sculptor(blobs).Sculpt();
    rig.root->DestroyNow();
    return mesh;
}

}  // namespace

const MeshRef& KaijuFlesh::Sculpt() {
    static const MeshRef mesh = SculptReference();
    return mesh;
}

void KaijuFlesh::Cover(KaijuRigParts& rig, const SkinDef& skin) {
    const MeshRef& mesh = Sculpt();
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
}

}  // namespace vantorel
