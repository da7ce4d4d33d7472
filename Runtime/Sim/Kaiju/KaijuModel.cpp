/*
 * Turns a loaded model with named bones into a rig of joints that the game can pose. AddTo first
 * puts models and materials into the scene's assets, Available tells whether a skin's model is
 * among them, and Build relies on that. Build hands over to a Fitter, which scales the model,
 * places joints on its bones, binds a copy of the mesh to them and then takes the neutral pose.
 * Binding has to come before posing, because the difference between the two is what gives a skin
 * its posture. Shading and arm measurements read the posed body, so they come last.
 */
#include "Runtime/Sim/Kaiju/KaijuModel.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Engine/Node.h"
#include "Engine/RenderSettings.h"
#include "Engine/SkinnedRenderer.h"
#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Model.h"
#include "Runtime/Render/VantAssets.h"
#include "Runtime/Sim/Kaiju/Joint.h"

namespace vantorel {

namespace {

constexpr float HEAD_Y = 25.5f;                   // of the head bone in the neutral pose
constexpr float CLAVICLE = 0.25f;                 // how far a clavicle follows its shoulder
constexpr std::array ARMPIT{1 / 3.0f, 2 / 3.0f};  // likewise the two bones between torso and shoulder
// A vertex in the deepest fold keeps 1 - 0.55 = 0.45 of its light.
constexpr float ARMPIT_DARK = 0.55f;
constexpr float NEUTRAL_SHOULDER = -0.7f, NEUTRAL_ELBOW = -0.9f;

// The index of a word here is also the index of its side in armpits_.
const std::array<std::string, 2> WORDS{"L", "R"};

Quat Pitch(float x) { return M3::EulerXYZ(x, 0, 0); }

// Serves for one body: Fit moves the finished rig out. It keeps references to the skin and the
// model, so both must outlive it.
class Fitter {
public:
    Fitter(const SkinDef& skin, const Model& model, Node* parent) : sk(skin), model_(model) {
        P.root = &Node::Make("Kaiju", parent);
        // Models differ in which side they call "L", so the sign of its shoulder's x decides. A
        // missing bone reads as 0 and counts as 1.
        rightward_ = At("shoulder.L").x < 0 ? -1 : 1;
    }

    KaijuRigParts Fit() {
        // A head at 1.7 in the model gives a scale of 15. The lower limit keeps a missing or very
        // low head from dividing by zero.
        scale_ = HEAD_Y / std::max(At("head").y, 0.01f);
        Centre();
        if (sk.poseLean != 0 || sk.poseHead != 0) {
            // In the neutral pose the head stands elsewhere: measured on a rig that is thrown away.
            Node& trial = Node::Make("trial", P.root.Get());
            Joints(trial);
            PoseNeutral();
            const float height = P.root->PointToLocal(P.head->Position()).y;
            trial.DestroyNow();
            // Without this the lists would keep the trial's destroyed nodes, and the real arms
            // would be numbered after them.
            Forget();
            // Heights grow in proportion to the scale, as the offset has no y. If the posed head
            // stood at 24, the scale grows by 25.5 / 24 = 1.0625.
            scale_ *= HEAD_Y / std::max(height, 0.01f);
            Centre();
        }
        // Comes after the fit to HEAD_Y, so that this factor really makes the body larger or
        // smaller than the others.
        if (sk.modelScale != 1) {
            scale_ *= sk.modelScale;
            Centre();
        }
        // Has to follow the last Centre, which sets the whole offset anew.
        offset_.z += sk.modelZ;

        Joints(*P.root);
        P.jawScale = sk.poseJaw;
        P.armScale = sk.poseSwing;
        // Takes the joints' present rotations as the rest pose, so nothing may pose them between
        // Joints and here.
        Bind();
        PoseNeutral();
        Shade();
        MeasureArms();
        // Room for every pose.
        const Bounds& bounds = skinned_->mesh->bounds;
        skinned_->localBounds = Bounds{bounds.center, bounds.size * 2.6f};
        Materials();
        return std::move(P);
    }

private:
    // A bone that the model lacks reads as the origin. Where that matters, callers ask Find first.
    const Vec3& At(const std::string& bone) const {
        static const Vec3 nowhere(0);
        const Model::Bone* found = model_.Find(bone);
        return found ? found->at : nowhere;
    }
    Vec3 Place(const std::string& bone) const { return At(bone) * scale_ + offset_; }  // in the root's space
    // Depends on scale_, so it is called again after each change of it. Height is left alone: the
    // model's ground stays the root's ground.
    void Centre() {
        const Vec3 hips = At("hips") * scale_;
        offset_ = {-hips.x, 0, -hips.z};
    }
    const std::string& Word(int side) const { return WORDS[side == rightward_ ? 0 : 1]; }

