// The water around a canal village: its island, and salt marsh out in the lagoon.
#include <cmath>
#include <memory>

#include "Runtime/App/M3.h"
#include "Runtime/App/Noise.h"
#include "Runtime/App/R.h"
#include "Runtime/City/City.h"

namespace vantorel {

// The island of a canal village: a disc of land under the green, strips of land along the lanes that taper
// toward the edges, an islet under everything that was built, and marsh in the lagoon around it.
void City::VillageWater() {
    water = std::make_shared<WaterMap>();
    water->island = true;
    Vec3 green(greens[0].x, 0, greens[0].y);
    auto fromGreen = [green](const Vec3& p) { return M3::GroundDistance(p, green); };
    float width = def.canals->width;
    isle = {green.x, green.z, 100};
    water->landDiscs.push_back({green.x, green.z, 62});
    for (const Lane& lane : lanes) {
        for (size_t i = 0; i < lane.pts.size(); i += 2) {
            const Vec3& p = lane.pts[i];
            float dist = fromGreen(p);
            if (dist < 120) {
                float ragged = 6 * Noise::Perlin(p.x * 0.03f + 3.1f, p.z * 0.03f);
                water->landDiscs.push_back({p.x, p.z, 40 - 24 * M3::Clamp(dist / 120, 0, 1) + ragged});
            } else if (!lane.canal) {
                water->landDiscs.push_back({p.x, p.z, 5.5f});
            }
        }
    }
    float clear = greens[0].z + 6.5f + 4.25f + width / 2 + 1;  // canals end short of the ring lane
    for (const Lane& lane : lanes) {
        if (!lane.canal) continue;
        for (size_t i = 1; i < lane.pts.size(); i++) {
            const Vec3 &a = lane.pts[i - 1], &b = lane.pts[i];
            if (fromGreen(b) < clear) continue;
            const Vec3& start = fromGreen(a) < clear ? b : a;
            water->canalSegs.push_back({{start.x, start.z}, {b.x, b.z}, width / 2});
        }
        const Vec3& last = lane.pts.back();
        Vec3 sea = last + Normalized(last - lane.pts[lane.pts.size() - 2]) * 45.0f;
        water->canalSegs.push_back({{last.x, last.z}, {sea.x, sea.z}, width / 2});
    }
    for (const auto& b : buildings)
        if (!b->via) water->islets.push_back({b->x, b->z, b->w / 2 + 5, b->d / 2 + 5});
    for (const Field& f : fields) water->islets.push_back({f.cx, f.cz, f.w / 2 + 3, f.d / 2 + 3});
    water->Bake();
    Barene(green.x, green.z, 130);
    water->Bake();
}

// Clusters of marsh: a disc of land in open water with two smaller ones at its side.
void City::Barene(float cx, float cz, float clear) {
    for (int i = 0; i < 34; i++) {
        float a = R::Value();
        float b = R::Value();
        float c = R::Value();
        float x = -230 + 460 * a, z = -230 + 370 * b, r = 5 + 10 * c;
        if (M3::Hypot(x - cx, z - cz) < r + clear || water->Shore(x, z) < r + 4) continue;
        water->landDiscs.push_back({x, z, r});
        for (int side = 0; side < 2; side++) {
            float angle = M3::TAU * R::Value();
            float distance = r * (0.6f + 0.5f * R::Value());
            float size = r * (0.4f + 0.35f * R::Value());
            water->landDiscs.push_back({x + std::cos(angle) * distance, z + std::sin(angle) * distance, size});
        }
    }
}

}  // namespace vantorel
