// The roofs that give each region its face: ridges and chimneys, domes and battlements, red hips, neon signs.
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/CityTile.h"
#include "Runtime/Sim/Decos/DecoWork.h"
#include "Runtime/Sim/Decos/RoofTops.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Fx/PSys.h"
#include "Runtime/Sim/Sim.h"
#include "Runtime/Sim/Wreck/Wreck.h"

namespace vantorel {

namespace {

constexpr std::array<std::string_view, 3> TILES = {"#8a3b2a", "#6e3b2c", "#5d6470"};
constexpr std::array<std::string_view, 5> DOMES = {"#f1ece2", "#e9e2d4", "#d9c7a4", "#c9794a", "#e3d3b4"};
const Color WHITE = {1, 1, 1, 1};

using Paint = std::optional<Color>;
using Chunks = std::vector<Chunk*>;

// The roofs of one building. Places are the world's.
class Roofer {
public:
    Roofer(Sim& sim, const Building& b, const CityTheme* theme, DecoState::DecoLists& recs, int& signs)
        : sim_(sim),
          b_(b),
          theme_(theme),
          recs_(recs),
          signs_(signs),
          tops_(b),
          roof_(tops_.highest),
          y_(static_cast<float>(tops_.level + 1) * W::CH),
          longer_(std::max(b.w, b.d)),
          shorter_(std::min(b.w, b.d)),
          alongX_(b.w >= b.d) {}

    void Build() {
        if (roof_.empty()) return;
        const bool mountain = theme_ && theme_->pitched && (b_.fam == Fam::Chalet || b_.fam == Fam::Stone);
        if (tops_.Flat() && b_.pitched && !mountain) {
            const Color tiles =
                theme_ && !theme_->roofTiles.empty() ? Col::Hex(R::Pick(theme_->roofTiles)) : Col::Hex(R::Pick(TILES));
            Pitch({longer_ + 1.2f, 0.45f * shorter_, shorter_ + 1.6f}, tiles);
        }
        if (!theme_) return;
        if (theme_->domes && b_.fam == Fam::Adobe) {
            if (IsBazaar()) return Bazaar();
            Desert();
        }
        if (mountain && tops_.Flat()) Mountain();
        if (theme_->hips && b_.fam >= Fam::Palazzo) {
            Lagoon();
        } else if (theme_->neon && b_.levels >= 3 && (b_.fam == Fam::Neon || R::Chance(0.4f))) {
            Signs();
        }
    }

private:
    DecoRec& Add(Chunk* host, DK kind, const Vec3& at, const Vec3& size, float yaw = 0, const Paint& col = {},
                 const Chunks& span = {}) {
        auto d = std::make_shared<DecoRec>();
        d->c = host;
        d->kind = kind;
        d->L = TRS(at - host->home, M3::EulerYXZ(0, yaw, 0), size);
        if (col) d->col = *col, d->hasCol = true;
        if (span.size() > 1) d->span = span;
        return *recs_[static_cast<int>(kind)].emplace_back(std::move(d));
    }
    Chunk* Nearest(float x, float z) const {
        return *std::ranges::min_element(roof_, {}, [&](const Chunk* c) {
            const float dx = c->home.x - x, dz = c->home.z - z;
            return dx * dx + dz * dz;
        });
    }
    Chunks Under(float x, float z, float radius) const {
        Chunks under;
        std::ranges::copy_if(roof_, std::back_inserter(under), [&](const Chunk* c) {
            return std::abs(c->home.x - x) < c->hx + radius && std::abs(c->home.z - z) < c->hz + radius;
        });
        return under;
    }
    void Pitch(const Vec3& size, const Color& tiles) {
        Add(Nearest(b_.x, b_.z), DK::pitch, {b_.x, y_, b_.z}, size, alongX_ ? 0 : M3::PI / 2, tiles, roof_);
    }
    Color Tiles(std::string_view otherwise) const {
        return theme_->roofTiles.empty() ? Col::Hex(otherwise) : Col::Hex(R::Pick(theme_->roofTiles));
    }

