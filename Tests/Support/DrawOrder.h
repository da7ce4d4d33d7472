// Finds expressions in which the compiler may choose the order of two random draws. C++ leaves it open in which order
// arguments and operands are evaluated; only &&, ||, ?: and the commas of a braced list or of declarations fix it.
#pragma once

#include <string>
#include <vector>

namespace vantorel::test {

struct SourceFile {
    std::string name, text;
};

// One line "file:line: first, second" for each pair. A draw is a call of R, or of a function or lambda that draws,
// in any of the files; a name counts when everything of that name draws.
std::vector<std::string> FindUnorderedDraws(const std::vector<SourceFile>& files);

}  // namespace vantorel::test
