#include "Runtime/CityRender/TreeLod.h"

#include <algorithm>

namespace vantorel {

TreeLod::TreeLod(MeshRef nearMesh, MeshRef farMesh, MaterialRef material, int count)
    : near(std::make_shared<Batch>(nearMesh, material, count, true, true)),
      far(std::make_shared<Batch>(farMesh, material, count, true, true)),
      nearShadow(std::make_shared<Batch>(farMesh, material, count, true, true)),
      n(count),
      full(std::max(1, count)),
      at(full.size()),
      isNear(full.size()),
      slot(full.size()) {
    nearShadow->shadowOnly = true;
    for (Batch* batch : {near.get(), far.get(), nearShadow.get()}) batch->group = BatchGroup::Trees;
    far->count = n;
}

Vec3 TreeLod::EyeNow() {
    if (Eye) return *Eye;
    return CameraEye ? CameraEye().value_or(Vec3(0)) : Vec3(0);
}

void TreeLod::Set(int i, const InstData& d, const Vec3& position) {
    full[i] = d;
    at[i] = position;
    auto write = [&](Batch& batch, int place) {
        batch.data[place] = d;
        batch.Mark(place);
    };
    if (isNear[i]) {
        write(*near, slot[i]);
        write(*nearShadow, slot[i]);
    } else {
        write(*far, i);
    }
}

void TreeLod::Update(const Vec3& eye) {
    bool changed = false;
    for (int i = 0; i < n; i++) {
        Vec3 away = at[i] - eye;
        float limit = isNear[i] ? NEAR + GAP : NEAR, d2 = glm::dot(away, away);
        if (isNear[i] ? d2 <= limit * limit : d2 >= limit * limit) continue;
        isNear[i] = !isNear[i];
        far->data[i] = full[i];
        if (isNear[i]) far->data[i].Hide();
        far->Mark(i);
        changed = true;
    }
    if (!changed) return;

    int count = 0;
    for (int i = 0; i < n; i++) {
        if (!isNear[i]) continue;
        slot[i] = count;
        near->data[count] = nearShadow->data[count] = full[i];
        count++;
    }
    near->count = nearShadow->count = count;
    near->MarkAll();
    nearShadow->MarkAll();
}

void TreeLod::Draw() {
    near->SetShadows(!CheapShadows);
    near->Draw();
    far->Draw();
    if (CheapShadows) nearShadow->Draw();
}

void TreeLod::SetBounds(const Bounds& bounds) {
    for (Batch* batch : {near.get(), far.get(), nearShadow.get()}) batch->SetBounds(bounds);
}

void TreeLod::Dispose() {
    for (Batch* batch : {near.get(), far.get(), nearShadow.get()}) batch->Dispose();
}

}  // namespace vantorel