    // --- Desert -----------------------------------------------------------------------------------------------------

    bool IsBazaar() const {
        const std::vector<Building*>& bazaars = b_.tile ? b_.tile->bazaars : sim_.city.bazaars;
        return std::ranges::find(bazaars, &b_) != bazaars.end();
    }

    void Dome(float x, float z, float radius, float wall, const Vec3& drum, float height, const Color& col) {
        Chunk* host = Nearest(x, z);
        const Chunks span = Under(x, z, radius);
        Add(host, DK::drum, {x, y_, z}, drum, 0, {}, span);
        Add(host, DK::dome, {x, y_ + wall, z}, {radius, height, radius}, 0, col, span);
    }

    void Bazaar() {
        static const Color LIME = Col::Hex("#eadcc0");
        const int n = std::max(2, static_cast<int>(std::floor(longer_ / 7)));
        const float radius = std::min(0.3f * shorter_, 2.9f);
        for (int i = 0; i < n; i++) {
            const float at = longer_ * (static_cast<float>(i) + 0.5f) / static_cast<float>(n) - longer_ / 2;
            Dome(b_.x + (alongX_ ? at : 0), b_.z + (alongX_ ? 0 : at), radius, 0.55f,
                 {1.04f * radius, 0.55f, 1.04f * radius}, 0.72f * radius, LIME);
        }
    }

    void Desert() {
        if (R::Chance(0.5f))
            for (Chunk* c : tops_.all) Battlements(c);
        if (tops_.level >= 1 && b_.shape != Shape::Court && R::Chance(0.35f)) WindTower();
        if (tops_.Flat() && b_.shape != Shape::Court && R::Chance(0.2f) && shorter_ > 7) {
            const float k = R::Range(0.18f, 0.28f);
            const float fx = R::Range(-0.2f, 0.2f);
            const float fz = R::Range(-0.2f, 0.2f);
            const float radius = shorter_ * k;
            Dome(b_.x + fx * b_.w, b_.z + fz * b_.d, radius, 0.7f, {1.03f * radius, 0.7f, 1.03f * radius},
                 0.75f * radius, Col::Hex(R::Pick(DOMES)));
        }
    }

    void Battlements(Chunk* c) {
        const float y = static_cast<float>(c->lvl + 1) * W::CH + 1.46f;  // on the parapet
        for (int side = 0; side < 4; side++) {
            const bool alongZ = side < 2;
            const int step = side & 1 ? 1 : -1;
            if (b_.At(c->ix + (alongZ ? step : 0), c->iz + (alongZ ? 0 : step), c->lvl)) continue;
            const float length = 2 * (alongZ ? c->hz : c->hx);
            const float across = ((alongZ ? c->hx : c->hz) - 0.3f) * static_cast<float>(step);
            const int n = std::max(2, M3::RoundEven(length / 2.1f));
            for (int j = 0; j < n; j++) {
                const float along = length * (static_cast<float>(j) + 0.5f) / static_cast<float>(n) - length / 2;
                Add(c, DK::merlon, {c->home.x + (alongZ ? across : along), y, c->home.z + (alongZ ? along : across)},
                    alongZ ? Vec3(0.6f, 1.15f, 1.05f) : Vec3(1.05f, 1.15f, 0.6f));
            }
        }
    }

