#include "Runtime/Clips/ClipScore.h"

#include <utility>

namespace vantorel {

static float Weight(int i) { return i < 6 ? 0.5f : i < 34 ? 1.0f : 0.6f; }

void ClipScore::Restart() {
    buckets = 0;
    bucketStart = -1;
    acc = 0;
    pending.reset();
}

void ClipScore::Add(float score, int64_t now) {
    acc += score;
    if (bucketStart < 0) bucketStart = now;
    while (now - bucketStart >= BUCKET_US) {
        bucket[buckets % KEPT] = std::exchange(acc, 0.0f);
        bucketAt[buckets % KEPT] = bucketStart;
        ++buckets;
        bucketStart += BUCKET_US;
        Judge(now);
    }
}

void ClipScore::Judge(int64_t now) {
    const int first = buckets - WIN - LAG;
    if (first < 0) return;
    float score = 0;
    for (int i = 0; i < WIN; ++i) score += bucket[(first + i) % KEPT] * Weight(i);
    if (score <= bestScore * 1.02f + 0.5f) return;
    bestScore = score;
    const int64_t from = bucketAt[first % KEPT];
    pending = {from, from + WIN * BUCKET_US, score};
    pendAt = now;
}

std::optional<ClipScore::Window> ClipScore::Take(int64_t now, bool atOnce) {
    if (!pending || (!atOnce && now - pendAt < SETTLE_US)) return {};
    return std::exchange(pending, std::nullopt);
}

}  // namespace vantorel
