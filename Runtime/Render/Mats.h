// All materials and procedural meshes, made in code and shared under a text key: whoever asks for "trunk" gets the same
// one, and whatever it costs to make is paid once per process. A key stands for one set of arguments: later callers get
// what the first one made.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "Engine/Bounds.h"
#include "Engine/Material.h"
#include "Engine/Math.h"
#include "Engine/Mesh.h"
#include "Engine/MeshRenderer.h"
#include "Engine/Shader.h"
#include "Engine/Texture.h"
#include "Runtime/Render/Geo.h"

namespace vantorel {

class VantAssets;

struct Mats {
    inline static std::shared_ptr<const VantAssets> Assets;  // the scene's; set first thing at start-up

    static ShaderRef Find(const std::string& name);  // none, with an error line, when nobody has it

    static MaterialRef Get(const std::string& key);  // or none
    static void Put(const std::string& key, MaterialRef material);

    struct InstLook {
        float rough = 1, metal = 0;
        bool flat = false, vertexColors = false, twoSided = false;
        float glow = 0;  // as a multiple of the instance colour
        float sky = 0;   // strength of its reflection
        TextureRef texture;
    };
    struct ObjLook {
        float rough = 1, metal = 0;
        bool flat = false, vertexColors = false, twoSided = false;
        std::optional<Color> glow;
    };
    static MaterialRef Inst(const std::string& key, const InstLook& look);                     // for instance batches
    static MaterialRef Obj(const std::string& key, const Color& linear, const ObjLook& look);  // for single objects

    // `makeSmall`: the same with fewer triangles and the same channels, for where it looks small (Mesh::small).
    static MeshRef Mesh(const std::string& key, const std::function<Geo()>& make,
                        const std::function<Geo()>& makeSmall = {});
    static MeshRef UnitBox();

    // The box around a mesh's vertices as they were when first asked for, and a renderer that is culled by it.
    static Bounds RealBounds(const MeshRef& mesh);
    static void FitBounds(MeshRenderer& renderer, const MeshRef& mesh);

    static void ResetStatics();  // once per process, before anything is loaded
};

}  // namespace vantorel
