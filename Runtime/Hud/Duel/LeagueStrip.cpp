#include "Runtime/Hud/Duel/LeagueStrip.h"

#include <algorithm>
#include <string>

#include "Runtime/Duels/Duel.h"

namespace vantorel {

static constexpr float GAP = 3;

LeagueStrip::Strip LeagueStrip::Build(Rect& parent, Vec2 pos, float w, float h, bool crownRight) {
    using K = HudKit;
    Strip s{.sw = (w - GAP * (LEAGUES - 1)) / LEAGUES, .h = h};
    s.root = &Rect::Make("ladder", parent).Place(K::TL, K::TL, pos, {w, h});
    const Vec2 left(0, 0.5f);
    for (int k = 0; k < LEAGUES; ++k) {
        Rect& segment = Rect::Make("league " + std::to_string(k), *s.root);
        segment.Place(left, left, {(s.sw + GAP) * static_cast<float>(k), 0}, {s.sw, h});
        s.seg[k] = &K::Img(segment, K::white, K::Fade(K::Ink, 0.16f));
        s.fill[k] = &Rect::Make("fill", segment).Place(left, left, {0, 0}, {0, h});
        K::Img(*s.fill[k], K::white, K::Breath);
    }
    const float crown = 1.6f * h + 7;
    K::Icon(*s.root, K::Ic::Crown, crown, K::Breath, {1, 0.5f},
            crownRight ? Vec2(crown / 2 + GAP, 0) : Vec2(-s.sw / 2, (h + crown) / 2 + 1));
    return s;
}

void LeagueStrip::Set(const Strip& s, int league, float frac, std::optional<Color> here) {
    using K = HudKit;
    for (int k = 0; k < LEAGUES; ++k) {
        const bool top = k == LEAGUES - 1;
        const float part = k < league || (k == league && top) ? 1 : k == league ? std::clamp(frac, 0.0f, 1.0f) : 0;
        s.fill[k]->size.x = part * s.sw;
        s.fill[k]->graphic->color = k == league ? here.value_or(K::Breath) : K::Breath;
        s.seg[k]->color = top && part < 1 ? K::Fade(K::Breath, 0.32f) : K::Fade(K::Ink, 0.16f);
    }
}

float LeagueStrip::Fraction(int rp, int league) {
    if (league + 1 >= LEAGUES) return 1;
    const int from = Duel::LeagueRP(league), to = Duel::LeagueRP(league + 1);
    return std::clamp(static_cast<float>(rp - from) / static_cast<float>(std::max(1, to - from)), 0.0f, 1.0f);
}

}  // namespace vantorel
