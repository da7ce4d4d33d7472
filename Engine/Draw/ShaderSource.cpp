#include "Engine/Draw/ShaderSource.h"

#include <algorithm>
#include <cctype>
#include <sstream>

#include "Engine/Log.h"
#include "Engine/Resources.h"

namespace vantorel {

// Each file is taken once, where it is first included.
static bool Append(ShaderSource& source, const std::string& file) {
    if (std::find(source.files.begin(), source.files.end(), file) != source.files.end()) return true;
    std::optional<std::string> text = Resources::Text("Shaders/" + file);
    if (!text) return false;
    size_t number = source.files.size();
    source.files.push_back(file);
    source.text += "#line 1 " + std::to_string(number) + "\n";

    // Some drivers stumble over letters beyond ASCII, even in comments.
    for (char& letter : *text)
        if (static_cast<unsigned char>(letter) > 127) letter = '?';

    std::istringstream lines(*text);
    int count = 0;
    for (std::string line; std::getline(lines, line);) {
        ++count;
        if (!line.starts_with("#include")) {
            source.text += line + "\n";
            continue;
        }
        size_t from = line.find('"'), to = line.rfind('"');
        std::string included = from < to ? line.substr(from + 1, to - from - 1) : std::string();
        if (!Append(source, included))
            Log::Error("[shader] " + file + ":" + std::to_string(count) + ": no file \"" + included + "\"");
        source.text += "#line " + std::to_string(count + 1) + " " + std::to_string(number) + "\n";
    }
    return true;
}

std::optional<ShaderSource> ShaderSource::Load(std::string_view file) {
    ShaderSource source;
    if (!Append(source, std::string(file))) return std::nullopt;
    return source;
}

std::string ShaderSource::Explain(std::string_view message) const {
    std::string result;
    std::istringstream lines{std::string(message)};
    for (std::string line; std::getline(lines, line);) {
        size_t colon = line.find(':');
        bool numbered = colon != std::string::npos && colon > 0 && colon < 4 &&
                        std::all_of(line.begin(), line.begin() + colon, [](char c) { return std::isdigit(c); });
        size_t number = numbered ? std::stoul(line.substr(0, colon)) : files.size();
        if (number < files.size()) line = files[number] + line.substr(colon);
        if (!line.empty()) result += (result.empty() ? "" : "\n") + line;
    }
    return result;
}

}  // namespace vantorel
