/*
 * Draws in two passes that share one buffer. The first keeps, for each pixel, the smallest squared
 * distance to a piece, capped at the spread; the second finds which side of the outline the pixel
 * is on and turns both into a byte. The scratch buffers outlive the call to reuse their memory, so
 * calls must not overlap.
 */
#include "Engine/Text/DistanceField.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace vantorel {

// Each piece marks the pixels around it with their distance; then each row is walked through the pieces that cross it.
void DistanceField::Draw(std::span<const OutlinePiece> outline, int width, int height, float spread, uint8_t* bytes,
                         size_t rowLength) {
    static std::vector<float> squares;
    squares.assign(static_cast<size_t>(width) * static_cast<size_t>(height), spread * spread);
    for (const OutlinePiece& piece : outline) {
        Vec2 along = piece.to - piece.from;
        float length = glm::dot(along, along);
        if (length == 0) continue;
        // `length` is the squared length, so a dot product with `unit` is already the share of the
        // piece that was passed, 0 at `from` and 1 at `to`.
        Vec2 unit = along / length;
        Vec2 low = glm::min(piece.from, piece.to) - spread, high = glm::max(piece.from, piece.to) + spread;
        int left = std::max(0, static_cast<int>(low.x)), right = std::min(width, static_cast<int>(high.x) + 1);
        int bottom = std::max(0, static_cast<int>(low.y)), top = std::min(height, static_cast<int>(high.y) + 1);
        for (int y = bottom; y < top; ++y) {
            float* row = &squares[static_cast<size_t>(y) * static_cast<size_t>(width)];
            float dy = static_cast<float>(y) + 0.5f - piece.from.y;
            for (int x = left; x < right; ++x) {
                float dx = static_cast<float>(x) + 0.5f - piece.from.x;
                float t = std::clamp(dx * unit.x + dy * unit.y, 0.0f, 1.0f);
                float ox = dx - along.x * t, oy = dy - along.y * t;
                row[x] = std::min(row[x], ox * ox + oy * oy);
            }
        }
    }

    struct Crossing {
        float x;
        int turn;
    };
    static std::vector<Crossing> crossings;
    for (int y = 0; y < height; ++y) {
        float middle = static_cast<float>(y) + 0.5f;
        crossings.clear();
        for (const OutlinePiece& piece : outline) {
            // The lower end counts as on the row and the upper one doesn't, so a corner exactly at
            // `middle` isn't counted twice where the outline passes through it. Level pieces are
            // neither up nor down, which keeps the division below from being by zero.
            bool up = piece.from.y <= middle && piece.to.y > middle,
                 down = piece.to.y <= middle && piece.from.y > middle;
            if (!up && !down) continue;
            float t = (middle - piece.from.y) / (piece.to.y - piece.from.y);
            crossings.push_back({piece.from.x + (piece.to.x - piece.from.x) * t, up ? 1 : -1});
        }
        std::sort(crossings.begin(), crossings.end(), [](const Crossing& a, const Crossing& b) { return a.x < b.x; });
        const float* row = &squares[static_cast<size_t>(y) * static_cast<size_t>(width)];
        uint8_t* out = bytes + static_cast<size_t>(y) * rowLength;
        size_t next = 0;
        int winding = 0;
        for (int x = 0; x < width; ++x) {
            while (next < crossings.size() && crossings[next].x < static_cast<float>(x) + 0.5f)
                winding += crossings[next++].turn;
            float distance = std::sqrt(row[x]) / spread;
            // With a spread of 6, a pixel 3 inside gives 127.5 + 63.75 + 0.5, stored as 191; one 3
            // outside gives 64.
            out[x] = static_cast<uint8_t>(127.5f + (winding != 0 ? 127.5f : -127.5f) * distance + 0.5f);
        }
    }
}

}  // namespace vantorel
