#include "Runtime/App/Track.h"

namespace vantorel {

float Track::Eval(float time, std::span<const Key> keys) {
    if (keys.front().t >= time) return keys.front().v;
    for (size_t i = 1; i < keys.size(); i++) {
        const Key &from = keys[i - 1], &to = keys[i];
        if (to.t <= time) continue;
        float f = (time - from.t) / (to.t - from.t);
        if (to.e) f = to.e(f);
        return (to.v - from.v) * f + from.v;
    }
    return keys.back().v;
}

}  // namespace vantorel
