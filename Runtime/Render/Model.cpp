#include "Runtime/Render/Model.h"

#include <cstring>
#include <type_traits>

#include "Engine/Log.h"
#include "Engine/Resources.h"

namespace vantorel {

// The file: the mark, then each list as its length and its records, as they lie in memory on all our machines.
namespace {

constexpr uint32_t MARK = 0x314C444D;  // "MDL1"
constexpr uint32_t MOST = 4'000'000;   // records of one list

class Writer {
public:
    template <class T>
    void List(const std::vector<T>& list) {
        static_assert(std::is_standard_layout_v<T> && std::is_trivially_destructible_v<T>);
        const auto count = static_cast<uint32_t>(list.size());
        Put(&count, sizeof count);
        Put(list.data(), list.size() * sizeof(T));
    }
    void Put(const void* from, size_t size) {
        const auto* first = static_cast<const uint8_t*>(from);
        bytes.insert(bytes.end(), first, first + size);
    }
    Bytes bytes;
};

class Reader {
public:
    explicit Reader(ByteView bytes) : rest_(bytes) {}

    template <class T>
    std::vector<T> List() {
        uint32_t count = 0;
        Take(&count, sizeof count);
        if (count > MOST || count * sizeof(T) > rest_.size()) fine = false;
        std::vector<T> list(fine ? count : 0);
        Take(list.data(), list.size() * sizeof(T));
        return list;
    }
    void Take(void* to, size_t size) {
        if (size > rest_.size()) fine = false;
        if (!fine || size == 0) return;
        std::memcpy(to, rest_.data(), size);
        rest_ = rest_.subspan(size);
    }
    bool AtEnd() const { return rest_.empty(); }
    bool fine = true;

private:
    ByteView rest_;
};

}  // namespace

const Model::Bone* Model::Find(std::string_view bone) const {
    for (const Bone& one : bones)
        if (one.name == bone) return &one;
    return nullptr;
}

Bytes Model::Write() const {
    Writer out;
    out.Put(&MARK, sizeof MARK);
    out.List(mesh->Positions());
    out.List(mesh->Normals());
    out.List(mesh->Uv());
    out.List(mesh->Colors());
    out.List(mesh->Uv1());
    out.List(mesh->Weights());
    const auto parts = static_cast<uint32_t>(mesh->Submeshes().size());
    out.Put(&parts, sizeof parts);
    for (const Mesh::Submesh& part : mesh->Submeshes()) out.List(part.indices);
    const auto count = static_cast<uint32_t>(bones.size());
    out.Put(&count, sizeof count);
    for (const Bone& bone : bones) {
        out.List(std::vector<char>(bone.name.begin(), bone.name.end()));
        out.Put(&bone.at, sizeof bone.at);
    }
    return std::move(out.bytes);
}

std::optional<Model> Model::Read(const std::string& name, ByteView file) {
    Reader in(file);
    uint32_t mark = 0;
    in.Take(&mark, sizeof mark);
    if (mark != MARK) return {};

    Model model;
    model.mesh = Mesh::Make(name);
    const std::vector<Vec3> positions = in.List<Vec3>();
    const size_t count = positions.size();
    model.mesh->SetPositions(positions);
    model.mesh->SetNormals(in.List<Vec3>());
    model.mesh->SetUv(in.List<Vec2>());
    model.mesh->SetColors(in.List<Color>());
    model.mesh->SetUv1(in.List<Vec4>());
    const auto weights = in.List<BoneWeights>();
    model.mesh->SetWeights(weights);

    uint32_t parts = 0;
    in.Take(&parts, sizeof parts);
    for (uint32_t i = 0; i < parts && in.fine; i++) {
        const auto indices = in.List<uint32_t>();
        for (uint32_t index : indices) in.fine = in.fine && index < count;
        model.mesh->SetIndices(indices, static_cast<int>(i));
    }

    uint32_t bones = 0;
    in.Take(&bones, sizeof bones);
    for (uint32_t i = 0; i < bones && in.fine; i++) {
        const auto letters = in.List<char>();
        Bone& bone = model.bones.emplace_back(Bone{std::string(letters.begin(), letters.end())});
        in.Take(&bone.at, sizeof bone.at);
    }
    for (const BoneWeights& by : weights)
        for (size_t k = 0; k < 4; k++) in.fine = in.fine && (by.bones[k] < bones || by.weights[k] == 0);
    if (!in.fine || !in.AtEnd() || count == 0) return {};
    model.mesh->RecalculateBounds();
    return model;
}

std::shared_ptr<Model> Model::Load(const std::string& name) {
    const std::optional<Bytes> file = Resources::Data("Models/" + name + ".model");
    std::optional<Model> model = file ? Read(name, *file) : std::nullopt;
    if (!model) Log::Error("[assets] no model " + name);
    return model ? std::make_shared<Model>(std::move(*model)) : nullptr;
}

}  // namespace vantorel
