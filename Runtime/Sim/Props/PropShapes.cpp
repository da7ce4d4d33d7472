#include "Runtime/Sim/Props/PropShapes.h"

#include <cmath>
#include <string_view>

#include "Runtime/App/Col.h"
#include "Runtime/Render/Shapes.h"

namespace vantorel {

namespace {

enum class Form { Box, Cab, Tube, Cone, Ball };

struct Part {
    Form form;
    Vec3 size;  // of round forms the radius, the height, the radius
    Vec3 middle;
    std::string_view color;
    Vec3 turn = Vec3(0);
};

struct KindPart {
    KindPart(PKind kind, Form form, Vec3 size, Vec3 middle, std::string_view color, Vec3 turn = Vec3(0))
        : kind(kind), part{form, size, middle, color, turn} {}
    PKind kind;
    Part part;
};

// A box that narrows towards its roof, and more so along z: windscreens lean.
Geo CabGeo() {
    Geo g = Shapes::Box(1, 1, 1);
    for (Vec3& p : g.pos) p = {p.x * (1 - 0.14f * p.y), p.y, p.z * (1.09f - 0.42f * p.y)};
    for (std::size_t i = 0; i < g.idx.size(); i += 3) {
        const int* v = &g.idx[i];
        const Vec3 out = Normalized(glm::cross(g.pos[v[1]] - g.pos[v[0]], g.pos[v[2]] - g.pos[v[0]]));
        for (int k = 0; k < 3; k++) g.nrm[v[k]] = out;
    }
    return g;
}

// A closed cylinder with as few vertices as it takes: a city has a thousand wheels.
Geo TubeGeo() {
    constexpr int N = 10;
    Geo g;
    for (int i = 0; i < N; i++) {
        const float angle = M3::TAU * static_cast<float>(i) / N;
        const Vec3 out(std::sin(angle), 0, std::cos(angle)), half(0, 0.5f, 0);
        const int a = 4 * i, b = 4 * ((i + 1) % N);
        g.Add(out - half, out, {0, 0});
        g.Add(out + half, out, {0, 0});
        g.Add(out - half, {0, -1, 0}, {0, 0});
        g.Add(out + half, {0, 1, 0}, {0, 0});
        g.idx.insert(g.idx.end(), {a, b, a + 1, a + 1, b, b + 1});
        if (i > 0 && i < N - 1) g.idx.insert(g.idx.end(), {2, b + 2, a + 2, 3, a + 3, b + 3});
    }
    return g;
}

const Geo& UnitShape(Form form) {
    static const Geo BOX = Shapes::Box(1, 1, 1), CAB = CabGeo(), TUBE = TubeGeo(), CONE = Shapes::Cone(1, 1, 10),
                     BALL = Shapes::Ico(1, 0);
    switch (form) {
        case Form::Box:
            return BOX;
        case Form::Cab:
            return CAB;
        case Form::Tube:
            return TUBE;
        case Form::Cone:
            return CONE;
        default:
            return BALL;
    }
}

// One side of the unit box, by its number there.
Geo Side(int number) {
    const Geo& box = UnitShape(Form::Box);
    Geo g;
    for (int i = 4 * number; i < 4 * number + 4; i++) g.Add(box.pos[i], box.nrm[i], box.uv[i]);
    for (int i = 6 * number; i < 6 * number + 6; i++) g.idx.push_back(box.idx[i] - 4 * number);
    return g;
}

// The shape of a part from afar, which may change its size: posts are square, and of wheels, lamps and windows only the
// outside shows.
Geo Plain(Part& p) {
    const bool wheel = p.turn.z != 0 && p.size.x < 0.6f, post = p.turn.z == 0 && p.size.x < 0.4f;
    if (p.form == Form::Tube && (wheel || post)) {
        p.form = Form::Box;
        p.size = {1.7f * p.size.x, p.size.y, 1.7f * p.size.z};
        if (wheel) std::swap(p.size.x, p.size.y), p.turn = Vec3(0);
    }
    if (p.form == Form::Box)
        for (int axis = 0; axis < 3; axis++) {
            const float out = M3::Comp(p.middle, axis);
            if (std::abs(out) > 0.3f && M3::Comp(p.size, axis) < (wheel ? 0.4f : 0.1f))
                return Side(2 * axis + (out < 0 ? 1 : 0));
        }
    return UnitShape(p.form);
}

void Add(Geo& g, Part p, bool plain) {
    const Geo unit = plain ? Plain(p) : UnitShape(p.form);
    g.Merge(unit,
            Shapes::TRS(p.middle.x, p.middle.y, p.middle.z, p.size.x, p.size.y, p.size.z, p.turn.x, p.turn.y, p.turn.z),
            Col::Hex(p.color));
}

std::span<const KindPart> Parts() {
    using enum Form;
    using enum PKind;
    // clang-format off
    static const KindPart PARTS[] = {
        {light,       Tube, {0.16f, 9, 0.16f},      {0, 4.5f, 0},           "#3b3d40"},
        {light,       Tube, {0.35f, 0.6f, 0.35f},   {0, 0.3f, 0},           "#3b3d40"},
        {light,       Box,  {0.14f, 0.14f, 3.2f},   {0, 8.9f, 1.5f},        "#3b3d40"},
        {light,       Box,  {0.55f, 0.28f, 1},      {0, 8.85f, 3.1f},       "#2a2c2f"},
        {signal,      Tube, {0.18f, 7.2f, 0.18f},   {0, 3.6f, 0},           "#2f3134"},
        {signal,      Box,  {0.14f, 0.14f, 5.2f},   {0, 6.9f, 2.6f},        "#2f3134"},
        {signal,      Box,  {0.55f, 1.5f, 0.5f},    {0, 6.1f, 4.6f},        "#e0b021"},
        {signal,      Box,  {0.42f, 1.3f, 0.05f},   {0, 6.1f, 4.86f},       "#1c1d1f"},
        {car,         Box,  {1.9f, 0.72f, 4.2f},    {0, 0.78f, 0},          "#ffffff"},
        {car,         Cab,  {1.72f, 0.62f, 2.2f},   {0, 1.42f, -0.25f},     "#2a3038"},
        {car,         Box,  {1.6f, 0.08f, 2},       {0, 1.76f, -0.25f},     "#ffffff"},
        {car,         Box,  {1.5f, 0.18f, 0.04f},   {0, 0.85f, 2.11f},      "#ffe7b0"},
        {car,         Box,  {1.5f, 0.18f, 0.04f},   {0, 0.85f, -2.11f},     "#b8261c"},
        {car,         Tube, {0.42f, 0.32f, 0.42f},  {-0.9f, 0.42f, -1.3f},  "#161616", {0, 0, M3::PI / 2}},
        {car,         Tube, {0.42f, 0.32f, 0.42f},  {-0.9f, 0.42f, 1.3f},   "#161616", {0, 0, M3::PI / 2}},
        {car,         Tube, {0.42f, 0.32f, 0.42f},  {0.9f, 0.42f, -1.3f},   "#161616", {0, 0, M3::PI / 2}},
        {car,         Tube, {0.42f, 0.32f, 0.42f},  {0.9f, 0.42f, 1.3f},    "#161616", {0, 0, M3::PI / 2}},
        {bus,         Box,  {2.5f, 2.7f, 10},       {0, 1.8f, 0},           "#ffffff"},
        {bus,         Box,  {2.56f, 0.95f, 9},      {0, 2.3f, 0.2f},        "#27303a"},
        {bus,         Box,  {2.2f, 1.4f, 0.05f},    {0, 2.1f, 5.02f},       "#27303a"},
        {bus,         Box,  {2.3f, 0.1f, 9.6f},     {0, 3.2f, 0},           "#e6e2d8"},
        {bus,         Tube, {0.55f, 0.32f, 0.55f},  {-1.15f, 0.55f, -3.4f}, "#161616", {0, 0, M3::PI / 2}},
        {bus,         Tube, {0.55f, 0.32f, 0.55f},  {-1.15f, 0.55f, 3.4f},  "#161616", {0, 0, M3::PI / 2}},
        {bus,         Tube, {0.55f, 0.32f, 0.55f},  {1.15f, 0.55f, -3.4f},  "#161616", {0, 0, M3::PI / 2}},
        {bus,         Tube, {0.55f, 0.32f, 0.55f},  {1.15f, 0.55f, 3.4f},   "#161616", {0, 0, M3::PI / 2}},
        {bus,         Box,  {2.1f, 1, 0.05f},       {0, 2.2f, -5.02f},      "#27303a"},
        {bus,         Box,  {0.45f, 0.28f, 0.04f},  {-0.95f, 0.95f, 5.01f}, "#e8dcc0"},
        {bus,         Box,  {0.45f, 0.28f, 0.04f},  {0.95f, 0.95f, 5.01f},  "#e8dcc0"},
        {bus,         Box,  {0.45f, 0.28f, 0.04f},  {-0.95f, 0.95f, -5.01f}, "#8a1c14"},
        {bus,         Box,  {0.45f, 0.28f, 0.04f},  {0.95f, 0.95f, -5.01f}, "#8a1c14"},
        {tower,       Tube, {0.13f, 2.6f, 0.13f},   {-1.2f, 1.3f, -1.2f},   "#4b3b2e"},
        {tower,       Tube, {0.13f, 2.6f, 0.13f},   {1.2f, 1.3f, -1.2f},    "#4b3b2e"},
        {tower,       Tube, {0.13f, 2.6f, 0.13f},   {-1.2f, 1.3f, 1.2f},    "#4b3b2e"},
        {tower,       Tube, {0.13f, 2.6f, 0.13f},   {1.2f, 1.3f, 1.2f},     "#4b3b2e"},
        {tower,       Tube, {1.9f, 2.6f, 1.9f},     {0, 3.7f, 0},           "#8a6a4a"},
        {tower,       Tube, {1.96f, 0.14f, 1.96f},  {0, 3, 0},              "#3a2e24"},
        {tower,       Tube, {1.96f, 0.14f, 1.96f},  {0, 4.4f, 0},           "#3a2e24"},
        {tower,       Cone, {2.1f, 1.3f, 2.1f},     {0, 5.6f, 0},           "#5a4636"},
        {ac,          Box,  {2.2f, 1.2f, 1.6f},     {0, 0.6f, 0},           "#a8abab"},
        {ac,          Tube, {0.5f, 0.08f, 0.5f},    {-0.5f, 1.24f, 0},      "#6a6e6e"},
        {ac,          Tube, {0.4f, 0.08f, 0.4f},    {0.55f, 1.24f, 0},      "#6a6e6e"},
        {board,       Box,  {0.25f, 4.4f, 0.25f},   {-2.6f, 2.2f, -0.2f},  "#3a3a3a"},
        {board,       Box,  {0.25f, 4.4f, 0.25f},   {2.6f, 2.2f, -0.2f},   "#3a3a3a"},
        {board,       Box,  {7.6f, 3.5f, 0.2f},     {0, 5.4f, -0.12f},      "#2c2c2c"},
        {board,       Box,  {7.6f, 0.12f, 0.8f},    {0, 3.55f, 0.4f},       "#3a3a3a"},
        {spire,       Tube, {1.3f, 1.6f, 1.3f},     {0, 0.8f, 0},           "#6d7276"},
        {spire,       Tube, {0.22f, 12, 0.22f},     {0, 7, 0},              "#8d9296"},
        {spire,       Tube, {0.7f, 0.15f, 0.7f},    {0, 9, 0},              "#8d9296"},
        {spire,       Tube, {0.9f, 0.15f, 0.9f},    {0, 5, 0},              "#8d9296"},
        {bench,       Box,  {2.4f, 0.14f, 0.7f},    {0, 0.55f, 0},          "#8a6a4a"},
        {bench,       Box,  {2.4f, 0.6f, 0.1f},     {0, 0.95f, -0.3f},      "#8a6a4a"},
        {bench,       Box,  {0.12f, 0.55f, 0.6f},   {-1, 0.27f, 0},         "#35373a"},
        {bench,       Box,  {0.12f, 0.55f, 0.6f},   {1, 0.27f, 0},          "#35373a"},
        {planter,     Box,  {2.4f, 0.9f, 2.4f},     {0, 0.45f, 0},          "#d1c9ba"},
        {planter,     Box,  {2.1f, 0.06f, 2.1f},    {0, 0.92f, 0},          "#5e4a3a"},
        {planter,     Ball, {1.1f, 0.9f, 1.1f},     {0, 1.6f, 0},           "#5e9a3c"},
        {fountain,    Tube, {5, 0.9f, 5},           {0, 0.45f, 0},          "#d8d1c4"},
        {fountain,    Tube, {4.5f, 0.1f, 4.5f},     {0, 0.84f, 0},          "#5fb0d0"},
        {fountain,    Tube, {0.55f, 2.4f, 0.55f},   {0, 1.9f, 0},           "#d8d1c4"},
        {fountain,    Tube, {1.7f, 0.35f, 1.7f},    {0, 3, 0},              "#d8d1c4"},
        {fountain,    Tube, {1.5f, 0.06f, 1.5f},    {0, 3.2f, 0},           "#6cc0de"},
        {statue,      Box,  {2, 2, 2},              {0, 1, 0},              "#cfc8ba"},
        {statue,      Tube, {0.45f, 2, 0.45f},      {0, 3, 0},              "#7a6a4a"},
        {statue,      Ball, {0.5f, 0.55f, 0.5f},    {0, 4.35f, 0},          "#7a6a4a"},
        {statue,      Box,  {1.3f, 0.2f, 0.2f},     {0.55f, 3.65f, 0.2f},   "#7a6a4a"},
        {searchlight, Box,  {2.6f, 0.5f, 3.8f},     {0, 0.8f, 0},           "#4f5638"},
        {searchlight, Tube, {0.5f, 0.32f, 0.5f},    {-1.35f, 0.5f, -0.9f},  "#161616", {0, 0, M3::PI / 2}},
        {searchlight, Tube, {0.5f, 0.32f, 0.5f},    {1.35f, 0.5f, -0.9f},   "#161616", {0, 0, M3::PI / 2}},
        {searchlight, Box,  {2.1f, 0.8f, 1.1f},     {0, 1.45f, -1.25f},     "#5a6140"},
        {searchlight, Box,  {0.2f, 0.2f, 1.2f},     {0, 0.75f, 2.3f},       "#2c2f27"},
        {searchlight, Tube, {1.05f, 0.2f, 1.05f},   {0, 1.1f, 0.5f},        "#3a3d33"},
        {train,       Box,  {3, 3.2f, 11},          {0, 1.9f, 0},           "#f2f2ee"},
        {train,       Box,  {3.05f, 0.45f, 11.02f}, {0, 1.25f, 0},          "#2f6fb0"},
        {train,       Box,  {3.06f, 1, 9.6f},       {0, 2.5f, 0},           "#2a3240"},
        {train,       Box,  {2.6f, 0.2f, 10},       {0, 3.55f, 0},          "#c9ced3"},
        {train,       Box,  {2.4f, 0.5f, 2.2f},     {0, 0.25f, -3.6f},      "#2a2a2a"},
        {train,       Box,  {2.4f, 0.5f, 2.2f},     {0, 0.25f, 3.6f},       "#2a2a2a"},
        {gondola,     Box,  {1.3f, 0.55f, 8.6f},    {0, 0.1f, 0},           "#18181a"},
        {gondola,     Box,  {0.9f, 0.45f, 2.2f},    {0, 0.45f, 4.9f},       "#18181a", {-0.45f, 0, 0}},
        {gondola,     Box,  {0.9f, 0.4f, 2},        {0, 0.4f, -4.8f},       "#18181a", {0.4f, 0, 0}},
        {gondola,     Box,  {0.08f, 0.9f, 0.5f},    {0, 1.35f, 6.05f},      "#cfd2d4"},
        {gondola,     Box,  {0.08f, 0.05f, 0.5f},   {0, 1, 6.35f},          "#cfd2d4"},
        {gondola,     Box,  {0.08f, 0.05f, 0.5f},   {0, 1.14f, 6.35f},      "#cfd2d4"},
        {gondola,     Box,  {0.08f, 0.05f, 0.5f},   {0, 1.28f, 6.35f},      "#cfd2d4"},
        {gondola,     Box,  {0.08f, 0.05f, 0.5f},   {0, 1.42f, 6.35f},      "#cfd2d4"},
        {gondola,     Box,  {0.08f, 0.05f, 0.5f},   {0, 1.56f, 6.35f},      "#cfd2d4"},
        {gondola,     Box,  {1, 0.35f, 1.4f},       {0, 0.5f, 0.6f},        "#7a1f22"},
        {gondola,     Box,  {1.05f, 0.05f, 1.45f},  {0, 0.7f, 0.6f},        "#d6b04e"},
        {gondola,     Box,  {0.12f, 0.9f, 0.12f},   {0.5f, 0.75f, -3.2f},   "#3a2a1c"},
        {boat,        Box,  {2.1f, 0.8f, 6.6f},     {0, 0.2f, 0},           "#ffffff"},
        {boat,        Box,  {1.4f, 0.7f, 1},        {0, 0.25f, 3.5f},       "#ffffff", {0.35f, 0, 0}},
        {boat,        Box,  {1.9f, 0.06f, 4.2f},    {0, 0.62f, -0.8f},      "#9a6a3e"},
        {boat,        Box,  {1.6f, 0.8f, 1.8f},     {0, 1.05f, 0.4f},       "#f4f1ea"},
        {boat,        Box,  {1.5f, 0.55f, 0.05f},   {0, 1.1f, 1.32f},       "#2a3440"},
        {vaporetto,   Box,  {4.4f, 1.3f, 20},       {0, 0.3f, 0},           "#eceae4"},
        {vaporetto,   Box,  {4.45f, 0.3f, 20.05f},  {0, 0.75f, 0},          "#2e3338"},
        {vaporetto,   Box,  {4, 1.9f, 13},          {0, 1.95f, -1},         "#e0ded6"},
        {vaporetto,   Box,  {4.05f, 0.95f, 12.4f},  {0, 2, -1},             "#28313b"},
        {vaporetto,   Box,  {4.2f, 0.18f, 13.4f},   {0, 3, -1},             "#8e979d"},
        {vaporetto,   Box,  {4.47f, 0.12f, 20.07f}, {0, 1.1f, 0},           "#e8c23a"},
        {vaporetto,   Box,  {3.6f, 0.9f, 2.2f},     {0, 1.3f, 8.5f},        "#eceae4"},
        {well,        Tube, {1.7f, 0.25f, 1.7f},    {0, 0.12f, 0},          "#cdc5b6"},
        {well,        Tube, {1.15f, 1.1f, 1.15f},   {0, 0.8f, 0},           "#e2dbcd"},
        {well,        Tube, {1.25f, 0.1f, 1.25f},   {0, 1.38f, 0},          "#f0eadf"},
        {well,        Tube, {0.8f, 0.05f, 0.8f},    {0, 1.44f, 0},          "#3a3836"},
        {fishing,     Box,  {2.6f, 1.1f, 8.4f},     {0, 0.35f, 0},          "#2a2622"},
        {fishing,     Box,  {1.84f, 1, 1.84f},      {0, 0.45f, 4.3f},       "#2a2622", {0, 0.785f, 0}},
        {fishing,     Box,  {2.64f, 0.18f, 8.44f},  {0, 0.82f, 0},          "#3f6b4a"},
        {fishing,     Box,  {2.2f, 0.06f, 6},       {0, 0.92f, -0.6f},      "#6a4a2e"},
        {fishing,     Tube, {0.14f, 7.2f, 0.14f},   {0, 4.2f, 1.2f},        "#5a4430"},
        {fishing,     Box,  {0.06f, 4.6f, 3.8f},    {0, 4.6f, 0.2f},        "#ffffff", {0.12f, 0, 0}},
        {fishing,     Tube, {0.75f, 0.02f, 0.75f},  {-0.05f, 4.9f, 0.2f},   "#1d3f73", {0, 0, M3::PI / 2}},
        {fishing,     Tube, {0.75f, 0.02f, 0.75f},  {0.05f, 4.9f, 0.2f},    "#1d3f73", {0, 0, M3::PI / 2}},
        {fishing,     Box,  {0.12f, 1.2f, 1.2f},    {0, 0.9f, -4.4f},       "#5a4430"},
    };
    // clang-format on
    return PARTS;
}

// A footbridge that rises over boats in ten straight pieces.
void AddBridge(Geo& g, bool plain) {
    const auto height = [](float z) {
        const float c = std::cos(M3::PI * z / 13);
        return 2.1f * c * c;
    };
    for (int i = 0; i < 10; i++) {
        const float from = 1.3f * static_cast<float>(i) - 6.5f, rise = height(from + 1.3f) - height(from);
        const float y = height(from) + rise / 2, z = from + 0.65f, length = std::hypot(1.3f, rise) + 0.05f;
        const auto piece = [&](float width, float high, float x, float above, std::string_view color) {
            Add(g, {Form::Box, {width, high, length}, {x, y + above, z}, color, {-std::atan2(rise, 1.3f), 0, 0}},
                plain);
        };
        piece(4, 0.7f, 0, -0.35f, "#b8674c");
        piece(3.4f, 0.06f, 0, 0.02f, "#e9e2d6");
        for (float x : {-1.8f, 1.8f}) {
            piece(0.4f, 0.9f, x, 0.45f, "#c47a5c");
            piece(0.5f, 0.12f, x, 0.95f, "#efe9dc");
        }
    }
    Add(g, {Form::Box, {3.8f, 0.25f, 6.5f}, {0, 0.9f, 0}, "#5a4a40"}, plain);
    for (float x : {-2.02f, 2.02f}) Add(g, {Form::Box, {0.06f, 0.35f, 7.4f}, {x, 1.2f, 0}, "#efe9dc"}, plain);
    for (float z : {-6.9f, 6.9f}) Add(g, {Form::Box, {4.6f, 0.3f, 1.2f}, {0, 0.1f, z}, "#d9d0c0"}, plain);
}

// Two striped posts.
void AddPoles(Geo& g, bool plain) {
    for (float x : {-0.55f, 0.55f}) {
        for (int i = 0; i < 9; i++)
            Add(g,
                {Form::Tube,
                 {0.19f, 0.62f, 0.19f},
                 {x, 0.62f * static_cast<float>(i) - 1.89f, 0},
                 i % 2 ? "#f2eee6" : "#c43b2e"},
                plain);
        Add(g, {Form::Ball, Vec3(0.26f), {x, 3.5f, 0}, "#d6b04e"}, plain);
    }
}

}  // namespace

Geo PropGeo(PKind kind, bool plain) {
    Geo g;
    for (const auto& [of, part] : Parts())
        if (of == kind) Add(g, part, plain);
    if (kind == PKind::bridge) AddBridge(g, plain);
    if (kind == PKind::pole) AddPoles(g, plain);
    return g;
}

Geo LanternGeo(bool plain) {
    using enum Form;
    static const Part PARTS[] = {
        {Tube, {0.32f, 0.9f, 0.32f}, {0, 0.45f, 0}, "#26272a"},  {Tube, {0.1f, 3.6f, 0.1f}, {0, 2.3f, 0}, "#26272a"},
        {Box, {0.62f, 0.12f, 0.62f}, {0, 4.06f, 0}, "#26272a"},  {Box, {0.5f, 0.66f, 0.5f}, {0, 4.45f, 0}, "#f3e8c8"},
        {Cone, {0.42f, 0.36f, 0.42f}, {0, 4.84f, 0}, "#26272a"}, {Tube, {0.05f, 0.3f, 0.05f}, {0, 5.1f, 0}, "#26272a"},
    };
    Geo g;
    for (const Part& part : PARTS) Add(g, part, plain);
    return g;
}

Geo LampGeo(float front, float rear, float y, std::span<const float> xs, float w, float h) {
    static const Color WHITE = Col::Hex("#fff2d8"), RED = Col::Hex("#ff2410");
    Geo g;
    for (float x : xs) g.Merge(UnitShape(Form::Box), Shapes::TRS(x, y, front, w, h, 0.08f), WHITE);
    if (rear != 0)
        for (float x : xs) g.Merge(UnitShape(Form::Box), Shapes::TRS(x, y, rear, 0.85f * w, 0.9f * h, 0.08f), RED);
    return g;
}

}  // namespace vantorel
