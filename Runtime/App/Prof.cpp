#include "Runtime/App/Prof.h"

#include <algorithm>
#include <chrono>

#include "Engine/Format.h"

namespace vantorel {

// The machine's own time: the game's stands still within a scripted frame.
static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void Prof::Begin() { last = Now(); }

void Prof::Mark(Section section) {
    const double now = Now();
    const float ms = static_cast<float>((now - last) * 1000);
    last = now;
    Ms[section] += (ms - Ms[section]) * 0.05f;
    Peak[section] = std::max(Peak[section], ms);
}

std::string Prof::Line() {
    std::string line;
    for (size_t i = 0; i < Names.size(); i++) line += Format("{0} {1:F2}/{2:F1}  ", Names[i], Ms[i], Peak[i]);
    return line;
}

}  // namespace vantorel
