#include "Engine/Draw/SceneDraws.h"

#include <algorithm>
#include <bit>
#include <typeinfo>

#include "Engine/Camera.h"
#include "Engine/Clock.h"
#include "Engine/Draw/GpuObjects.h"
#include "Engine/Light.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Node.h"
#include "Engine/Renderer.h"
#include "Engine/Scene.h"
#include "Engine/SkinnedRenderer.h"

namespace vantorel {

void SceneDraws::Add(MeshRenderer& renderer, const MeshRef& mesh, int layer) {
    if (!mesh || mesh->Submeshes().empty()) return;
    Item item;
    item.mesh = mesh.get();
    item.records = nullptr;
    item.values = renderer.values.Empty() ? nullptr : &renderer.values;
    item.rows = Rows(renderer.GetNode().World());
    item.bounds = renderer.WorldBounds();
    item.count = 1;
    item.layer = layer;
    item.shadows = renderer.shadows;
    item.receiveShadows = renderer.receiveShadows;
    item.mirrored = glm::dot(glm::cross(Vec3(item.rows[0]), Vec3(item.rows[1])), Vec3(item.rows[2])) < 0;
    int parts = static_cast<int>(mesh->Submeshes().size());
    for (item.submesh = 0; item.submesh < parts; ++item.submesh) {
        size_t further = static_cast<size_t>(item.submesh) - 1;
        item.material = renderer.material.get();
        if (item.submesh > 0 && further < renderer.further.size() && renderer.further[further])
            item.material = renderer.further[further].get();
        if (item.material && item.material->shader) items.push_back(item);
    }
}

void SceneDraws::Walk(const Node& node) {
    if (!node.Active()) return;
    for (const auto& component : node.Components()) {
        if (!component->Live()) continue;
        const Component& any = *component;
        const std::type_info& type = typeid(any);
        if (type == typeid(MeshRenderer)) {
            auto& renderer = static_cast<MeshRenderer&>(*component);
            Add(renderer, renderer.mesh, node.layer);
        } else if (type == typeid(SkinnedRenderer)) {
            auto& skinned = static_cast<SkinnedRenderer&>(*component);
            Add(skinned, skinned.Pose(), node.layer);
        } else if (type == typeid(Camera)) {
            auto* camera = static_cast<Camera*>(component.get());
            auto later = [](const Camera* a, const Camera* b) { return a->order < b->order; };
            cameras.insert(std::upper_bound(cameras.begin(), cameras.end(), camera, later), camera);
        } else if (type == typeid(Light) && !sun) {
            sun = static_cast<const Light*>(component.get());
        }
    }
    for (const auto& child : node.Children()) Walk(*child);
}

void SceneDraws::Collect(DrawList& list) {
    items.clear();
    cameras.clear();
    sun = nullptr;
    Walk(Scene::Root());
    Walk(Scene::PersistentRoot());

    for (DrawCall& call : list.calls) {
        if (!call.material->shader) continue;
        items.push_back({call.material.get(), call.mesh.get(), call.records.get(),
                         call.values >= 0 ? &list.values[call.values] : nullptr, call.rows, call.bounds, call.count,
                         call.submesh, call.layer, call.shadows, call.receiveShadows, false});
    }
}

bool SceneDraws::CanMerge(const Item& a, const Item& b, Purpose purpose) {
    return a.mesh == b.mesh && a.submesh == b.submesh && a.material == b.material && !a.records && !b.records &&
           !a.values && !b.values && a.mirrored == b.mirrored &&
           (purpose == Purpose::Shadow || a.receiveShadows == b.receiveShadows);
}

// By render queue; then opaque things by what switching between them costs, and transparent ones the farthest first.
static uint64_t OrderOf(const Material& material, const Mesh* mesh, const Vec3& away, uint32_t index, Purpose purpose) {
    const auto queue = static_cast<uint64_t>(std::clamp(material.queue, 0, 8191));
    if (purpose == Purpose::Color && queue >= Program::FIRST_TRANSPARENT_QUEUE) {
        const auto distance = std::bit_cast<uint32_t>(glm::dot(away, away));  // orders like the number it is
        return queue << 51 | uint64_t{0x7FFFFFFFu - distance} << 20 | index;
    }
    return queue << 51 | uint64_t(material.shader->serial & 0x7F) << 44 | uint64_t(material.serial & 0x3FFFFF) << 22 |
           (mesh ? mesh->serial & 0x3FFFFF : 0);
}

void SceneDraws::Build(const Volume& volume, const Vec3& eye, uint32_t layers, float pixel, Purpose purpose,
                       Commands& commands) {
    commands.purpose = purpose;
    commands.list.clear();
    sorted.clear();
    const ShadowMode unseen = purpose == Purpose::Shadow ? ShadowMode::Off : ShadowMode::Only;
    for (uint32_t i = 0; i < items.size(); ++i) {
        const Item& item = items[i];
        if (item.shadows == unseen || !(layers >> item.layer & 1)) continue;
        if (!volume.Touches(item.bounds) && !(debut && debut->all)) continue;
        sorted.push_back({OrderOf(*item.material, item.mesh, item.bounds.center - eye, i, purpose), i});
    }
    std::sort(sorted.begin(), sorted.end(),
              [](const Sorted& a, const Sorted& b) { return a.key != b.key ? a.key < b.key : a.item < b.item; });

    // A card takes records whole, which costs the processor nothing, unless they have more triangles than it likes.
    constexpr int64_t MANY = 200'000;
    auto choosy = [&](const Item& item) {
        if (Renderer::Software()) return true;
        if (purpose == Purpose::Shadow || !item.mesh || !item.mesh->small) return false;
        return static_cast<int64_t>(item.mesh->Submeshes()[item.submesh].indices.size() / 3) * item.count > MANY;
    };
    for (const Sorted& entry : sorted) {
        const Item& item = items[entry.item];
        const auto first = static_cast<uint32_t>(sent.size());
        if (item.records) {
            if (!choosy(item) || !SendInSight(entry.item, volume, eye, pixel, commands))
                commands.list.push_back({entry.item, first, item.count, true});
            continue;
        }
        if (!commands.list.empty() && CanMerge(items[commands.list.back().item], item, purpose))
            ++commands.list.back().instances;
        else
            commands.list.push_back({entry.item, first, 1});
        sent.insert(sent.end(), item.rows.begin(), item.rows.end());
    }
}

// Where one of a draw's records stands.
static Bounds Place(const Vec4* record, const Bounds& mesh, bool matrix) {
    if (!matrix) {  // a box of full size record[2], whichever way it is turned, and what sticks out of it
        const float reach = glm::length(Vec3(record[2]));
        return {Vec3(record[0]), Vec3(reach > 0 ? reach + 2.5f : 0)};
    }
    const Vec4 middle(mesh.center, 1);
    Bounds place;
    for (int i = 0; i < 3; ++i) {
        place.center[i] = glm::dot(record[i], middle);
        place.size[i] = glm::dot(glm::abs(Vec3(record[i])), mesh.size);
    }
    return place;
}

static float Middle(const Vec3& v) { return std::max(std::min(v.x, v.y), std::min(std::max(v.x, v.y), v.z)); }

// A processor that draws would spend most of its time on what stands behind the camera and behind other things, and on
// triangles finer than a pixel. So it gets only the records in sight, the nearest first where the shader says so, and
// simpler meshes for those that look small. False: they can't be told apart.
bool SceneDraws::SendInSight(uint32_t index, const Volume& volume, const Vec3& eye, float pixel, Commands& commands) {
    constexpr float SMALL = 3;  // pixels to a triangle
    static const PropertyId layout = "_Records";
    const Item& item = items[index];
    const Properties& shader = item.material->shader->defaults;
    const Properties::Entry* entry = shader.Find(layout);
    if (!entry || !item.mesh || item.count < 2) return false;
    const Bounds mesh = Bounds::Around(item.mesh->Positions());  // its own are often those of a whole city
    const Vec4 kind = *shader.Numbers(*entry);
    const Vec4* records = GpuRecords::Written(*item.records);
    if (!records) return false;

    const size_t triangles = item.mesh->Submeshes()[item.submesh].indices.size() / 3;
    const float smallSize = item.mesh->small ? SMALL * static_cast<float>(triangles) : 0;

    const int vectors = item.records->stride / 16;
    const bool shadow = commands.purpose == Purpose::Shadow, matrix = kind.x < 1.5f;
    inSight.clear();
    for (int i = 0; i < item.count; ++i) {
        const Vec4* record = records + i * vectors;
        const Bounds place = Place(record, mesh, matrix);
        if (place.size == Vec3(0) || !volume.Touches(place)) continue;
        const Vec3 away = place.center - eye;
        const float distance2 = glm::dot(away, away);
        const float metre2 = 1 / (pixel * pixel * (shadow ? 1 : distance2));  // pixels of a square metre there
        const float width = Middle(place.size), length = std::max({place.size.x, place.size.y, place.size.z});
        // Far posts and ledges are much finer than a pixel, and cost as much as a wall.
        if (!debut && matrix && width * width * metre2 < (shadow ? 4 : 0.25f)) continue;
        inSight.push_back({record, distance2, width * length * metre2 < smallSize});
    }
    if (inSight.empty() && debut && debut->all) inSight.push_back({records, 0, false});
    // What is near hides most of the rest. A card finds that out faster than they are sorted here.
    if (shadow || (kind.y > 0 && !Renderer::Software()))
        std::partition(inSight.begin(), inSight.end(), [](const Seen& seen) { return !seen.small; });
    else if (kind.y > 0)
        std::sort(inSight.begin(), inSight.end(),
                  [](const Seen& a, const Seen& b) { return a.small != b.small ? b.small : a.away < b.away; });
    for (const Seen& seen : inSight) {
        if (&seen == inSight.data() || commands.list.back().small != seen.small)
            commands.list.push_back({index, static_cast<uint32_t>(sent.size()), 0, false, seen.small});
        ++commands.list.back().instances;
        sent.insert(sent.end(), seen.record, seen.record + vectors);
    }
    return true;
}

void SceneDraws::Upload() {
    if (sent.empty()) return;
    if (!sentBuffer) glGenBuffers(1, sentBuffer.New());
    glBindBuffer(GL_ARRAY_BUFFER, sentBuffer.id);
    auto bytes = static_cast<GLsizeiptr>(sent.size() * sizeof(Vec4));
    glBufferData(GL_ARRAY_BUFFER, bytes, sent.data(), GL_STREAM_DRAW);
}

bool SceneDraws::MakesDebut(const Item& item, Purpose purpose) {
    const std::tuple key(purpose, item.material->keywords, item.material->serial, item.mesh ? item.mesh->serial : 0);
    if (known.contains(key)) return false;
    if (debut->drawn > 0 && Clock::Real() >= debut->until) {
        debut->left = true;
        return false;
    }
    ++debut->drawn;
    known.insert(key);
    return true;
}

void SceneDraws::Execute(const Commands& commands) {
    const Material* last = nullptr;
    for (const Command& command : commands.list) {
        Item& item = items[command.item];
        if (debut && !MakesDebut(item, commands.purpose)) continue;
        Program* program = Program::Get(*item.material, commands.purpose);
        if (!program) continue;
        program->Use(*item.material, item.values);
        program->ReceiveShadows(item.receiveShadows);
        if (item.material != last) Program::SetRenderState(*item.material, commands.purpose);
        last = item.material;
        Gl::ClockwiseFront(!item.mirrored);

        GLuint buffer = command.whole ? GpuRecords::Id(*item.records) : sentBuffer.id;
        size_t offset = command.whole ? 0 : command.first * sizeof(Vec4);
        int vectors = item.records ? item.records->stride / 16 : 3;
        if (!buffer) continue;  // released after it was asked for
        if (item.mesh) {
            Mesh& mesh = command.small ? *item.mesh->small : *item.mesh;
            if (!GpuMesh::Bind(mesh)) continue;
            GpuMesh::BindInstances(mesh, buffer, offset, vectors);
            GpuMesh::DrawSubmesh(mesh, item.submesh, command.instances);
        } else {
            if (!quadArray) glGenVertexArrays(1, quadArray.New());
            Gl::BindVertexArray(quadArray.id);
            GpuMesh::DescribeInstances(quadVectors, vectors);
            glBindVertexBuffer(GpuMesh::INSTANCE_BINDING, buffer, static_cast<GLintptr>(offset), vectors * 16);
            glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, command.instances);
            ++Renderer::Now.draws;
            Renderer::Now.triangles += 2 * command.instances;
            Renderer::Now.vertices += 4 * command.instances;
        }
        if (commands.purpose == Purpose::Shadow) Renderer::Now.casters += command.instances;
    }
}

}  // namespace vantorel
