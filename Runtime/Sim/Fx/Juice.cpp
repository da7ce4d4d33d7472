#include "Runtime/Sim/Fx/Juice.h"

#include <algorithm>

#include "Engine/Cosmetic.h"
#include "Engine/Store.h"

namespace vantorel {
namespace {

constexpr const char* KEY = "vantorel.juice";
constexpr int LAST = static_cast<int>(Juice::LEVELS.size()) - 1;

}  // namespace

int Juice::Copies() {
    float k = K();
    if (k == 1) return 1;
    float u = Cosmetic::Value();
    return k < 1 ? (u < k ? 1 : 0) : (u < k - 1 ? 2 : 1);
}

void Juice::Load() {
    if (loaded) return;
    loaded = true;
    Level = std::clamp(Store::Int(KEY, 2), 0, LAST);
}

void Juice::Set(int level) {
    loaded = true;
    Level = std::clamp(level, 0, LAST);
    Store::SetInt(KEY, Level);
}

void Juice::Reset() {
    loaded = false;
    Level = 2;
}

}  // namespace vantorel
