// The builders that every layer of the ground goes through: one batch, one material and one draw a key.
#include "Runtime/App/M3.h"
#include "Runtime/CityRender/CityRender.h"
#include "Runtime/Render/Geo.h"
#include "Runtime/Render/InstanceBatch.h"
#include "Runtime/Render/Look.h"
#include "Runtime/Render/Mats.h"
#include "Runtime/Render/Shapes.h"

namespace vantorel {
namespace {

const Quat UNTURNED(1, 0, 0, 0);

// An empty batch with a slot for each box, already in its list.
BatchRef MakeBatch(MeshRef mesh, MaterialRef material, size_t boxes, bool castShadows, BatchList& target) {
    auto batch =
        std::make_shared<InstanceBatch<InstData>>(std::move(mesh), std::move(material), int(boxes), castShadows, true);
    batch->group = BatchGroup::Ground;
    batch->count = int(boxes);
    batch->MarkAll();
    target.push_back(batch);
    return batch;
}

void Place(InstData& record, const Vec3& centre, const Quat& rotation, const Vec3& size, Color colour) {
    record.Set(centre, rotation, size);
    record.SetColor(colour, 1);
}

}  // namespace

MaterialRef CityRender::GroundMaterial(const std::string& key, float rough) {
    if (MaterialRef textured = Look::Ground(key, rough)) return textured;
    return Mats::Inst(key, {.rough = rough});
}

BatchRef CityRender::Boxes(const std::string& key, Color colour, float rough, std::span<const GroundBox> boxes,
                           bool castShadows, BatchList* target) {
    BatchRef batch =
        MakeBatch(Mats::UnitBox(), GroundMaterial(key, rough), boxes.size(), castShadows, target ? *target : statics);
    for (size_t i = 0; i < boxes.size(); i++) Place(batch->data[i], boxes[i].centre, UNTURNED, boxes[i].size, colour);
    return batch;
}

BatchRef CityRender::RotBoxes(const std::string& key, Color colour, float rough, std::span<const TurnedBox> boxes) {
    BatchRef batch = MakeBatch(Mats::UnitBox(), GroundMaterial(key, rough), boxes.size(), false, statics);
    for (size_t i = 0; i < boxes.size(); i++)
        Place(batch->data[i], boxes[i].centre, boxes[i].rotation, boxes[i].size, colour);
    return batch;
}

// Upright discs as wide and high as their boxes; their edges slope a little, so that they catch the light.
BatchRef CityRender::Discs(const std::string& key, Color colour, float rough, std::span<const GroundBox> boxes) {
    MeshRef disc = Mats::Mesh("greendisc", [] { return Shapes::Cylinder(0.5f, 0.53f, 1, 24, 1, false, 0, M3::TAU); });
    BatchRef batch = MakeBatch(disc, GroundMaterial(key, rough), boxes.size(), false, statics);
    for (size_t i = 0; i < boxes.size(); i++) Place(batch->data[i], boxes[i].centre, UNTURNED, boxes[i].size, colour);
    return batch;
}

BatchRef CityRender::ColBoxes(const std::string& key, float rough, std::span<const ColouredBox> boxes) {
    BatchRef batch = MakeBatch(Mats::UnitBox(), GroundMaterial(key, rough), boxes.size(), false, statics);
    for (size_t i = 0; i < boxes.size(); i++)
        Place(batch->data[i], boxes[i].centre, UNTURNED, boxes[i].size, boxes[i].colour);
    return batch;
}

BatchRef CityRender::Flat(MeshRef mesh, const std::string& key, Color colour, float rough, float metal,
                          std::span<const GroundBox> boxes, BatchList* target) {
    MaterialRef material = Mats::Inst(key, {.rough = rough, .metal = metal});
    Look::Queue(material, Look::Markings);
    BatchRef batch = MakeBatch(std::move(mesh), material, boxes.size(), false, target ? *target : statics);
    for (size_t i = 0; i < boxes.size(); i++) Place(batch->data[i], boxes[i].centre, UNTURNED, boxes[i].size, colour);
    return batch;
}

void CityRender::Land(const Geo& surface, const std::string& name, const MaterialRef& material, bool receiveShadows,
                      const Color& colour) {
    constexpr float SQUARE = 240;
    for (const Geo& piece : surface.Squares(SQUARE)) {
        auto batch = std::make_shared<InstanceBatch<InstData>>(piece.ToMesh(name), material, 1, false, receiveShadows);
        batch->group = BatchGroup::Ground;
        batch->count = 1;
        batch->SetBounds(Bounds::Around(piece.pos));
        Place(batch->data[0], Vec3(0), UNTURNED, Vec3(1), colour);
        batch->MarkAll();
        statics.push_back(batch);
    }
}

Geo CityRender::TopOf(const Geo& geo) {
    Geo top;
    for (size_t t = 0; t + 2 < geo.idx.size(); t += 3) {
        const auto* corner = &geo.idx[t];
        if ((geo.nrm[corner[0]].y + geo.nrm[corner[1]].y + geo.nrm[corner[2]].y) / 3 < 0.9f) continue;
        for (int k = 0; k < 3; k++) {
            top.idx.push_back(top.V());
            top.Add(geo.pos[corner[k]], geo.nrm[corner[k]], geo.uv[corner[k]]);
        }
    }
    return top;
}

}  // namespace vantorel
