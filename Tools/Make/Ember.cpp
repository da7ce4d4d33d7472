// Sculpts the kaiju's model: make_ember FOLDER writes Ember.model, and EmberCoarse.model for
// machines without a graphics card.
//
// The flesh is a distance field of rounded shapes that hang on the bones and flow into each other. It is meshed with
// surface nets, finer around the head. Crystals, horns, claws, teeth and eyes are sharp pieces on one bone each: in the
// field they would melt. What the shader paints by, it finds in the vertices:
//
//     uv.x   flesh: metres along the spine, from the tail's end; hard parts: -1 crystal, -2 claw or horn, -3 eye
//     uv.y   how open to the sky
//     uv1    place at rest, and in w: flesh -1 mouth, 0 hide, 1 belly; crystals and claws root to tip; eyes the slit
//
// The skeleton stands as the game binds it: bent forward, arms spread.
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <numeric>
#include <string>
#include <thread>
#include <vector>

#include "Engine/Files.h"
#include "Runtime/App/M3.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/Lumps.h"
#include "Runtime/Render/Model.h"
#include "Runtime/Render/Shapes.h"

using namespace vantorel;

namespace {

// Builds the kaiju at two resolutions from one set of bones and shapes, with Make running the
// whole path once for each. Skeleton fixes the bones' frames at rest, Flesh hangs its shapes on
// them, and MeshFlesh samples that field into a net. WeighFlesh then ties the net to the bones and
// PaintFlesh moves it onto the skin and fills in the shader's data. Hard adds the sharp pieces
// last. All of them write into one Sculpture, and the order matters: MeshFlesh replaces the
// indices, and the two passes after it treat each vertex they find as flesh.
enum Paint { TONGUE = 0, CRYSTAL = -1, CLAW = -2, EYE = -3 };  // the tongue is flesh

struct Joint {
    std::string name;
    int parent;
    Mat4 toWorld{1}, toLocal{1};
    float along = 0;  // metres along the spine at the joint
    // In the joint's own frame. Zero on arms and legs: their flesh keeps one value of `along` and
    // gets no belly. PaintFlesh takes a z of exactly 1 to mean that the bone lies flat, as the
    // head and the tail do.
    Vec3 forward{0};  // and which way they count
};

// The joints stand in the order they were added, a parent before its children. Their indices are
// what lumps and vertex weights store, so they must match the order in which Make writes the
// bones.
class Skeleton {
public:
    Skeleton();
    // A misspelt name ends the program with exit code 1, so callers use the index unchecked.
    int Of(const std::string& name) const {
        const auto found = std::ranges::find(joints, name, &Joint::name);
        if (found == joints.end()) std::fprintf(stderr, "no bone %s\n", name.c_str()), std::exit(1);
        return static_cast<int>(found - joints.begin());
    }
    // Whether flesh may hang on both at once.
    bool Neighbours(int a, int b) const;
    Vec3 At(int bone) const { return Vec3(joints[bone].toWorld[3]); }

    std::vector<Joint> joints;

private:
    // `at` and `turn` are relative to the parent, or to the world when `parent` is -1. The
    // parent's toWorld is read here, so the parent must already be in the list. The inverse is
    // kept because the painting needs it for each vertex.
    int Add(const std::string& name, int parent, const Vec3& at, const Quat& turn = Quat(1, 0, 0, 0), float along = 0,
            const Vec3& forward = Vec3(0)) {
        const Mat4 local = TRS(at, turn), world = parent < 0 ? local : joints[parent].toWorld * local;
        joints.push_back({name, parent, world, glm::inverse(world), along, forward});
        return static_cast<int>(joints.size()) - 1;
    }
};

const std::array<std::string, 2> SIDES{"L", "R"};
float SideOf(const std::string& word) { return word == "L" ? -1.0f : 1.0f; }

// The offsets are those of the body of blocks. The game fits the model to the height of its head, which shrinks it by
// 0.93: so the flesh is drawn that much thicker than the spheres the body collides with.
Skeleton::Skeleton() {
    const Vec3 up(0, 1, 0), ahead(0, 0, 1);
    auto turn = [](float x) { return M3::EulerXYZ(x, 0, 0); };
    // The last numbers carry the distance along the spine from bone to bone, and they must follow
    // the offsets: the neck sits 10.6 up the torso, which starts at 0, so it starts at 10.6; the
    // head is 2.8 higher, at 13.4. Where they disagree, uv.x jumps between the two bones.
    const int hips = Add("hips", -1, {0, 11, -1.5f}, turn(0), -2.6f, {0, 0.5f, 0.8f});
    const int torso = Add("torso", hips, {0, 2.6f, 2.3f}, turn(0.6f), 0, up);
    const int neck = Add("neck", torso, {0, 10.6f, 1.4f}, turn(-0.64f), 10.6f, up);
    const int head = Add("head", neck, {0, 2.8f, 1.4f}, turn(0), 13.4f, ahead);
    Add("jaw", head, {0, -0.5f, 0.6f}, turn(0), 14, ahead);
    Add("mouth", head, {0, -0.2f, 5.8f}, turn(0), 19, ahead);
    Add("throat", head, {0, -1.5f, 3}, turn(0), 16, ahead);
    for (const std::string& w : SIDES) {
        const float s = SideOf(w);
        const int shoulder =
            Add("shoulder." + w, torso, {4.3f * s, 8.4f, 1.6f}, M3::EulerYXZ(-0.9f, 0, 0.5f * s), 8.4f);
        const int elbow = Add("elbow." + w, shoulder, {0, -5, 0}, turn(-0.3f), 8.4f);
        Add("hand." + w, elbow, {0, -4.6f, 0}, turn(0), 8.4f);
    }
    for (const std::string& w : SIDES) {
        // The legs are roots of their own and not children of the hips, which is why Neighbours
        // has to join them to the hips by name.
        const int leg = Add("leg." + w, -1, {4.4f * SideOf(w), 11, -0.4f}, turn(0), -2.6f);
        const int knee = Add("knee." + w, leg, {0, -5.4f, 0.7f}, turn(0), -2.6f);
        Add("foot." + w, knee, {0, -5, -0.4f}, turn(0), -2.6f);
    }
    int last = Add("tail", hips, {0, -0.6f, -3.3f}, turn(-0.36f), -6, ahead);
    float along = -6, before = 0;
    for (int k = 0; k < 10; k++) {
        // `before` is the length of the segment just added, and both the offset and `along` step
        // back by it: tailseg0 starts at -6, tailseg1 at -9, tailseg2 at -11.88. The ten lengths
        // sum to 24.6, so the tail ends at -30.6. Flesh::Tail and Hard::Back repeat the same
        // length formula and must change with it.
        along -= before;
        last = Add("tailseg" + std::to_string(k), last, {0, 0, -before}, turn(k == 0 ? 0 : 0.035f), along, ahead);
        before = 3 - 0.12f * static_cast<float>(k);
    }
}

bool Skeleton::Neighbours(int a, int b) const {
    if (a == b || joints[a].parent == b || joints[b].parent == a) return true;
    // Thighs, hips and the root of the tail meet.
    auto pelvic = [&](int i) {
        const std::string& name = joints[i].name;
        return name == "hips" || name == "tail" || name == "tailseg0" || name.starts_with("leg.");
    };
    // The two thighs are kept apart although both are pelvic. They stand close together, and a leg
    // would otherwise drag along the inside of the other.
    return pelvic(a) && pelvic(b) && !(joints[a].name.starts_with("leg.") && joints[b].name.starts_with("leg."));
}

class Flesh {
public:
    explicit Flesh(const Skeleton& bones) : bones_(bones) {
        Trunk();
        Head();
        for (const std::string& side : SIDES) {
            Arm(side);
            Leg(side);
        }
        Tail();
    }

