#include "Runtime/Render/Mats.h"

#include <map>
#include <unordered_map>

#include "Runtime/Render/Shapes.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Render/VantAssets.h"

namespace vantorel {

static std::unordered_map<std::string, MaterialRef> cache;
static std::unordered_map<std::string, MeshRef> meshCache;
static std::map<std::weak_ptr<Mesh>, Bounds, std::owner_less<>> fitted;

ShaderRef Mats::Find(const std::string& name) {
    if (Assets)
        if (ShaderRef shader = Assets->Get(name)) return shader;
    return Shader::Find(name);
}

MaterialRef Mats::Get(const std::string& key) {
    auto found = cache.find(key);
    return found == cache.end() ? nullptr : found->second;
}

void Mats::Put(const std::string& key, MaterialRef material) { cache[key] = std::move(material); }

MaterialRef Mats::Inst(const std::string& key, const InstLook& look) {
    if (MaterialRef made = Get(key)) return made;
    MaterialRef m = Material::Make(Find("Vantorel/Inst"), key);
    m->Set("_Rough", look.rough);
    m->Set("_Metal", look.metal);
    m->Set("_Emis", look.glow);
    m->Set("_Env", look.sky);
    m->Set("_Cull", look.twoSided ? 0.0f : 2.0f);
    if (look.texture) m->Set("_MainTex", look.texture);
    m->Set("_Flat", look.flat ? 1.0f : 0.0f);
    m->Set("_VColor", look.vertexColors ? 1.0f : 0.0f);
    m->Keyword("_TEX", look.texture != nullptr);
    Put(key, m);
    return m;
}

MaterialRef Mats::Obj(const std::string& key, const Color& linear, const ObjLook& look) {
    if (MaterialRef made = Get(key)) return made;
    MaterialRef m = Material::Make(Find("Vantorel/Obj"), key);
    m->Set("_Color", Vec4(linear));
    m->Set("_Rough", look.rough);
    m->Set("_Metal", look.metal);
    m->Set("_Emis", Vec4(look.glow.value_or(Color(0, 0, 0, 1))));
    m->Set("_Cull", look.twoSided ? 0.0f : 2.0f);
    m->Set("_Flat", look.flat ? 1.0f : 0.0f);
    m->Set("_VColor", look.vertexColors ? 1.0f : 0.0f);
    Put(key, m);
    return m;
}

MeshRef Mats::Mesh(const std::string& key, const std::function<Geo()>& make, const std::function<Geo()>& makeSmall) {
    MeshRef& mesh = meshCache[key];
    if (mesh) return mesh;
    mesh = make().ToMesh(key);
    if (makeSmall) mesh->small = makeSmall().ToMesh(key + "-small");
    return mesh;
}

MeshRef Mats::UnitBox() {
    return Mesh("box", [] { return Shapes::Box(1, 1, 1); });
}

Bounds Mats::RealBounds(const MeshRef& mesh) {
    auto [entry, isNew] = fitted.try_emplace(mesh);
    if (isNew) entry->second = Bounds::Around(mesh->Positions());
    return entry->second;
}

void Mats::FitBounds(MeshRenderer& renderer, const MeshRef& mesh) {
    if (mesh) renderer.localBounds = RealBounds(mesh);
}

void Mats::ResetStatics() {
    cache.clear();
    meshCache.clear();
    Assets = nullptr;
    Tod::ResetStatics();
}

}  // namespace vantorel
