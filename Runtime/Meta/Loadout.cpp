#include "Runtime/Meta/Loadout.h"

#include <algorithm>

#include "Engine/Format.h"

namespace vantorel {

int Loadout::Of(AddOn a) const {
    for (int slot = 0; slot < SLOTS; slot++)
        if (Kind(slot) == static_cast<int>(a)) return Level(slot);
    return 0;
}

Loadout Loadout::Capped(int cap) const {
    auto capped = [&](uint8_t level) { return static_cast<uint8_t>(std::clamp(cap, 0, int{level})); };
    return {k0, capped(l0), k1, capped(l1)};
}

std::string Loadout::ToString() const { return Format("{0}:{1},{2}:{3}", Kind(0), l0, Kind(1), l1); }

// "2:4" into a slot's kind and level; both stay 0 where it isn't two numbers and a known add-on.
static void ParseSlot(std::string_view piece, uint8_t& kind, uint8_t& level) {
    size_t colon = piece.find(':');
    if (colon == piece.npos) return;
    std::optional<int> k = ParseInt(piece.substr(0, colon));
    std::optional<int> l = ParseInt(piece.substr(colon + 1));
    if (!k || !l || *k < 0 || *k > static_cast<int>(AddOn::ArmRocket) || *l <= 0) return;
    kind = static_cast<uint8_t>(*k + 1);
    level = static_cast<uint8_t>(std::min(*l, 10));
}

Loadout Loadout::Parse(std::string_view text) {
    Loadout result;
    size_t comma = text.find(',');
    ParseSlot(text.substr(0, comma), result.k0, result.l0);
    if (comma != text.npos) {
        std::string_view rest = text.substr(comma + 1);
        ParseSlot(rest.substr(0, rest.find(',')), result.k1, result.l1);
    }
    return result;
}

}  // namespace vantorel
