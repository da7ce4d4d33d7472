// Finds the best ten seconds of a run. What happens scores in quarters of a second; the middle of a window counts in
// full, its ends half, so that the peak lies within and is followed by its dust.
#pragma once

#include <array>
#include <cstdint>
#include <optional>

namespace vantorel {

class ClipScore {
public:
    static constexpr int64_t BUCKET_US = 250000;
    static constexpr int WIN = 40;  // buckets in a window
    static constexpr int LAG = 4;   // the newest ones, not judged yet
    static constexpr int KEPT = 64;
    static constexpr int64_t SETTLE_US = 1500000;  // a better window may still follow within this time

    struct Window {
        int64_t from = 0, to = 0;  // microseconds
        float score = 0;
    };

    void Restart();  // nothing that comes now continues what came before; only better windows count from here on
    void Add(float score, int64_t now);
    // The best window so far, once: as soon as nothing better has followed for a while, or at once.
    std::optional<Window> Take(int64_t now, bool atOnce);

private:
    void Judge(int64_t now);

    std::array<float, KEPT> bucket{};
    std::array<int64_t, KEPT> bucketAt{};
    int buckets = 0;           // closed so far
    int64_t bucketStart = -1;  // of the open one
    float acc = 0;
    float bestScore = 0;
    std::optional<Window> pending;
    int64_t pendAt = 0;  // when it was found
};

}  // namespace vantorel
