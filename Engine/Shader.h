// A shader file under Assets/Shaders. Finding one reads its header (queue, default values, keywords); it is compiled
// by the renderer, once for each set of keywords, on first use. How such a file is written stands in
// Assets/Shaders/Common.glsl.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/Properties.h"

namespace vantorel {

class Shader;
using ShaderRef = std::shared_ptr<const Shader>;

class Shader {
public:
    // By its name in materials: "Vantorel/Inst" lies in Inst.glsl. None, and one error line for each name, when there
    // is no such file.
    static ShaderRef Find(std::string_view name);

    std::string name;
    std::string file;
    int queue = 2000;
    Properties defaults;
    std::vector<std::string> keywords;  // the ones that the file knows; others make no variant
    uint64_t keywordBits = 0;           // the same as bits of a material's set
    bool cutout = false;                // has holes: its fragment stage runs for shadows too
    int serial = 0;                     // order of first use, for sorting
};

}  // namespace vantorel