    // On the corner farthest from the middle.
    void WindTower() {
        static const Color SLITS = Col::Hex("#3a2e24");
        Chunk* c = *std::ranges::max_element(roof_, {}, [&](const Chunk* roof) {
            return std::abs(roof->home.x - b_.x) + std::abs(roof->home.z - b_.z);
        });
        const auto outer = [](float home, float middle, float half) {
            return home + (home - middle + 0.001f >= 0 ? half - 1.3f : 1.3f - half);
        };
        const float x = outer(c->home.x, b_.x, c->hx), z = outer(c->home.z, b_.z, c->hz);
        Add(c, DK::chimney, {x, y_ + 2.2f, z}, {2.4f, 4.4f, 2.4f}, 0, Col::Lerp(b_.color, WHITE, 0.25f));
        Add(c, DK::merlon, {x, y_ + 4.55f, z}, {2.9f, 0.3f, 2.9f}, 0, Col::Lerp(b_.color, WHITE, 0.4f));
        for (int side = 0; side < 4; side++) {
            const float out = side & 1 ? 1.22f : -1.22f;
            for (float along : {-0.55f, 0.55f})
                if (side < 2) {
                    Add(c, DK::merlon, {x + out, y_ + 3.3f, z + along}, {0.12f, 1.7f, 0.45f}, 0, SLITS);
                } else {
                    Add(c, DK::merlon, {x + along, y_ + 3.3f, z + out}, {0.45f, 1.7f, 0.12f}, 0, SLITS);
                }
        }
    }

    // --- Mountains --------------------------------------------------------------------------------------------------

    void Mountain() {
        const float height = shorter_ * (b_.fam == Fam::Stone ? 0.42f : 0.5f);
        Pitch({longer_ + 1.2f, height, shorter_ + 1.6f}, Tiles("#8a3b2a"));
        if (!theme_->chimneys || !R::Chance(0.75f)) return;
        const float along = 0.6f * R::Value() - 0.3f;
        const float across = 0.36f * R::Value() - 0.18f;
        const float x = b_.x + (alongX_ ? along : across) * b_.w, z = b_.z + (alongX_ ? across : along) * b_.d;
        Chunk* c = Nearest(x, z);
        Add(c, DK::chimney, {x, y_ + 0.55f * height, z}, {1.3f, 0.9f * height + 1.6f, 1.3f});
        sim_.decos.chimneys.emplace_back(Vec3(x, y_ + height + 1.4f, z), c);
    }

    // --- Lagoon -----------------------------------------------------------------------------------------------------

    void Lagoon() {
        const Color tiles = Tiles("#b5563d");
        if (b_.fam == Fam::Kiln && tops_.Flat()) return Kiln(tiles);
        if (b_.shape != Shape::None || !tops_.Flat()) return Hips(tiles);

        const float height = 0.26f * shorter_;
        Add(Nearest(b_.x, b_.z), DK::hip, {b_.x, y_, b_.z}, {b_.w + 0.9f, height, b_.d + 0.9f}, 0, tiles, roof_);
        for (int i = 0; i < (shorter_ > 9 ? 2 : 1); i++) {
            const float x = b_.x + (0.68f * R::Value() - 0.34f) * b_.w;
            const float z = b_.z + (0.68f * R::Value() - 0.34f) * b_.d;
            Stack(x, z, 0.6f * height + 1.6f);
        }
        if (R::Chance(0.16f) && shorter_ > 7) Terrace(y_ + height + 0.5f);
    }

    void Kiln(const Color& tiles) {
        static const Color BRICK = Col::Hex("#a85a44"), RIM = Col::Hex("#8a4a38");
        Pitch({longer_ + 1, 0.3f * shorter_, shorter_ + 1.2f}, tiles);
        if (!R::Chance(0.75f)) return;
        Chunk* c = R::Pick(roof_);
        const float h = 9 + 5 * R::Value();
        const float x = c->home.x, z = c->home.z;
        Add(c, DK::chimney, {x, y_ + h / 2, z}, {1.9f, h, 1.9f}, 0, BRICK);
        Add(c, DK::ledge, {x, y_ + h, z}, {2.4f, 0.5f, 2.4f}, 0, RIM);
        sim_.decos.chimneys.emplace_back(Vec3(x, y_ + h + 0.7f, z), c);
    }