    // Negative inside the flesh, positive outside. The lumps are joined first and the cuts taken
    // out afterwards, so no lump can fill a cut again.
    float Distance(const Vec3& p) const {
        float d = Lump::Distance(lumps, p);
        for (const Lump& cut : cuts_) {
            // Spares the costly cut where it can't matter. The test is a lower bound of the
            // distance to the cut, and its margin of 1 is wider than the largest blend of a cut,
            // 0.25. At d = -0.5 a cut is skipped when it is more than 1.5 away.
            if (glm::length(p - cut.middle) - cut.reach > 1 - d) continue;
            // Taking away is joining turned inside out: the space outside the flesh, whose
            // distance is -d, is joined with the cut, and the sign turned back. This rounds the
            // rim of the hole by `blend`.
            d = -Lump::Join(-d, cut.Distance(p), cut.blend);
        }
        return d;
    }
    Vec3 Normal(const Vec3& p) const {
        constexpr float E = 0.06f;
        // Differences across the place on each axis, which costs six calls of Distance. They
        // aren't divided by the step, since only the direction is kept.
        auto along = [&](const Vec3& e) { return Distance(p + e) - Distance(p - e); };
        return Normalized({along({E, 0, 0}), along({0, E, 0}), along({0, 0, E})});
    }
    // The skin above a place inside a bone's flesh, in the bone's frame.
    Vec3 Surface(int bone, const Vec3& from, const Vec3& way) const {
        const Mat4& toWorld = bones_.joints[bone].toWorld;
        Vec3 p = TransformPoint(toWorld, from);
        const Vec3 step = Normalized(TransformDirection(toWorld, way));
        // Walks from inside towards the skin and stops within 0.01 of it. Each step is 0.7 of the
        // depth, since blended shapes give no exact distance: 2 deep, it moves 1.4. The least step
        // of 0.02 keeps it from creeping. A start that is already outside comes back unmoved, so
        // callers must start within the flesh.
        for (int i = 0; i < 200; i++) {
            const float d = Distance(p);
            if (d > -0.01f) break;
            p += step * std::max(0.02f, -d * 0.7f);
        }
        return TransformPoint(bones_.joints[bone].toLocal, p);
    }

    // Open to WeighFlesh, which needs the distance to each bone's own lumps and not to the whole.
    // The cuts play no part in the weights.
    std::vector<Lump> lumps;

private:
    void Ball(int bone, const Vec3& at, const Vec3& radii, float blend, const Vec3& turn = Vec3(0)) {
        lumps.push_back(Egg(bone, at, radii, blend, turn));
    }
    // Place and turn are in the bone's frame; the lump gets them in the world's. It is only
    // returned, so that it can serve as a cut as well as flesh.
    Lump Egg(int bone, const Vec3& at, const Vec3& radii, float blend, const Vec3& turn = Vec3(0)) const {
        const Mat4 turned = TRS(at, M3::EulerXYZ(turn.x, turn.y, turn.z));
        return Lump::Egg(bone, bones_.joints[bone].toWorld * turned, radii, blend);
    }
    void Bar(int bone, const Vec3& a, const Vec3& b, float ra, float rb, float blend) {
        lumps.push_back(Lump::Bar(bone, bones_.joints[bone].toWorld, a, b, ra, rb, blend));
    }

    void Trunk();
    void Head();
    void Arm(const std::string& side);
    void Leg(const std::string& side);
    void Tail();

