#include "Engine/Draw.h"

#include <algorithm>

#include "Engine/Draw/DrawList.h"

namespace vantorel {

namespace {

DrawList lists[2];
int recording = 0;
bool recordingFinished = false;

DrawCall& Record(const DrawParams& params) {
    DrawList& list = lists[recording];
    DrawCall& call = list.calls.emplace_back();
    call.material = params.material;
    call.bounds = params.bounds;
    call.layer = params.layer;
    call.shadows = params.shadows;
    call.receiveShadows = params.receiveShadows;
    if (params.values && !params.values->Empty()) {
        call.values = list.valuesUsed++;
        if (call.values == static_cast<int>(list.values.size())) list.values.emplace_back();
        list.values[call.values] = *params.values;
    }
    return call;
}

}  // namespace

void Draw::Single(const DrawParams& params, const MeshRef& mesh, const Mat4& toWorld, int submesh) {
    if (!params.material || !mesh) return;
    DrawCall& call = Record(params);
    call.mesh = mesh;
    call.rows = Rows(toWorld);
    call.submesh = submesh;
}

void Draw::Instances(const DrawParams& params, const MeshRef& mesh, const GpuBufferRef& records, int count,
                     int submesh) {
    if (!params.material || !mesh || !records || count <= 0) return;
    DrawCall& call = Record(params);
    call.mesh = mesh;
    call.records = records;
    call.count = std::min(count, records->count);
    call.submesh = submesh;
}

void Draw::Quads(const DrawParams& params, const GpuBufferRef& records, int count) {
    if (!params.material || !records || count <= 0) return;
    DrawCall& call = Record(params);
    call.records = records;
    call.count = std::min(count, records->count);
}

void Draw::Finished() { recordingFinished = true; }

void Draw::Discard() {
    lists[recording].Clear();
    recordingFinished = false;
}

void Draw::Forget() {
    for (DrawList& list : lists) list.Clear();
    recordingFinished = false;
}

void DrawList::Clear() {
    calls.clear();
    valuesUsed = 0;
    for (Properties& block : values) block.Clear();  // they may hold textures
}

DrawList& DrawList::Current() { return lists[recordingFinished ? recording : 1 - recording]; }

void DrawList::NextFrame() {
    recording = 1 - recording;
    lists[recording].Clear();
    recordingFinished = false;
}

}  // namespace vantorel
