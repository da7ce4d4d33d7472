#include "Runtime/Meta/Kit.h"

#include <algorithm>
#include <array>

#include "Engine/Format.h"

namespace vantorel {

static constexpr std::array<float, Kit::MAX + 1> CURVE = {0,     0.18f, 0.34f, 0.48f, 0.6f, 0.7f,
                                                          0.78f, 0.85f, 0.91f, 0.96f, 1.0f};

float Kit::Share(int level) { return CURVE[std::clamp(level, 0, MAX)]; }

int Kit::operator[](Stat t) const {
    switch (t) {
        case Stat::Speed:
            return speed;
        case Stat::Power:
            return power;
        case Stat::Size:
            return size;
        case Stat::Armor:
            return armor;
        case Stat::Breath:
            break;
    }
    return breath;
}

float Kit::SizeK() const {
    float spurt = size >= PERK2 ? 1.06f : size >= PERK1 ? 1.03f : 1;
    return (1 + 10 * SIZE * Share(size)) * spurt;
}

Kit Kit::Capped(int cap) const {
    int most = std::clamp(cap, 0, MAX);
    auto capped = [&](uint8_t level) { return static_cast<uint8_t>(std::min(int{level}, most)); };
    return {capped(speed), capped(power), capped(size), capped(armor), capped(breath)};
}

std::string Kit::ToString() const { return Format("{0},{1},{2},{3},{4}", speed, power, size, armor, breath); }

Kit Kit::Parse(std::string_view text) {
    Kit kit;
    for (uint8_t* level : {&kit.speed, &kit.power, &kit.size, &kit.armor, &kit.breath}) {
        size_t comma = text.find(',');
        *level = static_cast<uint8_t>(std::clamp(ParseInt(text.substr(0, comma)).value_or(0), 0, MAX));
        if (comma == text.npos) break;
        text.remove_prefix(comma + 1);
    }
    return kit;
}

}  // namespace vantorel