    const Skeleton& bones_;
    std::vector<Lump> cuts_;
};

void Flesh::Trunk() {
    const int hips = bones_.Of("hips"), torso = bones_.Of("torso"), neck = bones_.Of("neck");
    Ball(hips, {0, 0.3f, 1.1f}, {4.7f, 4.6f, 5}, 2);
    Ball(torso, {0, 2.6f, 0.1f}, {4.1f, 4.8f, 3.9f}, 2.5f);
    Ball(torso, {0, 7.2f, -0.1f}, {4.8f, 4.4f, 4}, 2);
    Bar(torso, {0, -1, -3}, {0, 9.4f, -2.9f}, 1.1f, 1, 1.4f);  // the ridge on which the crystals stand
    // Both sides come from one set of numbers. To mirror a shape, x and the turns about y and z
    // change sign with `s`, while the turn about x stays.
    for (float s : {-1.0f, 1.0f}) {
        Ball(torso, {2 * s, 7.9f, 2.7f}, {2.2f, 2, 1.5f}, 0.8f, {0.15f, 0, 0.2f * s});
        Ball(torso, {3.3f * s, 5.6f, -0.9f}, {1.5f, 3.4f, 2.2f}, 1.2f, {0, 0, -0.18f * s});
        Bar(torso, {1.5f * s, 10, -0.9f}, {3.9f * s, 8.7f, -0.2f}, 1.6f, 1.5f, 1.4f);
        Bar(neck, {1.4f * s, -1.6f, 0.4f}, {1.15f * s, 2.8f, 1.2f}, 1.25f, 0.85f, 0.7f);
    }
    Bar(neck, {0, -1.8f, -0.8f}, {0, 2.8f, 0.5f}, 3.1f, 2, 2);
    Bar(neck, {0, -1, -2.6f}, {0, 3, -0.8f}, 0.9f, 0.7f, 1);
    Ball(neck, {0, 1.2f, 2}, {1.3f, 2, 1.1f}, 0.8f, {-0.3f, 0, 0});
}

// Long and flat like a crocodile's, with a heavy jaw and eyes deep under the brow.
void Flesh::Head() {
    const int head = bones_.Of("head"), jaw = bones_.Of("jaw");
    Ball(head, {0, 0.55f, 0.6f}, {2.1f, 1.45f, 2.4f}, 1);
    Ball(head, {0, 0.5f, 3.2f}, {1.45f, 0.95f, 2.9f}, 0.8f);
    Ball(head, {0, 0.42f, 5.1f}, {1.12f, 0.72f, 1.15f}, 0.5f);
    Bar(head, {0, 1.35f, 1.6f}, {0, 0.98f, 5}, 0.45f, 0.3f, 0.5f);
    for (float s : {-1.0f, 1.0f}) {
        Bar(head, {1.2f * s, 1.5f, 3.5f}, {1.95f * s, 1.75f, 0.5f}, 0.3f, 0.55f, 0.35f);  // brow
        Ball(head, {1.75f * s, -0.1f, 0.4f}, {0.75f, 1.3f, 1.5f}, 0.7f);                  // where the jaw is hinged
        Bar(head, {1.55f * s, 0.2f, 2}, {0.95f * s, 0.1f, 5.1f}, 0.5f, 0.34f, 0.3f);      // upper lip
        Ball(head, {0.52f * s, 0.98f, 5.55f}, {0.34f, 0.28f, 0.4f}, 0.25f);               // nostrils
        Bar(jaw, {1.65f * s, -0.35f, -0.3f}, {0.8f * s, -0.5f, 4}, 0.75f, 0.5f, 0.4f);
        // The socket is wider than the eye that Hard::Skull sets into it, and lies further out:
        // its middle is at x = 1.72, the eye's at 1.36. Move one with the other.
        cuts_.push_back(Egg(head, {1.72f * s, 0.95f, 2.65f}, {0.55f, 0.42f, 0.72f}, 0.25f, {0, -0.25f * s, 0}));
        cuts_.push_back(Egg(head, {0.66f * s, 1.12f, 5.85f}, {0.17f, 0.13f, 0.22f}, 0.1f));
    }
    Ball(jaw, {0, -0.75f, 2}, {1.35f, 0.62f, 2.5f}, 0.5f);
    Ball(jaw, {0, -0.55f, 4}, {1, 0.5f, 0.85f}, 0.4f);
    // The mouth is closed, a slit.
    cuts_.push_back(Egg(head, {0, -0.42f, 4.3f}, {2.4f, 0.17f, 3}, 0.08f));
}

void Flesh::Arm(const std::string& side) {
    const float s = SideOf(side);
    const int shoulder = bones_.Of("shoulder." + side), elbow = bones_.Of("elbow." + side),
              hand = bones_.Of("hand." + side);
    Ball(shoulder, {0, -0.3f, 0}, {1.9f, 2.2f, 2}, 1.5f);
    Bar(shoulder, {0, -0.5f, 0}, {0, -4.9f, 0}, 1.5f, 1.1f, 1);
    Ball(shoulder, {0, -2.6f, 0.55f}, {1.15f, 1.8f, 1.1f}, 0.6f);
    Ball(shoulder, {0, -2.3f, -0.6f}, {1.15f, 2, 1.1f}, 0.6f);
    Bar(elbow, {0, 0, 0}, {0, -4.3f, 0}, 1.1f, 0.72f, 0.8f);
    Ball(elbow, {0.15f * s, -1.4f, -0.1f}, {1.3f, 1.8f, 1.25f}, 0.7f);
    Ball(hand, {0, -0.35f, 0.05f}, {1, 1, 0.62f}, 0.5f);
    for (float k : {-1.0f, 0.0f, 1.0f}) {
        // Hard::Limbs roots a claw just inside each tip, at y = -2.3 where the finger ends at
        // -2.4. The thumb below and the toes and heel in Leg have such claws too, so moving a tip
        // means moving its claw.
        const Vec3 root(0.6f * k, -0.9f, 0.05f), knuckle(0.78f * k, -1.65f, 0.2f), tip(0.85f * k, -2.4f, 0.05f);
        Bar(hand, root, knuckle, 0.4f, 0.4f, 0.2f);
        Bar(hand, knuckle, tip, 0.4f, 0.32f, 0.15f);
    }
    Bar(hand, {-0.7f * s, -0.2f, 0.2f}, {-1.35f * s, -0.95f, 0.75f}, 0.42f, 0.32f, 0.25f);
}

void Flesh::Leg(const std::string& side) {
    const float s = SideOf(side);
    const int leg = bones_.Of("leg." + side), knee = bones_.Of("knee." + side), foot = bones_.Of("foot." + side);
    Ball(leg, {-0.2f * s, -1.4f, 0.4f}, {2.9f, 4.8f, 3.9f}, 2, {-0.12f, 0, 0});
    Bar(leg, {0, -3, 1.1f}, {0, -5.5f, 1}, 2.3f, 1.75f, 1.2f);
    Ball(leg, {0, -3, -1.5f}, {1.8f, 3, 1.6f}, 1);
    Ball(knee, {0, 0.1f, 0.9f}, {1.5f, 1.5f, 1.3f}, 0.7f);
    Bar(knee, {0, -0.4f, 0.1f}, {0, -4.4f, -0.5f}, 1.75f, 1.25f, 1);
    Ball(knee, {0, -1.5f, -1}, {1.55f, 2.3f, 1.4f}, 0.9f);
    Ball(foot, {0, 0, 0.3f}, {1.7f, 1.2f, 2}, 0.8f);
    for (float k : {-1.0f, 0.0f, 1.0f}) {
        const Vec3 root(0.85f * k, 0, 1.2f), joint(1.35f * k, 0.05f, 2.9f), tip(1.55f * k, -0.35f, 4.1f);
        Bar(foot, root, joint, 0.78f, 0.66f, 0.35f);
        Bar(foot, joint, tip, 0.66f, 0.48f, 0.2f);
    }
    Bar(foot, {0, -0.1f, -1}, {-0.3f * s, -0.35f, -2.1f}, 0.75f, 0.42f, 0.4f);
}

void Flesh::Tail() {
    Bar(bones_.Of("tail"), {0, 0.3f, 2.6f}, {0, 0, -0.5f}, 3.9f, 3.2f, 2);
    for (int k = 0; k < 10; k++) {
        const auto n = static_cast<float>(k);
        const int segment = bones_.Of("tailseg" + std::to_string(k));
        // Each segment ends as thick as the next begins: r1 of k is r0 of k + 1. Only the last
        // leaves the rule, to end in a point of 0.12 instead of 0.18.
        const float len = 3 - 0.12f * n, r0 = 3.15f * (1 - n / 10.6f),
                    r1 = k == 9 ? 0.12f : 3.15f * (1 - (n + 1) / 10.6f);
        Bar(segment, Vec3(0), {0, 0, -len}, r0, r1, 1);
        // The keel's middle lies at 0.62 of the radius and it is half as thick, so it reaches 1.12
        // radii: 12% above the round of the tail.
        Bar(segment, {0, 0.62f * r0, 0}, {0, 0.62f * r1, -len}, 0.5f * r0, 0.5f * r1, 0.5f);  // keel
    }
}

// The model under construction.
struct Sculpture {
    std::vector<Vec3> pos, nrm;
    std::vector<Vec2> uv;
    std::vector<Vec4> uv1;
    std::vector<BoneWeights> weights;
    std::vector<uint32_t> idx;

