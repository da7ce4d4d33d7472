// A shader file with everything it includes, as one text that still knows its lines.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace vantorel {

struct ShaderSource {
    std::string text;                // with #line directives that number the files
    std::vector<std::string> files;  // by that number

    // None when the file itself is missing; a missing include gives an error line.
    static std::optional<ShaderSource> Load(std::string_view file);

    // Puts the file's name in place of its number in a compiler's message ("0:12(3): error …").
    std::string Explain(std::string_view message) const;
};

}  // namespace vantorel
