#include "Engine/Shader.h"

#include <map>
#include <sstream>

#include "Engine/Draw/Keywords.h"
#include "Engine/Draw/ShaderSource.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Texture.h"

namespace vantorel {

static void ReadPragma(std::istringstream& line, const ShaderSource& source, Shader& shader) {
    std::string word;
    line >> word;
    if (word == "queue") {
        line >> shader.queue;
    } else if (word == "keywords") {
        while (line >> word) {
            shader.keywords.push_back(word);
            shader.keywordBits |= Keywords::Bit(word);
        }
    } else if (word == "cutout") {
        shader.cutout = true;
    } else if (word == "property") {
        std::string name, text;
        line >> name;
        Vec4 value(0);
        int count = 0;
        while (count < 4 && line >> text) {
            if (text == "white" || text == "black") {
                shader.defaults.Set(name, text == "white" ? Texture::White() : Texture::Black());
                return;
            }
            value[count++] = ParseFloat(text).value_or(0);
        }
        if (count == 0) Log::Error("[shader] " + source.files[0] + ": no value for " + name);
        shader.defaults.Set(name, value);
    }
}

ShaderRef Shader::Find(std::string_view name) {
    static std::map<std::string, ShaderRef, std::less<>> known;
    auto found = known.find(name);
    if (found != known.end()) return found->second;

    std::string file(name.substr(name.rfind('/') + 1));
    std::optional<ShaderSource> source = ShaderSource::Load(file + ".glsl");
    if (!source) {
        Log::Error("Missing shader " + std::string(name));
        return known.emplace(name, nullptr).first->second;
    }
    auto shader = std::make_shared<Shader>();
    shader->name = name;
    shader->file = file + ".glsl";
    shader->serial = static_cast<int>(known.size()) + 1;
    std::istringstream lines(source->text);
    for (std::string line; std::getline(lines, line);) {
        std::istringstream words(line);
        std::string first;
        if (words >> first && first == "#pragma") ReadPragma(words, *source, *shader);
    }
    known.emplace(name, shader);
    return shader;
}

}  // namespace vantorel