    // The only way to add a vertex, which keeps the five lists equally long. The index returned is
    // what goes into `idx`, three to a triangle.
    uint32_t Add(const Vec3& p, const Vec3& n, const Vec2& paint, const Vec4& data, const BoneWeights& by) {
        pos.push_back(p);
        nrm.push_back(n);
        uv.push_back(paint);
        uv1.push_back(data);
        weights.push_back(by);
        return static_cast<uint32_t>(pos.size()) - 1;
    }
};

// The caller's thread takes the even numbers and a second one the odd, so that dear and cheap
// stretches are shared out evenly. `each` runs on both at once: it may write only what belongs to
// its own number, and it must not throw, which would end the program.
void Parallel(size_t count, const std::function<void(size_t)>& each) {
    auto part = [&](size_t first) {
        for (size_t i = first; i < count; i += 2) each(i);
    };
    std::thread other(part, 1);
    part(0);
    other.join();
}

void MeshFlesh(const Flesh& flesh, float coarse, Sculpture& out) {
    // The box must hold all of the flesh with room to spare: the net finds the skin only between
    // samples of opposite sign, so flesh that reached the edge would stay open there. `coarse`
    // stretches both steps; at 1.7 the 0.46 becomes 0.782.
    Lattice field{Lattice::Lines(-13, 13, 0.46f * coarse, 0.27f * coarse, -1.9f, 1.9f),
                  Lattice::Lines(-1, 29, 0.46f * coarse, 0.25f * coarse, 23, 27),
                  Lattice::Lines(-37, 17, 0.48f * coarse, 0.3f * coarse, 9.5f, 17),
                  {}};
    field.values.resize(field.xs.size() * field.ys.size() * field.zs.size());
    Parallel(field.zs.size(), [&](size_t z) {
        for (size_t y = 0; y < field.ys.size(); y++)
            for (size_t x = 0; x < field.xs.size(); x++)
                field.values[field.At(x, y, z)] = flesh.Distance({field.xs[x], field.ys[y], field.zs[z]});
    });
    const Geo net = field.Surface();
    // Only the places are known yet. Weights come from WeighFlesh, normals and paint from
    // PaintFlesh.
    for (const Vec3& p : net.pos) out.Add(p, {}, {}, {}, {});
    out.idx.assign(net.idx.begin(), net.idx.end());
}

// Each vertex hangs on the bones whose flesh is near, and only on neighbours of the nearest.
void WeighFlesh(const Skeleton& bones, const Flesh& flesh, Sculpture& out) {
    // How much further than the nearest bone's flesh another's may be and still have a share. With
    // the cube below, equally near gives 1, 1.2 further gives 0.125, and 2.4 gives nothing.
    constexpr float FADE = 2.4f;
    const size_t count = out.pos.size(), all = bones.joints.size();
    const size_t head = bones.Of("head"), jaw = bones.Of("jaw");
    std::vector<float> share(count * all);
    Parallel(count, [&](size_t v) {
        // Bones without flesh, such as mouth and throat, stay at this huge distance and so never
        // get a share.
        std::vector<float> d(all, 1e9f);
        for (const Lump& lump : flesh.lumps) d[lump.bone] = std::min(d[lump.bone], lump.Distance(out.pos[v]));
        const size_t best = std::ranges::min_element(d) - d.begin();
        float* own = &share[v * all];
        for (size_t b = 0; b < all; b++)
            if (bones.Neighbours(static_cast<int>(best), static_cast<int>(b)))
                own[b] = std::pow(std::max(0.0f, 1 - (d[b] - d[best]) / FADE), 3.0f);
        // Lips part at once, cheeks stretch.
        if (own[head] + own[jaw] > 0) {
            const Vec3 p = TransformPoint(bones.joints[head].toLocal, out.pos[v]);
            // Shares out again what head and jaw hold together, by height about the slit at y =
            // -0.42, the middle of the cut in Flesh::Head. At the back the change is spread over
            // 1.4 to either side, from z = 1.9 on over 0.05: there a vertex at -0.37 is all head
            // and one at -0.47 all jaw. Behind z = -1.4 the jaw gets nothing.
            const float soft = M3::Lerp(1.4f, 0.05f, M3::SmoothStep(-0.5f, 1.9f, p.z));
            const float lower = M3::SmoothStep(soft, -soft, p.y + 0.42f) * M3::SmoothStep(-1.4f, 0.8f, p.z);
            const float both = own[head] + own[jaw];
            own[jaw] = both * lower;
            own[head] = both * (1 - lower);
        }
    });

    // Evened out along the skin, so that no crease stays where the nearest bone changes.
    std::vector<float> next = share, edges(count);
    for (int pass = 0; pass < 3; pass++) {
        // Each vertex counts once itself, so the average is never divided by zero and its own
        // bones keep a share.
        std::ranges::fill(edges, 1.0f);
        // All sums read the old shares and write to the copy, so the order of the triangles
        // doesn't matter. A step writes to both ends of an edge, which is why this isn't run in
        // parallel.
        next = share;
        for (size_t i = 0; i < out.idx.size(); i++) {
            // The next corner of the same triangle, with the third going back to the first: 3 to
            // 4, 4 to 5, 5 to 3. An edge between two triangles is met twice, so a neighbour weighs
            // double.
            const size_t a = out.idx[i], b = out.idx[i % 3 == 2 ? i - 2 : i + 1];
            for (size_t k = 0; k < all; k++) {
                next[a * all + k] += share[b * all + k];
                next[b * all + k] += share[a * all + k];
            }
            edges[a]++, edges[b]++;
        }
        for (size_t i = 0; i < share.size(); i++) share[i] = next[i] / edges[i / all];
    }

    for (size_t v = 0; v < count; v++) {
        std::vector<size_t> order(all);
        std::iota(order.begin(), order.end(), 0);
        const float* own = &share[v * all];
        std::partial_sort(order.begin(), order.begin() + 4, order.end(),
                          [&](size_t a, size_t b) { return own[a] > own[b]; });
        // Dropping all but the four largest shares leaves them short of 1, so they are scaled up
        // again: 1 and 0.125 become 0.889 and 0.111. The sum can't be zero, since the nearest bone
        // started with a share.
        const float sum = own[order[0]] + own[order[1]] + own[order[2]] + own[order[3]];
        for (size_t k = 0; k < 4; k++)
            if (own[order[k]] > 0) {
                out.weights[v].bones[k] = static_cast<uint16_t>(order[k]);
                out.weights[v].weights[k] = own[order[k]] / sum;
            }
    }
}

void PaintFlesh(const Skeleton& bones, const Flesh& flesh, Sculpture& out) {
    const size_t head = bones.Of("head");
    Parallel(out.pos.size(), [&](size_t v) {
        Vec3& p = out.pos[v];
        // The net's vertices lie only near the skin. Three steps of 0.9 of the distance bring them
        // onto it, and as `p` is a reference, the mesh itself moves. This has to come before the
        // normal and all that is measured from the place.
        for (int i = 0; i < 3; i++) p -= flesh.Normal(p) * (flesh.Distance(p) * 0.9f);
        const Vec3 n = flesh.Normal(p);
        out.nrm[v] = n;

        float hidden = 0, weight = 1;
        // Feels outward along the normal at three heights. Over open skin the distance equals the
        // height and adds nothing; deep in a fold each adds its full weight, 1 + 0.62 + 0.38 = 2,
        // which the clamp below turns into the darkest value, 0.12.
        for (float h : {0.5f, 1.2f, 2.6f}) {
            hidden += weight * std::max(0.0f, h - flesh.Distance(p + n * h)) / h;
            weight *= 0.62f;
        }

        float along = 0, under = 0;
        for (size_t k = 0; k < 4; k++) {
            const float w = out.weights[v].weights[k];
            if (w == 0) continue;
            const Joint& bone = bones.joints[out.weights[v].bones[k]];
            const Vec3 local = TransformPoint(bone.toLocal, p), facing = TransformDirection(bone.toLocal, n);
            // Each bone gives its own reading of the distance along the spine, and the weights
            // blend them, so the value runs smoothly over a joint.
            along += w * (bone.along + glm::dot(bone.forward, local));
            // The belly runs from the chin down the front and on below the tail.
            const bool flat = bone.forward.z == 1;
            // On flat bones the belly is what faces down, on upright ones what faces ahead.
            const float toBelly = flat ? -facing.y : facing.z * 0.95f - facing.y * 0.1f;
            if (bone.forward != Vec3(0)) under += w * M3::SmoothStep(0.25f, 0.6f, toBelly);
        }
        // The belly's colour fades out to the sides: full up to 3 from the middle, gone at 4.2.
        under *= M3::SmoothStep(4.2f, 3, std::abs(p.x));
        const Vec3 inHead = TransformPoint(bones.joints[head].toLocal, p);
        // The inside of the lips: near the slit, facing up or down, and with flesh again 0.35
        // further on, just more than the slit's height of 0.34. They get a fixed 0.7 for the sky,
        // as the probes above would find them almost black.
        const bool inMouth = std::abs(inHead.y + 0.42f) < 0.3f && inHead.z > 1.4f && std::abs(inHead.x) < 1.25f &&
                             inHead.z < 5 && std::abs(n.y) > 0.5f && flesh.Distance(p + n * 0.35f) < 0.1f;
        // The 40 keeps flesh at zero or above, apart from the negative numbers of the hard parts:
        // the tail's tip, at about -30.6, gets about 9.4.
        out.uv[v] = {std::max(0.0f, along + 40), inMouth ? 0.7f : M3::Clamp(1 - hidden * 0.5f, 0.12f, 1)};
        out.uv1[v] = Vec4(p, inMouth ? -1 : under);
    });
}

// Crystals, claws, horns, teeth, eyes.
class Hard {
public:
    Hard(const Skeleton& bones, const Flesh& flesh, Sculpture& out) : bones_(bones), flesh_(flesh), out_(out) {}
    void Build() {
        Back();
        Skull();
        for (const std::string& side : SIDES) Limbs(side);
    }

private:
    // From 0 up to but not 1, in steps that a float holds exactly. The seed is fixed and the draws
    // follow one another, so a new draw changes all crystals after it; both models get the same
    // ones.
    float Rnd() {
        seed_ = seed_ * 1664525u + 1013904223u;
        return static_cast<float>(seed_ >> 8) / 16777216.0f;
    }
    float Sway(float most) { return (2 * Rnd() - 1) * most; }

