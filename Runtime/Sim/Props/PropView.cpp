#include "Runtime/Sim/Props/PropView.h"

#include <algorithm>
#include <cmath>

#include "Engine/Camera.h"
#include "Engine/Node.h"

namespace vantorel {

namespace {

using Batch = PropPicture::Batch;

float Reach(const Mesh& mesh) {
    float reach = 0;
    for (const Vec3& point : mesh.Positions()) reach = std::max(reach, glm::length(point));
    return reach;
}

std::shared_ptr<Batch> Like(const Batch& all, const MeshRef& mesh, bool shaded) {
    auto made = std::make_shared<Batch>(mesh, all.material, all.capacity, false, shaded);
    made->group = all.group;
    return made;
}

bool Hidden(const InstData& record) { return record.r0.x == 0 && record.r0.y == 0 && record.r0.z == 0; }

void Add(Batch& shown, const InstData& record) {
    shown.Grow(shown.count + 1);
    shown.data[shown.count++] = record;
}

void Show(Batch& shown) {
    shown.MarkAll();
    shown.Draw();
}

}  // namespace

PropView::PropView(const Camera& camera, const Vec3& toSun)
    : eye(camera.GetNode().Position()),
      right(camera.GetNode().Rotation() * Vec3(1, 0, 0)),
      up(camera.GetNode().Rotation() * Vec3(0, 1, 0)),
      ahead(camera.GetNode().Forward()),
      fall(-toSun / std::max(toSun.y, 0.1f)) {
    // The same frame also becomes pictures to share, which see a little more, have another shape
    // and the kaiju in their middle.
    constexpr float WIDER = 1.2f, NARROWEST = 0.8f;
    slope.y = WIDER * std::tan(glm::radians(camera.fieldOfView) / 2);
    slope.x = slope.y * std::max(camera.Aspect(), NARROWEST);
    slope *= 1.0f + glm::abs(camera.center);
    spread = glm::sqrt(1.0f + slope * slope);
}

float PropView::Depth(const Vec3& at, float reach) const {
    const Vec3 off = at - eye;
    const float depth = glm::dot(off, ahead);
    const bool seen = depth > -reach && std::abs(glm::dot(off, right)) < depth * slope.x + reach * spread.x &&
                      std::abs(glm::dot(off, up)) < depth * slope.y + reach * spread.y;
    return seen ? std::max(depth, 0.0f) : -1;
}

bool PropView::SeesShadow(const Vec3& at, float reach) const {
    const Vec3 half = (at.y + reach) / 2 * fall;
    return Depth(at + half, reach + glm::length(half)) >= 0;
}

PropPicture::PropPicture(MeshRef nearMesh, const Batch& all, const std::vector<PropState::Extra>& extras, bool shadow)
    : near(Like(all, nearMesh, true)), far(Like(all, all.mesh, true)), reach(Reach(*nearMesh)) {
    for (const PropState::Extra& extra : extras) {
        lights.push_back(Like(*extra.b, extra.b->mesh, false));
        reach = std::max(reach, Reach(*extra.b->mesh));
    }
    reach *= 1.1f;  // what is crushed grows wider
    if (!shadow) return;
    shadows = Like(all, all.mesh, true);
    shadows->shadowOnly = true;
}

void PropPicture::Draw(const PropView& view, const Batch& all, const std::vector<PropState::Extra>& extras) {
    const bool shaded = shadows && !(BatchGroup::NoShadow & all.group);
    if (shadows) shadows->count = 0;
    near->count = far->count = 0;
    seen.clear();
    for (int i = 0; i < all.count; i++) {
        const InstData& record = all.data[i];
        if (Hidden(record)) continue;
        const Vec3 at(record.r0.w, record.r1.w, record.r2.w);
        if (shaded && view.SeesShadow(at, reach)) Add(*shadows, record);
        const float depth = view.Depth(at, reach);
        if (depth < 0) continue;
        Add(depth < FAR ? *near : *far, record);
        seen.push_back(i);
    }
    for (const auto& batch : {near, far, shadows})
        if (batch) Show(*batch);
    for (std::size_t k = 0; k < extras.size(); k++) {
        const Batch& lit = *extras[k].b;
        lights[k]->count = 0;
        lights[k]->visible = lit.visible;
        if (lit.visible)
            for (int i : seen)
                if (!Hidden(lit.data[i])) Add(*lights[k], lit.data[i]);
        Show(*lights[k]);
    }
}

}  // namespace vantorel