    // The place goes through the root and not the parent, so a joint lands on its bone however its
    // parents are turned. The bind rotation only sets the joint's own axes.
    Ref<Node> Make(const char* name, const Ref<Node>& parent, const Vec3& place, const Quat& bind) {
        Node& node = Node::Make(name, parent.Get());
        node.SetLocalRotation(bind);
        node.SetPosition(P.root->PointToWorld(place));
        return &node;
    }
    // Also enters it as what moves the bone's vertices.
    Ref<Node> Joint(const char* name, const Ref<Node>& parent, const std::string& bone,
                    const Quat& bind = Quat(1, 0, 0, 0)) {
        return roles_[bone] = Make(name, parent, Place(bone), bind);
    }

    void Joints(Node& top);
    // Only what Joints appends to needs emptying; the single joints are simply assigned anew.
    void Forget() {
        roles_.clear();
        for (auto& pits : armpits_) pits.clear();
        P.arms.clear(), P.legs.clear(), P.tail.clear(), P.followers.clear();
    }
    void PoseNeutral();
    void PoseArms(float lift, float outward, float elbow);
    void Bind();
    void SpreadArmpits(std::vector<BoneWeights>& weights) const;
    void Shade();
    void MeasureArms();
    void Materials();

    const SkinDef& sk;
    const Model& model_;
    KaijuRigParts P;
    float scale_ = 1;
    Vec3 offset_{0};
    int rightward_;                                  // the side that the model's "L" is on
    std::map<std::string, Ref<Node>> roles_;         // by the model's bones
    std::array<std::vector<Ref<Node>>, 2> armpits_;  // of L and R
    SkinnedRenderer* skinned_ = nullptr;
};

// Bind rotations differ from the neutral ones by the skin's pose values, and PoseNeutral later
// turns the mesh by that difference.
void Fitter::Joints(Node& top) {
    const float lean = sk.poseLean;
    P.hips = Joint("hips", &top, "hips");
    P.hipY = P.hips->LocalPosition().y;
    P.torso = Joint("torso", P.hips, "torso", Pitch(0.3f - lean));
    P.chest = &Node::Make("chest", P.torso.Get());
    P.chest->SetLocalScale({1, 7.4f, 1});  // what breathing writes into
    // With a lean of 0.2 and poseHead 0, the torso binds at 0.1 and the neck at -0.2. Going to 0.3
    // and -0.4 turns them by 0.2 and -0.2, so the body leans while the head stays level.
    P.neck = Joint("neck", P.torso, "neck", Pitch(lean - 0.4f + sk.poseHead));
    P.head = Joint("head", P.neck, "head");
    P.jaw = Joint("jaw", P.head, "jaw");
    P.mouth = Joint("mouth", P.head, "mouth");
    P.throat = Joint("throat", P.head, "throat");

    for (int side : {-1, 1}) {
        const std::string& w = Word(side);
        // Taken before the arm is added below, so it is the index that this side's arm will have.
        const int arm = static_cast<int>(P.arms.size());
        // The lean is in here too, so that a leaning torso doesn't swing the arms along with it.
        const Quat bind =
            M3::EulerYXZ(sk.poseArm + lean + NEUTRAL_SHOULDER, 0, sk.poseArmIn * static_cast<float>(side));
        Ref<Node> shoulder = Joint("shoulder", P.torso, "shoulder." + w, bind);
        if (model_.Find("clavicle." + w))
            P.followers.push_back({arm, Joint("clavicle", P.torso, "clavicle." + w, bind), CLAVICLE,
                                   M3::EulerYXZ(NEUTRAL_SHOULDER, 0, 0)});
        // Both stand at the shoulder but hang on the torso. No bone of the model matches them, so
        // they stay out of roles_ and Bind adds them itself.
        for (float weight : ARMPIT) {
            Ref<Node> pit = Make("armpit", P.torso, Place("shoulder." + w), bind);
            armpits_[w == "L" ? 0 : 1].push_back(pit);
            P.followers.push_back({arm, pit, weight, bind});
        }
        Ref<Node> elbow = Joint("elbow", shoulder, "elbow." + w, Pitch(sk.poseElbow + NEUTRAL_ELBOW));
        P.arms.push_back({shoulder, elbow, side});
        if (model_.Find("hand." + w)) Joint("hand", elbow, "hand." + w);

        Ref<Node> leg = Joint("leg", &top, "leg." + w);
        Vec3 place = leg->LocalPosition();
        // The leg turns at the height of the hips, whatever the height of its bone. The knee is
        // placed in the root's space afterwards and isn't moved by this.
        place.y = P.hipY;
        leg->SetLocalPosition(place);
        Ref<Node> knee = Joint("knee", leg, "knee." + w);
        P.legs.push_back({leg, knee, Joint("foot", knee, "foot." + w), side});
    }

    // The nine later segments add 9 * 0.035 = 0.315 to the root's -0.36, so the tip's axes are
    // almost level. The neutral pose leaves the tail alone, so it keeps the model's shape.
    P.tailRoot = Joint("tail", P.hips, "tail", Pitch(-0.36f));
    for (int k = 0; k < 10; k++)
        P.tail.push_back(Joint("tailseg", k == 0 ? P.tailRoot : P.tail.back(), "tailseg" + std::to_string(k),
                               Pitch(k == 0 ? 0 : 0.035f)));
}

void Fitter::PoseArms(float lift, float outward, float elbow) {
    for (int i = 0; i < static_cast<int>(P.arms.size()); i++) {
        // Outward is mirrored by the side, so one value spreads both arms alike.
        vantorel::Joint::Shoulder(P, i).Set(lift, outward * static_cast<float>(P.arms[i].side), 0);
        vantorel::Joint::Elbow(P, i).Set(elbow, 0, 0);
    }
}

// Needs the lists and roles_ that Joints fills. It runs on the trial, after binding, and again to
// undo the raised arms in Shade.
void Fitter::PoseNeutral() {
    P.torso->SetLocalRotation(Pitch(0.3f));
    P.neck->SetLocalRotation(Pitch(-0.4f));
    PoseArms(NEUTRAL_SHOULDER, 0, NEUTRAL_ELBOW);
    for (const std::string& w : WORDS)
        if (auto hand = roles_.find("hand." + w); hand != roles_.end())
            hand->second->SetLocalRotation(Pitch(sk.poseWrist));
}

// The mesh follows the new joints. A copy of it, since poses and weights are this body's own.
void Fitter::Bind() {
    Node& node = Node::Make("Ember", P.root.Get());
    node.name = model_.mesh->name;
    // The same scale and offset as in Place, so the vertices line up with the joints.
    node.SetLocalPosition(offset_);
    node.SetLocalScale(scale_);
    skinned_ = &node.Add<SkinnedRenderer>();
    P.model = skinned_;
    P.renderers = 1;

    for (const Model::Bone& bone : model_.bones) {
        auto role = roles_.find(bone.name);
        // Every bone gets an entry, in the model's order, because the weights refer to bones by
        // index. One without a joint moves with the hips.
        skinned_->bones.push_back(role != roles_.end() ? role->second : P.hips);
    }
    // The armpits come last, two of L and then two of R. SpreadArmpits counts on these indices.
    for (const auto& pits : armpits_) skinned_->bones.insert(skinned_->bones.end(), pits.begin(), pits.end());
    std::vector<Mat4> poses;
    // Leads from the mesh into the joint's space as it stands now, so in this pose the skin looks
    // just like the model.
    for (const Ref<Node>& bone : skinned_->bones) poses.push_back(glm::inverse(bone->World()) * node.World());

    const Mesh& from = *model_.mesh;
    MeshRef mesh = Mesh::Make(from.name);
    mesh->SetPositions(from.Positions());
    mesh->SetNormals(from.Normals());
    mesh->SetUv(from.Uv());
    mesh->SetUv1(from.Uv1());
    mesh->SetIndices(from.Submeshes()[0].indices);
    std::vector<BoneWeights> weights = from.Weights();
    SpreadArmpits(weights);
    mesh->SetWeights(weights);
    mesh->SetBindPoses(poses);
    mesh->bounds = from.bounds;
    skinned_->mesh = mesh;
    P.meshes.push_back(mesh);
}

// What hangs on torso and shoulder at once goes over to the bones between them, so that armpits don't fold inward.
void Fitter::SpreadArmpits(std::vector<BoneWeights>& weights) const {
    auto indexOf = [&](const std::string& name) {
        const Model::Bone* bone = model_.Find(name);
        return bone ? static_cast<int>(bone - model_.bones.data()) : -1;
    };
    const int torso = indexOf("torso");
    if (torso < 0) return;
    std::array<std::array<int, 4>, 2> chains;
    for (int i = 0; i < 2; i++) {
        const int first = static_cast<int>(model_.bones.size()) + 2 * i;
        // Ordered by how far each follows the shoulder: 0, 1/3, 2/3 and 1.
        chains[i] = {torso, first, first + 1, indexOf("shoulder." + WORDS[i])};
    }

    std::vector<std::pair<int, float>> pairs;
    for (BoneWeights& by : weights) {
        // Adds up all four slots, as a bone may stand in more than one.
        auto sum = [&](int bone) {
            float all = 0;
            for (size_t k = 0; k < 4; k++) all += by.bones[k] == bone ? by.weights[k] : 0;
            return all;
        };
        const float t = sum(torso);
        if (t <= 0) continue;
        for (const auto& chain : chains) {
            const float s = chain[3] < 0 ? 0 : sum(chain[3]);
            if (s <= 0) continue;
            pairs.clear();
            for (size_t k = 0; k < 4; k++)
                if (by.weights[k] > 0 && by.bones[k] != torso && by.bones[k] != chain[3])
                    pairs.push_back({by.bones[k], by.weights[k]});
            // The shoulder's share, stretched over the three gaps of the chain. With s = t = 0.3,
            // u is 1.5, so both armpit bones get 0.3. Their mean following is 0.5, the same as
            // before, but without blending two far rotations.
            const float u = s / (s + t) * 3;
            // If the share rounds to 1, u is 3; the limit then gives o = 2 and f = 1, and all of
            // it goes to the shoulder.
            const int o = std::min(2, static_cast<int>(u));
            const float f = u - static_cast<float>(o);
            pairs.push_back({chain[o], (s + t) * (1 - f)});
            if (f > 0) pairs.push_back({chain[o + 1], (s + t) * f});
            std::ranges::sort(pairs, std::greater(), &std::pair<int, float>::second);
            if (pairs.size() > 4) pairs.resize(4);
            float all = 0;
            // Dividing by this sum below makes the new weights add up to 1.
            for (const auto& pair : pairs) all += pair.second;
            by = {};
            for (size_t k = 0; k < pairs.size(); k++) {
                by.bones[k] = static_cast<uint16_t>(pairs[k].first);
                by.weights[k] = pairs[k].second / all;
            }
            break;  // nothing hangs on both shoulders
        }
    }
}

// Skin that stretches when the arms rise lies in a fold when they hang: it is darker.
void Fitter::Shade() {
    if (armpits_[0].empty()) return;
    const std::vector<uint32_t>& idx = skinned_->mesh->Submeshes()[0].indices;
    Mesh posed;
    // The cross product's length is twice the triangle's area, which cancels out, since only
    // ratios are used. It reads whichever pose was baked last.
    auto area = [&](size_t i) {
        const std::vector<Vec3>& p = posed.Positions();
        return glm::length(glm::cross(p[idx[i + 1]] - p[idx[i]], p[idx[i + 2]] - p[idx[i]]));
    };
    skinned_->Bake(posed);
    std::vector<float> hanging;
    hanging.reserve(idx.size() / 3);
    // Stored now, because the second bake overwrites the positions.
    for (size_t i = 0; i + 2 < idx.size(); i += 3) hanging.push_back(area(i));
    PoseArms(-2.9f, 0.18f, -1.2f);
    skinned_->Bake(posed);
    // The rig goes back at once, as MeasureArms reads the neutral pose.
    PoseNeutral();

    std::vector<float> fold(posed.VertexCount());
    for (size_t i = 0; i + 2 < idx.size(); i += 3) {
        const float before = hanging[i / 3];
        // Growth up to 1.4 times counts as none and 3.6 times as full; 2.5 times gives 0.5.
        // Triangles with almost no area are left out, as their ratio means nothing.
        const float stretched = before > 1e-9f ? M3::Clamp((area(i) / before - 1.4f) / 2.2f, 0, 1) : 0;
        // A vertex takes the strongest value of the triangles around it.
        for (size_t k = 0; k < 3; k++) fold[idx[i + k]] = std::max(fold[idx[i + k]], stretched);
    }
    std::vector<Color> colors;
    colors.reserve(fold.size());
    for (float f : fold) {
        const float light = 1 - ARMPIT_DARK * M3::SmoothStep(0, 1, f);
        colors.emplace_back(light, light, light);
        // Counts the vertices in folds; Materials switches vertex shading on if there is one.
        P.darkened += f > 0;
    }
    skinned_->mesh->SetColors(colors);
}

void Fitter::MeasureArms() {
    // About 2.24. A model whose inner angle is 2.0 is bent 0.24 further than the rig's neutral
    // elbow.
    constexpr float STRAIGHT = M3::PI + NEUTRAL_ELBOW;  // between the two halves of a neutral arm
    const auto count = static_cast<float>(P.arms.size());
    float back = 0, bend = 0;
    for (const KaijuRigParts::Arm& arm : P.arms) {
        const Node* hand = arm.elbow->Find("hand");
        if (!hand) {
            // Keeps the hinges in step with P.arms, so one index serves for both.
            P.elbowHinge.push_back(Vec3(0));
            continue;
        }
        const Vec3 upper = arm.elbow->Position() - arm.shoulder->Position();
        const Vec3 fore = hand->Position() - arm.elbow->Position();
        P.elbowHinge.push_back(Normalized(arm.elbow->DirectionToLocal(glm::cross(upper, fore))));
        const Vec3 v = arm.shoulder->DirectionToLocal(upper);
        // In the shoulder's frame, an upper arm along -Y gives 0, and one tilted towards -Z a
        // positive angle.
        back += std::atan2(-v.z, -v.y) / count;
        const float lengths = glm::length(upper) * glm::length(fore);
        // The minus turns the upper arm round to point from the elbow back to the shoulder, so a
        // straight arm measures pi. Clamping keeps rounding errors out of acos.
        const float inner = lengths < 1e-15f ? 0 : std::acos(M3::Clamp(-glm::dot(upper, fore) / lengths, -1, 1));
        bend += (STRAIGHT - inner) / count;
    }
    P.armBack = std::max(0.0f, back);
    P.elbowBend = std::max(0.0f, bend) * sk.poseElbowOpen;
    if (sk.poseLift > 0) P.armLift = sk.poseLift;
    P.liftElbow = sk.poseLiftElbow;
}

// AddTo stores the material by this name and Materials looks it up by it, so both must ask here.
const std::string& MaterialName(const SkinDef& skin) { return skin.modelMat.empty() ? skin.model : skin.modelMat; }

void Fitter::Materials() {
    // The skin's id is part of each key, so skins that share a model don't share colours.
    const std::string key = "model." + sk.id + ".";
    auto obj = [&](const char* part, const Color& color, float rough, const std::optional<Color>& emission = {}) {
        return Mats::Obj(key + part, color, {.rough = rough, .glow = emission});
    };
    P.glowCol = P.glow2Col = Col::Hex(sk.glow);
    P.plateEmis = Col::Mul(P.glowCol, sk.plateGlow);
    P.eyeEmis = Col::Hex(sk.eye);

    P.plate = Mats::Get(key + "body");
    if (!P.plate) {
        auto made = Mats::Assets ? Mats::Assets->Extra<Material>(MaterialName(sk)) : nullptr;
        // The asset is copied, so what is set on the body's material doesn't reach the original.
        // Without an asset, a plain material in the skin's colour stands in.
        P.plate = made ? std::make_shared<Material>(*made) : obj("fallback", Col::Hex(sk.skin), 0.8f);
        Mats::Put(key + "body", P.plate);
    }
    // Set on every build, also when the material came from the cache.
    P.plate->Set("_Emis", Vec4(Col::Mul(P.plateEmis, 0.12f)));
    P.plate->Set("_VertOcc", P.darkened >= 1 ? 1 : 0);
    skinned_->material = P.plate;

    P.skin = obj("skin", Col::Hex(sk.skin), 0.8f);
    P.hide = obj("hide", Col::Hex(sk.hide), 0.8f);
    P.belly = obj("belly", Col::Hex(sk.belly), 0.8f);
    P.claw = obj("claws", Col::Hex(sk.claw), 0.8f);
    P.eye = obj("eyes", Color(0, 0, 0), 1, P.eyeEmis);
}

}  // namespace

void KaijuModel::AddTo(VantAssets& assets) {
    auto load = [](const std::string& name) {
        static std::map<std::string, std::shared_ptr<Model>> models;  // read once for all scenes
        // A failed load stays in the map as null, so it isn't tried again for later scenes.
        auto [model, fresh] = models.try_emplace(name);
        if (fresh) model->second = Model::Load(name);
        return model->second;
    };
    // What it straps on: single meshes, whose lamps glow.
    for (const char* launcher : {"SpineLauncherB", "ArmLauncher"}) {
        const std::shared_ptr<Model> model = load(launcher);
        if (!model) continue;
        MaterialRef material = Mats::Obj(launcher, Color(1, 1, 1),
                                         {.rough = 0.45f,
                                          .metal = 0.15f,
                                          .flat = true,
                                          .vertexColors = true,
                                          .glow = Col::Mul(Col::Hex("#ff8a2a"), 1.2f)});
        material->Keyword("_WORN");
        material->Set("_Recv", 0);
        // Mesh and material share a name; they are told apart by the type asked for.
        assets.extra.emplace_back(launcher, model->mesh);
        assets.extra.emplace_back(launcher, material);
    }
    for (const SkinDef& skin : Skins::All()) {
        if (skin.model.empty()) continue;
        // Several skins may use one model, which is added to the assets once.
        if (!assets.Extra<Model>(skin.model)) {
            const bool coarse = RenderSettings::ProcessorDraws();
            // The coarse variant is stored under the plain name below, so lookups needn't know
            // which was loaded.
            const std::shared_ptr<Model> model = load(skin.model + (coarse ? "Coarse" : ""));
            if (!model) continue;
            assets.extra.emplace_back(skin.model, model);
        }
        // Each is worn by one skin and has its colours.
        MaterialRef material = Material::Make(Mats::Find("Vantorel/" + skin.model), MaterialName(skin));
        material->Set("_Color", Vec4(Col::Hex(skin.hide)));
        material->Set("_Belly", Vec4(Col::Hex(skin.belly)));
        material->Set("_Plate", Vec4(Col::Hex(skin.plate)));
        material->Set("_Claw", Vec4(Col::Hex(skin.claw)));
        material->Set("_Eye", Vec4(Col::Hex(skin.eye)));
        assets.extra.emplace_back(MaterialName(skin), material);
    }
}

// Has to hold before Build is called, which uses the assets and the model without checking.
bool KaijuModel::Available(const SkinDef& skin) {
    return !skin.model.empty() && Mats::Assets && Mats::Assets->Extra<Model>(skin.model);
}

KaijuRigParts KaijuModel::Build(const SkinDef& skin, Node* parent) {
    return Fitter(skin, *Mats::Assets->Extra<Model>(skin.model), parent).Fit();
}

}  // namespace vantorel
