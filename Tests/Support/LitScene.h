// A small world to look at: a plain with 30,000 boxes around a square, on which an arrow points to +x and a word lies
// that a viewer looking along +z reads from left to right. The sun stands to the right, behind the viewer.
#pragma once

#include "Engine/Camera.h"
#include "Engine/Draw.h"
#include "Engine/Light.h"

namespace vantorel::test {

class LitScene : public Behaviour {
public:
    static constexpr int BOXES = 30000;

    // Into the current scene, or as Scene::Build.
    static LitScene& Make();

    Camera* camera = nullptr;
    Light* sun = nullptr;
    DrawParams boxes;
    GpuBufferRef records;

    LitScene();

protected:
    void LateUpdate() override;
};

// Makes a mesh of a box of that size around the origin.
MeshRef BoxMesh(const Vec3& size);

}  // namespace vantorel::test
