// What stands in place of ordinary buildings: parking lots, and the yards, sheds and stacks of industrial blocks.
#include <cmath>

#include "Runtime/App/Col.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/R.h"
#include "Runtime/City/SetPieces.h"

namespace vantorel {

namespace {

constexpr float STALL = 2.9f, STALL_DEPTH = 5.2f;
constexpr float BOX_LENGTH = 12.5f, BOX_WIDTH = 5.2f;  // of a slot in the container yard
constexpr float BOX_STEP = 14.9f, ROW_STEP = 8.4f;

Vec4 Surface(float x0, float z0, float x1, float z1) { return {(x0 + x1) / 2, (z0 + z1) / 2, x1 - x0, z1 - z0}; }

Fam ShedFam() { return R::Chance(0.55f) ? Fam::Metal : R::Chance(0.6f) ? Fam::Brutal : Fam::Civil; }

}  // namespace

void City::MakeLot(float x0, float z0, float x1, float z1) {
    lotSurfaces.push_back(Surface(x0, z0, x1, z1));
    float w = x1 - x0;
    int count = static_cast<int>(std::floor((w - 1) / STALL));
    float first = x0 + (w - STALL * static_cast<float>(count)) / 2;
    struct Row {
        float z, yaw;
    };
    for (Row row : {Row{z0 + STALL, 0}, Row{z1 - STALL, M3::PI}}) {
        for (int j = 0; j <= count; ++j)
            lotLines.push_back({first + STALL * static_cast<float>(j), row.z, 0.12f, STALL_DEPTH});
        for (int j = 0; j < count; ++j)
            if (R::Chance(0.65f)) {
                float yaw = row.yaw + R::Range(-0.05f, 0.05f);
                parkCars.push_back({first + STALL * (static_cast<float>(j) + 0.5f), row.z, yaw});
            }
    }
}

Building* City::MakePlain(float x0, float z0, float x1, float z1, int levels, Fam fam) {
    Building* b = MakeBuilding(x0, z0, x1, z1, levels, fam, false);
    b->plain = true;
    DropRoofPlans(b);
    return b;
}

void City::IndustrialBlock(float x0, float z0, float x1, float z1) {
    float cx = (x0 + x1) / 2, cz = (z0 + z1) / 2;
    float kind = R::Value();

    if (kind < 0.3f) {  // a shed with a parking yard
        bool low = R::Chance(0.5f);
        int levels = R::Int(2) + 1;
        Fam fam = ShedFam();
        if (low) {
            MakePlain(x0, z0 + 7, x1, z1, levels, fam);
            MakeLot(x0, z0, x1, z0 + 6);
        } else {
            MakePlain(x0, z0, x1, z1 - 7, levels, fam);
            MakeLot(x0, z1 - 7, x1, z1);
        }
        return;
    }

    if (kind < 0.55f) {  // two sheds and the yard between them
        bool acrossX = R::Chance(0.5f);
        for (int side = 0; side < 2; ++side) {
            int levels = R::Int(2) + 1;
            Fam fam = ShedFam();
            if (acrossX)
                MakePlain(side ? cx + 5 : x0, z0, side ? x1 : cx - 5, z1, levels, fam);
            else
                MakePlain(x0, side ? cz + 5 : z0, x1, side ? z1 : cz - 5, levels, fam);
        }
        lotSurfaces.push_back(acrossX ? Vec4(cx, cz, 9, z1 - z0) : Vec4(cx, cz, x1 - x0, 9));
        return;
    }

    lotSurfaces.push_back(Surface(x0, z0, x1, z1));
    if (kind < 0.82f) {  // a yard of containers in rows
        bool alongX = R::Chance(0.5f);
        float rowStart = alongX ? z0 : x0, rowEnd = alongX ? z1 : x1;
        float slotStart = alongX ? x0 : z0, slotEnd = alongX ? x1 : z1;
        for (float r = rowStart + 1; r + BOX_WIDTH <= rowEnd - 1; r += ROW_STEP)
            for (float v = slotStart + 1; v + BOX_LENGTH <= slotEnd - 1; v += BOX_STEP) {
                if (R::Chance(0.18f)) continue;
                int levels = R::Chance(0.35f) ? 2 : 1;
                Building* stack = alongX ? MakePlain(v, r, v + BOX_LENGTH, r + BOX_WIDTH, levels, Fam::Box)
                                         : MakePlain(r, v, r + BOX_WIDTH, v + BOX_LENGTH, levels, Fam::Box);
                for (Chunk* c : stack->chunks) Tint(c, Col::Hex(R::Pick(BoxPaint)));
            }
        return;
    }

    // A walled compound of civic halls.
    constexpr float half = 6, inset = 7.5f;
    for (Vec2 hall : {Vec2(x0 + inset, z0 + inset), Vec2(x0 + inset, z1 - inset), Vec2(x1 - inset, z0 + inset)})
        MakePlain(hall.x - half, hall.y - half, hall.x + half, hall.y + half, 2, Fam::Civil);
    MakePlain(cx + 3, cz + 3, cx + 11, cz + 9, 1, Fam::Civil);
}

}  // namespace vantorel