    // `m` leads from the piece to the bone's frame. The vertex hangs on this one bone with its
    // full weight, so the piece moves without bending.
    uint32_t Put(int bone, const Mat4& m, const Vec3& p, const Vec3& n, Paint paint, float w, float open = 1) {
        const Mat4 world = bones_.joints[bone].toWorld * m;
        const Vec3 at = TransformPoint(world, p);
        // Crystals are scaled unevenly, and a normal turned by the plain matrix would no longer
        // stand upright on its face. The inverse transpose keeps it so.
        const Vec3 normal = Normalized(glm::transpose(glm::inverse(glm::mat3(world))) * n);
        BoneWeights by;
        by.bones[0] = static_cast<uint16_t>(bone);
        by.weights[0] = 1;
        return out_.Add(at, normal, {static_cast<float>(paint), open}, Vec4(at, w), by);
    }

    // A crystal of flat faces: it widens from the root and ends in a crooked point. 1 high, 1 wide.
    void Crystal(int bone, const Mat4& m) {
        constexpr int FACES = 5;
        const Vec3 tip{Sway(0.12f), 1, Sway(0.12f)};  // braces keep the order
        const float turn = Sway(1), shoulder = 0.58f + Sway(0.12f);
        auto ring = [&](int i, float radius, float y) {
            // The remainder makes the last corner the very same as the first, so the ring closes
            // without a gap.
            const float a = turn + M3::TAU * static_cast<float>(i % FACES) / FACES;
            return Vec3(radius * std::cos(a), y, radius * std::sin(a));
        };
        auto face = [&](const Vec3& a, const Vec3& b, const Vec3& c) {
            const Vec3 n = Normalized(glm::cross(b - a, c - a));
            // Each face has three vertices of its own, since shared ones would round the edges: 75
            // for a crystal. Normal and winding both follow the order of a, b, c, so swapping two
            // turns the face inwards.
            for (const Vec3& p : {a, b, c}) out_.idx.push_back(Put(bone, m, p, n, CRYSTAL, p.y, 0.45f + 0.55f * p.y));
        };
        for (int i = 0; i < FACES; i++) {
            const Vec3 a = ring(i, 0.36f, 0), b = ring(i + 1, 0.36f, 0), c = ring(i, 0.5f, shoulder * 0.6f),
                       d = ring(i + 1, 0.5f, shoulder * 0.6f), e = ring(i, 0.34f, shoulder + 0.12f),
                       f = ring(i + 1, 0.34f, shoulder + 0.12f);
            // Two bands of two triangles and the point above. The upper ring lies at 0.82 at most,
            // below the tip at 1. The root has no floor, so it must be sunk into the flesh.
            face(a, c, b), face(b, c, d), face(c, e, d), face(d, e, f), face(e, tip, f);
        }
    }