    // One over each run of cells that lie under the open sky, row by row.
    void Hips(const Color& tiles) {
        const float cw = b_.w / static_cast<float>(b_.nx), cd = b_.d / static_cast<float>(b_.nz);
        const float x0 = b_.x - b_.w / 2, z0 = b_.z - b_.d / 2;
        for (int r = 0; r < b_.nz; r++) {
            const float z = z0 + cd * (static_cast<float>(r) + 0.5f);
            const auto covered = [&](int i) {
                const float x = x0 + cw * (static_cast<float>(i) + 0.5f);
                return i < b_.nx && std::ranges::any_of(roof_, [&](const Chunk* c) {
                           return std::abs(c->home.x - x) < cw / 2 && std::abs(c->home.z - z) < cd / 2;
                       });
            };
            for (int i = 0; i < b_.nx; i++) {
                const int from = i;
                while (covered(i)) i++;
                if (i == from) continue;
                const float length = cw * static_cast<float>(i - from);
                const float x = x0 + cw * static_cast<float>(from) + length / 2;
                Add(Nearest(x, z), DK::hip, {x, y_, z}, {length + 0.7f, 0.3f * std::min(length, cd), cd + 0.7f}, 0,
                    tiles, Under(x, z, std::max(length, cd) / 2 - 0.5f));
            }
        }
        const Chunk* c = R::Pick(roof_);
        const float x = c->home.x + (0.6f * R::Value() - 0.3f) * c->hx;
        const float z = c->home.z + (0.6f * R::Value() - 0.3f) * c->hz;
        Stack(x, z, 2.4f);
    }

    void Stack(float x, float z, float h) {
        static const Color BRICK = Col::Hex("#b9705a"), POT = Col::Hex("#c98a70"), LID = Col::Hex("#ddd5c8");
        Chunk* c = Nearest(x, z);
        Add(c, DK::chimney, {x, y_ + h / 2, z}, {0.6f, h, 0.6f}, 0, BRICK);
        Add(c, DK::drum, {x, y_ + h, z}, {0.5f, 0.8f, 0.5f}, 0, POT);
        Add(c, DK::cap, {x, y_ + h + 0.8f, z}, {0.56f, 0.3f, 0.56f}, 0, LID);
    }

    void Terrace(float floor) {
        static const Color WOOD = Col::Hex("#7a5a3c");
        const float x = b_.x + (0.3f * R::Value() - 0.15f) * b_.w;
        const float z = b_.z + (0.3f * R::Value() - 0.15f) * b_.d;
        Chunk* c = Nearest(x, z);
        const auto add = [&](DK kind, float dx, float y, float dz, const Vec3& size) {
            Add(c, kind, {x + dx, y, z + dz}, size, 0, WOOD);
        };
        add(DK::ledge, 0, floor, 0, {4.2f, 0.18f, 3.4f});
        for (float dx : {-1.9f, 1.9f})
            for (float dz : {-1.5f, 1.5f}) add(DK::rail, dx, floor - 0.7f, dz, {0.14f, 1.5f, 0.14f});
        for (float dz : {-1.65f, 1.65f}) add(DK::rail, 0, floor + 0.75f, dz, {4.2f, 0.08f, 0.08f});
        for (float dx : {-2.05f, 2.05f}) add(DK::rail, dx, floor + 0.75f, 0, {0.08f, 0.08f, 3.4f});
    }

    // --- Neon -------------------------------------------------------------------------------------------------------

