// One mesh and one material, drawn for many records at once: nearly everything the game shows in quantity.
//
//     auto trees = std::make_shared<InstanceBatch<InstData>>(mesh, material, 500, true, true);
//     trees->data[i].Set(p, q, s);   // write records in place …
//     trees->Mark(i);                // … say which
//     trees->count = 500;
//     trees->Draw();                 // every frame: uploads what was marked, asks for one draw
//
// A record T is made of vectors of four floats; the shader reads them as inst0, inst1 …
#pragma once

#include <algorithm>
#include <limits>
#include <memory>
#include <utility>
#include <vector>

#include "Engine/Draw.h"
#include "Runtime/Render/BatchGroup.h"
#include "Runtime/Render/DrawCenter.h"
#include "Runtime/Render/GpuBuffers.h"
#include "Runtime/Render/InstData.h"
#include "Runtime/Render/Warmup.h"

namespace vantorel {

template <class T>
class InstanceBatch {
public:
    static constexpr int stride = sizeof(T);
    static_assert(stride % 16 == 0);
    static constexpr int WHOLE_BYTES = 65536;  // buffers up to this size are uploaded from their first record on

    InstanceBatch(MeshRef mesh, MaterialRef material, int capacity, bool castShadows, bool receiveShadows)
        : data(std::max(1, capacity)),
          capacity(std::max(1, capacity)),
          material(std::move(material)),
          mesh(std::move(mesh)),
          buf_(GpuBuffers::Make(this->capacity, stride)) {
        rp_.bounds = {{0, 60, -40}, {2400, 600, 2400}};
        rp_.receiveShadows = receiveShadows;
        SetShadows(castShadows);
    }
    ~InstanceBatch() { Dispose(); }
    InstanceBatch(const InstanceBatch&) = delete;
    InstanceBatch& operator=(const InstanceBatch&) = delete;

    std::vector<T> data;  // `capacity` records; the first `count` are drawn
    int count = 0;
    int capacity;
    bool visible = true;
    int group = 0;  // BatchGroup bits
    bool shadowOnly = false;
    MaterialRef material;
    MeshRef mesh;
    int uploads = 0, draws = 0;  // since the batch was made

    void Mark(int i) {
        lo_ = std::min(lo_, i);
        hi_ = std::max(hi_, i);
    }
    void MarkAll() {
        if (count > 0) Mark(0), Mark(count - 1);
    }

    // Makes room for at least `min` records; call it before writing beyond `capacity`.
    void Grow(int min);
    // Uploads what was marked; Draw does it by itself.
    void Flush();
    void Draw();

    void SetShadows(bool cast) { rp_.shadows = cast ? ShadowMode::On : ShadowMode::Off; }
    // Culls the batch by this box, also in the endless city. Without it, it is the box of a whole campaign city.
    void SetBounds(const Bounds& bounds) {
        rp_.bounds = bounds;
        customBounds_ = true;
    }

    // Gives the buffer back early. The batch must not be drawn afterwards.
    void Dispose() {
        GpuBuffers::Release(buf_);
        buf_ = nullptr;
    }
    const GpuBufferRef& Buffer() const { return buf_; }

private:
    void Clean() {
        lo_ = std::numeric_limits<int>::max();
        hi_ = -1;
    }

    GpuBufferRef buf_;
    DrawParams rp_;
    int lo_ = std::numeric_limits<int>::max(), hi_ = -1;  // marked and not yet uploaded
    bool customBounds_ = false;
};

template <class T>
void InstanceBatch<T>::Grow(int min) {
    if (capacity >= min) return;
    capacity = std::max(min, 2 * capacity);
    data.resize(capacity);
    GpuBuffers::Release(buf_);
    buf_ = GpuBuffers::Make(capacity, stride);
    Clean();
    MarkAll();
}

template <class T>
void InstanceBatch<T>::Flush() {
    if (hi_ < lo_) return;
    if (capacity * stride <= WHOLE_BYTES) {
        lo_ = 0;
        hi_ = std::max(hi_, count - 1);
    }
    int start = std::max(0, lo_), end = std::min(hi_, capacity - 1);
    if (end >= start) {
        buf_->Write(start, end - start + 1, &data[start]);
        uploads++;
    }
    Clean();
}

template <class T>
void InstanceBatch<T>::Draw() {
    int n = count;
    if (Warmup::On && n <= 0) {  // one point that nobody sees
        data[0] = T{};
        Mark(0);
        n = 1;
    }
    Flush();
    if ((!visible && !Warmup::On) || n <= 0 || (group & BatchGroup::Hide)) return;

    DrawParams params = rp_;
    params.material = material;
    if (DrawCenter::Follow && !customBounds_) params.bounds = DrawCenter::Around(6000);
    bool castAllowed = (group & BatchGroup::NoShadow) == 0;
    if (shadowOnly && !castAllowed) return;
    if (shadowOnly) params.shadows = ShadowMode::Only;
    if (!castAllowed) params.shadows = ShadowMode::Off;
    vantorel::Draw::Instances(params, mesh, buf_, n);
    draws++;
}

}  // namespace vantorel