    // A cone along y that bends about x: claws, horns, teeth.
    void Thorn(int bone, const Vec3& at, const Quat& turn, float len, float thick, float bend, int sides = 6,
               int rings = 4) {
        const auto steps = static_cast<float>(rings);
        std::vector<uint32_t> before;
        Mat4 frame = TRS(at, turn);
        for (int r = 0; r < rings; r++) {
            const float t = static_cast<float>(r) / steps, radius = 0.5f * thick * std::pow(1 - t, 0.8f);
            std::vector<uint32_t> ring;
            for (int i = 0; i < sides; i++) {
                const float a = M3::TAU * static_cast<float>(i) / static_cast<float>(sides);
                // Hides the member `out_`'s like in name only: this is the way outward from the
                // axis. The normal also leans towards the tip by the cone's slope, half the
                // thickness over the length.
                const Vec3 out(std::cos(a), 0, std::sin(a));
                ring.push_back(
                    Put(bone, frame, out * radius, out + Vec3(0, 0.5f * thick / len, 0), CLAW, t, 0.5f + 0.5f * t));
            }
            for (int i = 0; r > 0 && i < sides; i++) {
                const int j = (i + 1) % sides;
                for (uint32_t v : {before[i], ring[i], before[j], before[j], ring[i], ring[j]}) out_.idx.push_back(v);
            }
            before = ring;
            // Goes up one ring and then bends by its part of `bend`, so the bends add up to the
            // whole one at the tip.
            frame = frame * TRS({0, len / steps, 0}, M3::EulerXYZ(bend / steps, 0, 0));
        }
        const uint32_t tip = Put(bone, frame, Vec3(0), {0, 1, 0}, CLAW, 1);
        for (int i = 0; i < sides; i++)
            for (uint32_t v : {before[i], tip, before[(i + 1) % sides]}) out_.idx.push_back(v);
    }

