/*
 * Places many copies of one shape by rewriting a single mesh: copies lie one after another in the
 * arrays, Pose overwrites the stretch of one copy, and Upload hands all of them to the mesh.
 */
#include "Runtime/Map/MapSwarm.h"

#include "Runtime/Map/MapBatch.h"

namespace vantorel {

// The shape is kept by reference and read again by every Pose, so it must outlive the swarm.
MapSwarm::MapSwarm(const std::string& name, const MapShape& shape, int count, MapColor color, const Bounds& bounds)
    : shape(shape), count(count) {
    MapBatch batch;
    for (int i = 0; i < count; i++) batch.Add(shape, {0, -50, 0}, Vec3(0), color);
    mesh = batch.ToMesh(name);
    mesh->bounds = bounds;
    v = batch.v;
    n.assign(v.size(), Vec3(0, 1, 0));
}

void MapSwarm::Pose(int i, const Vec3& at, const Quat& turn, const Vec3& size) {
    const glm::mat3 matrix = glm::mat3_cast(turn);
    const size_t first = static_cast<size_t>(i) * shape.v.size();
    for (size_t k = 0; k < shape.v.size(); k++) {
        v[first + k] = at + matrix * (shape.v[k] * size);
        n[first + k] = matrix * shape.v[k];  // the shapes are balls, and stay nearly round
    }
}

void MapSwarm::Upload() {
    mesh->SetPositions(v);
    mesh->SetNormals(n);
}

}  // namespace vantorel
