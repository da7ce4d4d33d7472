#include "Runtime/App/Prof.h"

#include <algorithm>

#include "Engine/Clock.h"
#include "Engine/Format.h"

namespace vantorel {

void Prof::Begin() { last = Clock::Real(); }

void Prof::Mark(int section) {
    const double now = Clock::Real();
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