    // Blades that stand out from the walls.
    void Signs() {
        const bool tall = b_.levels >= 7;
        const int count = (tall ? 2 : 1) + R::Chance(tall ? 0.5f : 0.35f);
        const int first = R::Int(4);
        const float height = std::min(16.0f, static_cast<float>(b_.levels - 1) * W::CH * 0.75f);
        for (int i = 0; i < count; i++) {
            const int side = (first + i) % 4;
            const float out = side & 1 ? 1.0f : -1.0f;
            const float along = R::Chance(0.5f) ? -0.3f : 0.3f;
            const float y = y_ - height / 2 - (2.5f * R::Value() + 1);
            const bool onX = side < 2;
            // Towers are slimmer than the blocks they rise from: the wall at its own height carries it.
            const float wanted = onX ? b_.z + along * b_.d : b_.x + along * b_.w;
            const auto nearest = [&](const Chunk* c) {
                const float middle = onX ? c->home.z : c->home.x, half = (onX ? c->hz : c->hx) - 0.2f;
                return std::clamp(wanted, middle - half, middle + half);
            };
            Chunk* wall = *std::ranges::min_element(b_.chunks, {}, [&](const Chunk* c) {
                const float face = onX ? c->home.x * out + c->hx : c->home.z * out + c->hz;
                const float off = std::abs(wanted - nearest(c));
                return 1000 * std::max(std::abs(c->home.y - y) - c->hy, 0.0f) + 10 * off - face;
            });
            const float at = nearest(wall);
            const Vec3 place = onX ? Vec3(wall->home.x + (wall->hx + 1.75f) * out, y, at)
                                   : Vec3(at, y, wall->home.z + (wall->hz + 1.75f) * out);
            DecoRec& sign = Add(wall, DK::sign, place, {3.2f, height, 0.34f}, onX ? 0 : M3::PI / 2);
            sign.atlas = static_cast<float>((signs_ + R::Int(8)) % 8);
            signs_++;
        }
    }

    Sim& sim_;
    const Building& b_;
    const CityTheme* theme_;
    DecoState::DecoLists& recs_;
    int& signs_;  // made so far
    const RoofTops tops_;
    const Chunks& roof_;  // the highest
    const float y_, longer_, shorter_;
    const bool alongX_;
};

}  // namespace

void Decos::ThemeDecosFor(std::span<Building* const> buildings, std::span<const City::DressRec> dress,
                          DecoState::DecoLists& recs) {
    for (const City::DressRec& plan : dress) {
        auto d = std::make_shared<DecoRec>();
        d->c = plan.host;
        d->kind = plan.kind;
        d->L = plan.m;
        d->L[3] -= Vec4(plan.host->home, 0);
        d->col = plan.col;
        d->hasCol = plan.hasCol;
        d->strict = plan.strict;
        if (plan.span.size() > 1) d->span = plan.span;
        recs[static_cast<int>(plan.kind)].push_back(std::move(d));
    }
    int signs = 0;
    for (const Building* b : buildings)
        if (!b->via && !b->landmark && !b->chunks.empty())
            Roofer(sim, *b, sim.city.def.theme.get(), recs, signs).Build();
}

void Decos::ThemeDecos() { ThemeDecosFor(sim.city.buildings, sim.city.dress, decoRecs); }

void Decos::UpdateThemeFX(float dt) {
    if (chimneys.empty()) return;
    work->chimneyT -= dt;
    if (work->chimneyT > 0) return;
    work->chimneyT = 0.12f;
    static const Color SMOKE = Col::Hex("#d9dde2");
    const Vec3 eye = sim.camera->GetNode().Position();
    for (int i = 0; i < 3; i++) {
        const auto& [top, chunk] = R::Pick(chimneys);
        const Vec3 away = top - eye;
        if (glm::dot(away, away) > 260 * 260 || chunk->state != CState::Home || !Wreck::InPlace(chunk)) continue;
        const float x = top.x + R::Range(-0.3f, 0.3f);
        const float z = top.z + R::Range(-0.3f, 0.3f);
        const float vx = R::Range(0.3f, 1.2f);
        const float vy = R::Range(1.6f, 2.6f);
        const float vz = R::Range(-0.4f, 0.4f);
        const float size = R::Range(1.1f, 1.7f);
        const float life = R::Range(3.5f, 5.5f);
        sim.fx.dust->Spawn({x, top.y, z}, {vx, vy, vz}, size, life, SMOKE,
                           {.grow = 2.2f, .alpha = 0.35f, .drag = 0.4f, .gravity = 0.3f});
    }
}

}  // namespace vantorel
