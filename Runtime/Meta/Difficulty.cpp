#include "Runtime/Meta/Difficulty.h"

#include <algorithm>
#include <optional>

#include "Engine/Store.h"
#include "Runtime/City/CityDef.h"

namespace vantorel {

static std::optional<float> beforeLoss;

static bool Adaptive(const CityDef& city) { return !city.endless && !city.duel && city.day < 0 && city.slot > 2; }

float Difficulty::Dial() { return std::clamp(Store::Float(KEY, 1), MIN, MAX); }

void Difficulty::SetDial(float value) {
    Store::SetFloat(KEY, std::clamp(value, MIN, MAX));
    Store::Save();
}

float Difficulty::Scale(const CityDef& city) { return Adaptive(city) ? Dial() : 1; }

void Difficulty::Lost(const CityDef& city, float progress) {
    if (!Adaptive(city)) return;
    beforeLoss = Dial();
    SetDial(Dial() * (0.85f + 0.1f * std::clamp(progress, 0.0f, 1.0f)));
}

void Difficulty::Revived(const CityDef& city) {
    if (!Adaptive(city) || !beforeLoss) return;
    SetDial(*beforeLoss);
    beforeLoss.reset();
}

void Difficulty::Won(const CityDef& city, float health, bool revived) {
    if (!Adaptive(city)) return;
    beforeLoss.reset();
    SetDial(Dial() * (revived ? 0.97f : std::clamp(1 + 0.1f * (health - 0.35f), 0.98f, 1.065f)));
}

}  // namespace vantorel
