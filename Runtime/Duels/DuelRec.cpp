#include "Runtime/Duels/DuelRec.h"

#include <algorithm>

namespace vantorel {

DuelRec::AddOnEv DuelRec::AddOnEv::Volley(float tr, const std::vector<Vec3>& to) {
    AddOnEv ev = {.tr = tr, .kind = VOLLEY, .n = static_cast<uint8_t>(std::min<size_t>(to.size(), 4))};
    Vec3* points[] = {&ev.a, &ev.b, &ev.c, &ev.d};
    for (int i = 0; i < ev.n; i++) *points[i] = to[i];
    return ev;
}

void DuelRec::AddOnEv::Targets(std::vector<Vec3>& into) const {
    const Vec3* points[] = {&a, &b, &c, &d};
    for (int i = 0; i < std::min<int>(n, 4); i++) into.push_back(*points[i]);
}

// The last sample whose time isn't later, or the first.
static int LastNotAfter(const std::vector<DuelRec::Key>& keys, float DuelRec::Key::*time, float t) {
    auto after = std::upper_bound(keys.begin(), keys.end(), t,
                                  [=](float value, const DuelRec::Key& key) { return value < key.*time; });
    return std::max(0, static_cast<int>(after - keys.begin()) - 1);
}

int DuelRec::KeyAt(float tr) const { return keys.empty() ? -1 : LastNotAfter(keys, &Key::tr, tr); }

float DuelRec::ScoreAt(float gt) const {
    if (keys.empty()) return 0;
    if (gt <= keys.front().gt) return keys.front().damage;
    if (gt >= keys.back().gt) return keys.back().damage;
    int at = LastNotAfter(keys, &Key::gt, gt);
    const Key &a = keys[at], &b = keys[std::min(at + 1, static_cast<int>(keys.size()) - 1)];
    float t = a.gt >= b.gt ? 0 : std::clamp((gt - a.gt) / (b.gt - a.gt), 0.0f, 1.0f);
    return a.damage + (b.damage - a.damage) * t;
}

}  // namespace vantorel