    // An eye, with its slit upright, or the tongue.
    void Ball(int bone, const Mat4& m, Paint paint) {
        const Geo ball = Shapes::Sphere(1, 10, 7);
        const auto first = static_cast<uint32_t>(out_.pos.size());
        // On a ball of radius 1 about the origin the place is also the normal. An eye keeps its x
        // as it was before turning, so the slit lies at 0 wherever the eye looks; the tongue gets
        // the -1 of the mouth.
        for (const Vec3& p : ball.pos) Put(bone, m, p, p, paint, paint == EYE ? p.x : -1);
        for (int i : ball.idx) out_.idx.push_back(first + static_cast<uint32_t>(i));
    }

    void Back();
    void Skull();
    void Limbs(const std::string& side);

    const Skeleton& bones_;
    const Flesh& flesh_;
    Sculpture& out_;
    uint32_t seed_ = 7;
};

// Three rows of crystals from the neck to the end of the tail, tallest between the shoulders.
void Hard::Back() {
    auto row = [&](int bone, const Vec3& inside, const Vec3& outward, float tall, float thick, float lean,
                   float apart) {
        for (float k : {0.0f, -1.0f, 1.0f}) {
            if (k != 0 && apart == 0) continue;
            const Vec3 from = inside + Vec3(k * apart, 0, 0);
            const Vec3 skin = flesh_.Surface(bone, from, Normalized(outward + Vec3(0.3f * k, 0, 0)));
            const float size = (k == 0 ? 1 : 0.62f) * (1 + Sway(0.12f));
            const float pitch = lean + Sway(0.1f), roll = -0.42f * k + Sway(0.09f);
            // Sunk by half its thickness, so that its open root stays hidden even when it leans.
            Crystal(bone, TRS(skin - Normalized(outward) * (0.5f * thick), M3::EulerXYZ(pitch, 0, roll),
                              {0.85f * thick * size, tall * size, 1.25f * thick * size}));
        }
    };
    const int torso = bones_.Of("torso"), neck = bones_.Of("neck");
    // Height on the back, length, thickness.
    const std::array<Vec3, 8> rows{{{-1.2f, 3, 1.2f},
                                    {0.4f, 3.9f, 1.45f},
                                    {2.1f, 4.9f, 1.7f},
                                    {3.9f, 5.9f, 1.9f},
                                    {5.8f, 6.2f, 1.9f},
                                    {7.6f, 5.4f, 1.7f},
                                    {9.1f, 4.2f, 1.4f},
                                    {10.4f, 3, 1.1f}}};
    // `inside` is where Surface starts, so it must lie within the torso. The lowest row, below the
    // torso's joint, has no crystals at its sides.
    for (const Vec3& r : rows) row(torso, {0, r.x, -1.5f}, {0, 0, -1}, r.y, r.z, -0.95f, r.x < 0 ? 0 : 1.45f);
    for (float y : {1.4f, 2.9f}) row(neck, {0, y, 0}, {0, 0.2f, -1}, 2.4f - 0.4f * y, 0.85f, -1.05f, 0);
    for (int k = 0; k < 10; k++) {
        const auto n = static_cast<float>(k);
        const int segment = bones_.Of("tailseg" + std::to_string(k));
        const float len = 3 - 0.12f * n, size = 1 - 0.075f * n;
        for (float q : {0.25f, 0.75f})
            row(segment, {0, 0, -len * q}, {0, 1, 0}, (q < 0.5f ? 3.3f : 2.4f) * size, 1.15f * size, -0.8f, 0);
    }
}

void Hard::Skull() {
    const int head = bones_.Of("head"), jaw = bones_.Of("jaw");
    Ball(jaw, TRS({0, 0.02f, 2.3f}, M3::EulerXYZ(0.03f, 0, 0), {0.62f, 0.13f, 2}), TONGUE);
    for (float s : {-1.0f, 1.0f}) {
        // Horns from the brow to the back of the skull, each longer than the one before.
        const std::array<Vec3, 4> horns{
            {{1.45f, 1.95f, 2.4f}, {1.75f, 2.1f, 1.3f}, {1.9f, 2, 0.2f}, {1.75f, 1.6f, -0.9f}}};
        for (int i = 0; i < 4; i++) {
            const auto n = static_cast<float>(i);
            Thorn(head, {horns[i].x * s, horns[i].y - 0.3f, horns[i].z},
                  M3::EulerXYZ(-1.05f - 0.08f * n, 0, -0.35f * s), 0.9f + 0.75f * n, 0.5f + 0.13f * n, 0.35f);
        }
        // Turned outward to its side by 0.95, about 54 degrees from straight ahead.
        const Mat4 m = TRS({1.36f * s, 0.96f, 2.7f}, M3::EulerXYZ(0, 0.95f * s, 0), Vec3(0.34f, 0.3f, 0.34f));
        Ball(head, m, EYE);

        for (float i : {0.0f, 1.0f})  // in front
            Thorn(head, {(0.2f + 0.34f * i) * s, -0.05f, 5.82f - 0.1f * i}, M3::EulerXYZ(M3::PI - 0.05f, 0, 0), 0.6f,
                  0.3f, 0.2f, 4, 2);
        // Upper teeth hang over the lip, lower ones stand between them.
        for (int i = 0; i < 9; i++) {
            const auto n = static_cast<float>(i);
            const float z = 5.75f - 0.46f * n, x = i == 0 ? 0.42f : 0.8f + 0.075f * n,
                        fang = i == 2 || i == 5 ? 1.7f : 1;
            Thorn(head, {x * s, -0.08f, z}, M3::EulerXYZ(M3::PI - 0.1f, 0, 0.08f * s), 0.62f * fang, 0.3f, 0.2f, 4, 2);
            // The jaw's joint is 0.6 ahead of the head's, so 0.95 back in its frame is 0.35 back
            // in the head's: the first lower tooth stands at 5.40, between the upper ones at 5.75
            // and 5.29. Eight fill the gaps between nine.
            if (i < 8)
                Thorn(jaw, {(x - 0.12f) * s, -0.12f, z - 0.95f}, M3::EulerXYZ(-0.1f, 0, 0), 0.42f * (i == 1 ? 1.9f : 1),
                      0.26f, -0.1f, 4, 2);
        }
    }
}

void Hard::Limbs(const std::string& side) {
    const float s = SideOf(side);
    const int shoulder = bones_.Of("shoulder." + side), elbow = bones_.Of("elbow." + side),
              hand = bones_.Of("hand." + side), foot = bones_.Of("foot." + side);
    for (float i : {0.0f, 1.0f, 2.0f}) {
        const Vec3 way = Normalized({0.75f * s, 0.1f, -1});
        const Vec3 skin = flesh_.Surface(shoulder, {0, 0.3f - 1.25f * i, 0}, way);
        // Grows halfway between straight out of the skin and up, and starts 0.35 below the skin to
        // hide its root.
        Crystal(shoulder, TRS(skin - way * 0.35f, M3::FromTo({0, 1, 0}, Normalized(way + Vec3(0, 0.55f, 0))),
                              {0.8f, 2.9f - 0.6f * i, 0.8f}));
    }
    for (float i : {0.0f, 1.0f}) {
        const Vec3 way = Normalized({0.35f * s, 0.1f, -1});
        const Vec3 skin = flesh_.Surface(elbow, {0, -0.3f - 1.2f * i, 0}, way);
        Thorn(elbow, skin - way * 0.25f, M3::FromTo({0, 1, 0}, Normalized(way + Vec3(0, 0.5f, 0))), 1.5f - 0.4f * i,
              0.55f, -0.3f);
    }
    for (float k : {-1.0f, 0.0f, 1.0f}) {
        Thorn(hand, {0.85f * k, -2.3f, 0.08f}, M3::EulerXYZ(M3::PI + 0.25f, 0, 0.05f * k), 1.55f, 0.55f, 0.7f);
        Thorn(foot, {1.55f * k, -0.25f, 4}, M3::EulerXYZ(1.5f, 0.1f * k, 0), 1.9f, 0.85f, 0.55f);
    }
    Thorn(hand, {-1.32f * s, -0.9f, 0.72f}, M3::EulerXYZ(M3::PI - 0.5f, 0, -0.5f * s), 1.1f, 0.5f, 0.6f);
    Thorn(foot, {-0.3f * s, -0.3f, -2}, M3::EulerXYZ(-1.75f, 0, 0), 1.1f, 0.7f, -0.4f);
}

bool Make(const std::filesystem::path& folder, const std::string& name, float coarse) {
    const Skeleton bones;
    const Flesh flesh(bones);
    Sculpture out;
    MeshFlesh(flesh, coarse, out);
    WeighFlesh(bones, flesh, out);
    PaintFlesh(bones, flesh, out);
    Hard(bones, flesh, out).Build();

    Model model;
    model.mesh = Mesh::Make(name);
    model.mesh->SetPositions(out.pos);
    model.mesh->SetNormals(out.nrm);
    model.mesh->SetUv(out.uv);
    model.mesh->SetUv1(out.uv1);
    model.mesh->SetWeights(out.weights);
    model.mesh->SetIndices(out.idx);
    // In the skeleton's order, because the weights name bones by index. Only name and place are
    // written, not the turn.
    for (size_t i = 0; i < bones.joints.size(); i++)
        model.bones.push_back({bones.joints[i].name, bones.At(static_cast<int>(i))});
    return Files::Write(folder / (name + ".model"), model.Write());
}

}  // namespace

int main(int argc, char** argv) {
    if (argc != 2) return std::fprintf(stderr, "usage: make_ember FOLDER\n"), 2;
    const std::filesystem::path folder = argv[1];
    std::filesystem::create_directories(folder);
    // The flesh of the second model has about a third of the triangles, 1 / 1.7²; the hard parts
    // are the same. If the first can't be written, the second isn't tried.
    return Make(folder, "Ember", 1) && Make(folder, "EmberCoarse", 1.7f) ? 0 : 1;
}
