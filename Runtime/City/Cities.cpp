#include <algorithm>

#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/City/Themes.h"

namespace vantorel {

namespace {

constexpr int COUNT = 30;

struct Identity {
    const char *key, *name, *blurb;
};

struct Lie {  // of the land and the skyline
    int seed;
    Vec2 dt;
    float bse0, peak, spread;
    int maxLv;
    float park, plaza, parking;
    int plazaMax;
    Layout layout;
    float hour;
    bool via, avenue, countryside, industrial, loose;
    Farmland farmland;
};

struct Play {
    float target, heat, hurt, grow;
    BossKind boss;
    ThemeRef theme;
    Goal challenge, bar;
};

// clang-format off

constexpr Identity IDENTITIES[COUNT] = {
    {"millbrook",    L::N("Millbrook"),        L::N("A seaside village round its green, lanes wandering out to the farms.")},
    {"harbour",      L::N("Harbour Point"),    L::N("A waterfront town with one small downtown.")},
    {"brick",        L::N("Brick Hollow"),     L::N("A dense old town of brick and stone, mid-rises everywhere.")},
    {"railyards",    L::N("Rail Yards"),       L::N("Sheds, container yards and tank farms along the railway.")},
    {"glass",        L::N("Glass Crown"),      L::N("A metropolis of glass towers that dwarf the kaiju.")},
    {"coveend",      L::N("Cove End"),         L::N("A fishing village of painted cottages among the vineyards.")},
    {"pierhill",     L::N("Pier Hill"),        L::N("Painted houses stepping down to the piers, a container ship at the quay.")},
    {"cableheights", L::N("Cable Heights"),    L::N("Victorian terraces over the bay, a small downtown on the hill.")},
    {"dockside",     L::N("Dockside"),         L::N("Warehouses and container stacks along the docks, a ship at the quay.")},
    {"bay",          L::N("Fogbay"),           L::N("Painted houses on a foggy bay, a red bridge out over the water.")},
    {"palmwell",     L::N("Palm Well"),        L::N("Mud-brick houses round a well, palm groves and green fields.")},
    {"oasis",        L::N("Oasis Gate"),       L::N("A low mud-brick town around its bazaars, palms along the water.")},
    {"souk",         L::N("Souk Quarter"),     L::N("Tight lanes of mud-brick blocks around the covered markets.")},
    {"depot",        L::N("Depot Flats"),      L::N("Fuel tanks, sheds and yards on the flats outside town.")},
    {"desert",       L::N("Dune Delta"),       L::N("Mud-brick lanes, a sandstone fortress, pyramids on the sand beyond.")},
    {"larchmoor",    L::N("Larchmoor"),        L::N("Chalets strung along snowy lanes, farms up to the woods.")},
    {"pinehollow",   L::N("Pine Hollow"),      L::N("A village of chalets among the pines, a town hall on the square.")},
    {"glacierpass",  L::N("Glacier Pass"),     L::N("A stone market town on the pass, chimney smoke in the cold.")},
    {"sawmill",      L::N("Sawmill Valley"),   L::N("Timber sheds, a rail siding and stacks of logs in the valley.")},
    {"alpine",       L::N("Frostvale"),        L::N("A snowbound town of chalets under the peaks; a castle on the crag.")},
    {"laceisle",     L::N("Lace Isle"),        L::N("Bright fishermen's houses along a canal, lace in the windows, gardens out to the marsh.")},
    {"furnaceisle",  L::N("Furnace Isle"),     L::N("Glassworks along a curving canal, furnaces glowing through their arches; a lighthouse on the harbour.")},
    {"bellwater",    L::N("Bellwater"),        L::N("A fishing city on its canals: a clock tower on the corso, bell towers over the roofs, the fleet at the quay.")},
    {"causeway",     L::N("Causeway Docks"),   L::N("Cranes, tank farms and warehouses on the mainland shore, the causeway striding out across the lagoon.")},
    {"lionmark",     L::N("Lionmark"),         L::N("The lagoon's capital: palazzi on the grand canal, a bell tower over the square, a winged lion on its column.")},
    {"paddyfield",   L::N("Paddyfield"),       L::N("Houses and shops along the lanes between the rice paddies.")},
    {"lanternrow",   L::N("Lantern Row"),      L::N("Low shops and apartment blocks strung with signs, lanterns over the streets.")},
    {"circuityard",  L::N("Circuit Yard"),     L::N("Office towers and arcades where the signs never switch off.")},
    {"freight",      L::N("Freight Terminal"), L::N("Container yards and warehouses under the expressway.")},
    {"neon",         L::N("Neon Ward"),        L::N("Towers packed tight, signs blazing after dark, a steel tower over it all.")},
};

constexpr Lie LIES[COUNT] = {
    {5,   {0, -20},   1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 9,     false, false, false, false, false, Farmland::Full},
    {3,   {-10, -30}, 1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Grid,    12,    true,  true,  true,  false, false, Farmland::Full},
    {11,  {20, -8},   3.2f, 6.2f,  175, 10, 0.07f, 0.12f, 0.06f, 2, Layout::Grid,    15,    false, false, true,  false, false, Farmland::Edge},
    {13,  {-30, -40}, 1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    16.5f, true,  false, true,  true,  false, Farmland::Edge},
    {27,  {-4, -22},  1.8f, 13,    118, 15, 0.1f,  0.2f,  0.07f, 3, Layout::Grid,    16.5f, true,  false, true,  false, false, Farmland::Edge},
    {45,  {10, -10},  1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 7,     false, false, false, false, false, Farmland::Full},
    {43,  {20, -10},  1.6f, 5.5f,  130, 8,  0.14f, 0.12f, 0.1f,  2, Layout::Grid,    11,    false, true,  true,  false, false, Farmland::Full},
    {47,  {-20, -20}, 2,    7.5f,  120, 11, 0.12f, 0.14f, 0.08f, 2, Layout::Grid,    14,    false, false, true,  false, false, Farmland::Edge},
    {49,  {20, -30},  1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    16,    false, false, true,  true,  false, Farmland::Edge},
    {41,  {-24, -34}, 2.2f, 9.8f,  118, 13, 0.12f, 0.12f, 0.1f,  2, Layout::Grid,    7.5f,  false, false, true,  false, false, Farmland::Edge},
    {63,  {-10, -10}, 1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 8,     false, false, false, false, false, Farmland::Full},
    {59,  {0, -10},   1.3f, 3,     130, 4,  0.12f, 0.16f, 0.05f, 2, Layout::Grid,    10,    false, true,  true,  false, true,  Farmland::Full},
    {61,  {10, -20},  2.2f, 3.6f,  170, 5,  0.06f, 0.2f,  0.03f, 3, Layout::Grid,    13,    false, false, true,  false, true,  Farmland::Edge},
    {65,  {10, -30},  1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    16,    false, false, true,  true,  false, Farmland::Edge},
    {57,  {12, -18},  1.7f, 4.6f,  150, 5,  0.1f,  0.2f,  0.05f, 3, Layout::Grid,    11.5f, false, false, true,  false, true,  Farmland::Edge},
    {77,  {0, -16},   1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 10,    false, false, false, false, false, Farmland::Full},
    {79,  {-10, -10}, 1,    2.6f,  110, 4,  0.26f, 0.14f, 0.04f, 2, Layout::Grid,    13,    false, true,  true,  false, false, Farmland::Full},
    {83,  {10, -20},  1.4f, 3.2f,  130, 5,  0.18f, 0.16f, 0.04f, 2, Layout::Grid,    15.5f, false, false, true,  false, false, Farmland::Edge},
    {85,  {-10, -30}, 1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    16.5f, false, false, true,  true,  false, Farmland::Edge},
    {73,  {0, -12},   1.3f, 3.6f,  120, 6,  0.2f,  0.14f, 0.04f, 2, Layout::Grid,    5,     false, false, true,  false, false, Farmland::Edge},
    {107, {0, -18},   1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 8,     false, false, false, false, false, Farmland::Full},
    {109, {10, -16},  1.3f, 2,     130, 3,  0.1f,  0.16f, 0,     2, Layout::Grid,    11,    false, true,  true,  false, false, Farmland::Full},
    {113, {-6, -20},  1.6f, 2.2f,  140, 4,  0.06f, 0.14f, 0,     3, Layout::Grid,    14.5f, false, false, true,  false, false, Farmland::Edge},
    {127, {0, -34},   1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    17,    true,  false, true,  true,  false, Farmland::Edge},
    {131, {20, 40},   1.9f, 2.4f,  150, 4,  0.05f, 0.1f,  0,     2, Layout::Grid,    18.3f, false, false, true,  false, false, Farmland::Edge},
    {91,  {6, -14},   1.4f, 10.2f, 105, 11, 0.14f, 0.14f, 0.14f, 2, Layout::Village, 15,    false, false, false, false, false, Farmland::Full},
    {97,  {10, -20},  2,    5.5f,  150, 9,  0.09f, 0.1f,  0.05f, 2, Layout::Grid,    16.5f, false, true,  true,  false, false, Farmland::Full},
    {101, {-10, -26}, 2.4f, 8,     140, 12, 0.08f, 0.1f,  0.05f, 2, Layout::Grid,    17,    true,  false, true,  false, false, Farmland::Edge},
    {103, {0, -34},   1.2f, 6.5f,  62,  9,  0.06f, 0.06f, 0.1f,  1, Layout::Grid,    17.5f, true,  false, true,  true,  false, Farmland::Edge},
    {89,  {0, -30},   2.8f, 10,    140, 15, 0.07f, 0.08f, 0.04f, 2, Layout::Grid,    18,    true,  false, true,  false, false, Farmland::Edge},
};

const std::array<std::optional<Styles>, COUNT>& StylesOf() {
    using enum Fam;
    static const std::array<std::optional<Styles>, COUNT> table = {{
    std::nullopt,
    std::nullopt,
    Styles{{{{Deco, 0.42f}, {Office, 0.7f}, {Brutal, 0.86f}, {Curtain, 1}}, {{Deco, 0.3f}, {Brutal, 0.55f}, {Brick, 0.78f}, {Res, 1}},        {{Brick, 0.5f}, {Res, 0.76f}, {Brutal, 0.9f}, {Deco, 1}},    {{Brick, 0.72f}, {Res, 1}}}},
    Styles{{{{Office, 0.5f}, {Brutal, 0.8f}, {Curtain, 1}},                 {{Brutal, 0.4f}, {Office, 0.7f}, {Brick, 1}},                     {{Brick, 0.5f}, {Brutal, 0.8f}, {Res, 1}},                   {{Brick, 0.7f}, {Res, 1}}}},
    Styles{{{{Curtain, 0.46f}, {Metal, 0.78f}, {Office, 0.93f}, {Deco, 1}}, {{Curtain, 0.36f}, {Metal, 0.64f}, {Office, 0.84f}, {Brutal, 1}}, {{Office, 0.4f}, {Res, 0.68f}, {Brutal, 0.88f}, {Brick, 1}}, {{Res, 0.6f}, {Brick, 1}}}},
    std::nullopt,
    Styles{{{{Office, 0.5f}, {Deco, 0.8f}, {Curtain, 1}},                   {{Painted, 0.5f}, {Deco, 0.75f}, {Res, 1}},                       {{Painted, 0.75f}, {Res, 0.9f}, {Brick, 1}},                 {{Painted, 0.88f}, {Res, 1}}}},
    Styles{{{{Office, 0.45f}, {Deco, 0.75f}, {Curtain, 1}},                 {{Painted, 0.45f}, {Deco, 0.7f}, {Office, 0.88f}, {Res, 1}},      {{Painted, 0.7f}, {Res, 0.88f}, {Brick, 1}},                 {{Painted, 0.85f}, {Res, 1}}}},
    Styles{{{{Office, 0.5f}, {Brutal, 0.8f}, {Curtain, 1}},                 {{Painted, 0.4f}, {Brutal, 0.7f}, {Office, 1}},                   {{Painted, 0.6f}, {Brutal, 0.85f}, {Res, 1}},                {{Painted, 0.8f}, {Res, 1}}}},
    Styles{{{{Curtain, 0.4f}, {Office, 0.66f}, {Deco, 0.86f}, {Metal, 1}},  {{Painted, 0.36f}, {Deco, 0.58f}, {Office, 0.8f}, {Res, 1}},      {{Painted, 0.66f}, {Res, 0.84f}, {Brick, 1}},                {{Painted, 0.82f}, {Res, 1}}}},
    std::nullopt,
    Styles{{{{Adobe, 0.92f}, {Res, 1}},                                     {{Adobe, 0.92f}, {Res, 1}},                                       {{Adobe, 0.92f}, {Res, 1}},                                  {{Adobe, 0.95f}, {Res, 1}}}},
    Styles{{{{Adobe, 0.9f}, {Res, 1}},                                      {{Adobe, 0.9f}, {Res, 1}},                                        {{Adobe, 0.9f}, {Res, 1}},                                   {{Adobe, 0.95f}, {Res, 1}}}},
    Styles{{{{Adobe, 0.6f}, {Brutal, 1}},                                   {{Adobe, 0.7f}, {Brutal, 1}},                                     {{Adobe, 0.85f}, {Res, 1}},                                  {{Adobe, 0.9f}, {Res, 1}}}},
    Styles{{{{Adobe, 0.8f}, {Res, 1}},                                      {{Adobe, 0.82f}, {Res, 1}},                                       {{Adobe, 0.9f}, {Res, 1}},                                   {{Adobe, 0.95f}, {Res, 1}}}},
    std::nullopt,
    Styles{{{{Stone, 0.1f}, {Chalet, 1}},                                   {{Stone, 0.1f}, {Chalet, 1}},                                     {{Stone, 0.1f}, {Chalet, 1}},                                {{Stone, 0.06f}, {Chalet, 1}}}},
    Styles{{{{Stone, 0.45f}, {Chalet, 1}},                                  {{Stone, 0.4f}, {Chalet, 1}},                                     {{Stone, 0.3f}, {Chalet, 1}},                                {{Stone, 0.15f}, {Chalet, 1}}}},
    Styles{{{{Stone, 0.6f}, {Chalet, 1}},                                   {{Stone, 0.5f}, {Chalet, 1}},                                     {{Stone, 0.3f}, {Chalet, 1}},                                {{Stone, 0.15f}, {Chalet, 1}}}},
    Styles{{{{Stone, 0.5f}, {Chalet, 1}},                                   {{Stone, 0.45f}, {Chalet, 1}},                                    {{Stone, 0.3f}, {Chalet, 1}},                                {{Stone, 0.12f}, {Chalet, 1}}}},
    std::nullopt,
    Styles{{{{Kiln, 0.5f}, {Palazzo, 1}},                                   {{Kiln, 0.45f}, {Palazzo, 1}},                                    {{Kiln, 0.35f}, {Palazzo, 0.9f}, {Isle, 1}},                 {{Kiln, 0.3f}, {Palazzo, 0.75f}, {Isle, 1}}}},
    Styles{{{{Palazzo, 0.8f}, {Arcade, 1}},                                 {{Palazzo, 0.75f}, {Arcade, 0.9f}, {Isle, 1}},                    {{Palazzo, 0.7f}, {Isle, 1}},                                {{Palazzo, 0.6f}, {Isle, 1}}}},
    Styles{{{{Office, 0.45f}, {Brutal, 0.8f}, {Metal, 1}},                  {{Brutal, 0.4f}, {Kiln, 0.7f}, {Palazzo, 1}},                     {{Kiln, 0.4f}, {Palazzo, 0.8f}, {Res, 1}},                   {{Palazzo, 0.5f}, {Kiln, 1}}}},
    Styles{{{{Palazzo, 0.8f}, {Arcade, 1}},                                 {{Palazzo, 0.85f}, {Arcade, 1}},                                  {{Palazzo, 0.92f}, {Arcade, 1}},                             {{Palazzo, 1}}}},
    std::nullopt,
    Styles{{{{Neon, 0.75f}, {Office, 1}},                                   {{Neon, 0.85f}, {Res, 1}},                                        {{Neon, 0.8f}, {Res, 1}},                                    {{Neon, 0.6f}, {Res, 1}}}},
    Styles{{{{Neon, 0.6f}, {Curtain, 0.85f}, {Metal, 1}},                   {{Neon, 0.8f}, {Office, 1}},                                      {{Neon, 0.8f}, {Res, 1}},                                    {{Neon, 0.6f}, {Res, 1}}}},
    Styles{{{{Neon, 0.6f}, {Office, 0.85f}, {Metal, 1}},                    {{Neon, 0.75f}, {Brutal, 1}},                                     {{Neon, 0.8f}, {Res, 1}},                                    {{Neon, 0.7f}, {Res, 1}}}},
    Styles{{{{Neon, 0.7f}, {Curtain, 0.88f}, {Metal, 1}},                   {{Neon, 0.84f}, {Office, 1}},                                     {{Neon, 0.8f}, {Res, 1}},                                    {{Neon, 0.6f}, {Res, 1}}}},
    }};
    return table;
}

const std::array<Play, COUNT>& Plays() {
    static const std::array<Play, COUNT> table = {{
        {5.6f,  0.9f,  0.55f, 3, BossKind::None,       {},                                                                Goal::Leveled(60),                                                             Goal::Within(90)},
        {8.2f,  1,     0.63f, 1, BossKind::None,       {},                                                                Goal::Leveled(45),                                                             Goal::Vantorel(9.3f)},
        {9.4f,  1.15f, 0.75f, 1, BossKind::None,       {},                                                                Goal::Kills(35),                                                               Goal::Within(180)},
        {8.6f,  1.22f, 0.78f, 1, BossKind::None,       {},                                                                Goal::Leveled(60),                                                             Goal::Within(170)},
        {9.2f,  1.25f, 0.79f, 1, BossKind::Mech,       {},                                                                Goal::Leveled(75),                                                             Goal::Vantorel(10.2f)},
        {6.2f,  1.1f,  0.6f,  3, BossKind::None,       Themes::Bay()->With({}),                                           Goal::Leveled(50),                                                             Goal::Within(150)},
        {8,     1.15f, 0.69f, 1, BossKind::None,       Themes::Bay()->With({"ship"}),                                     Goal::Landmark(L::N("Container ship"), L::N("Sink the container ship")),       Goal::Within(170)},
        {9.6f,  1.22f, 0.79f, 1, BossKind::None,       Themes::Bay()->With({}),                                           Goal::Kills(45),                                                               Goal::Within(180)},
        {8.3f,  1.26f, 0.81f, 1, BossKind::None,       Themes::Bay()->With({"ship"}),                                     Goal::Landmark(L::N("Container ship"), L::N("Sink the container ship")),       Goal::Within(185)},
        {9.1f,  1.3f,  0.83f, 1, BossKind::Battleship, Themes::Bay(),                                                     Goal::Landmark(L::N("Bridge tower"), L::N("Bring down a bridge tower")),       Goal::Vantorel(9.5f)},
        {6.2f,  1.15f, 0.62f, 3, BossKind::None,       Themes::Desert()->With({}),                                        Goal::Leveled(60),                                                             Goal::Within(150)},
        {7.8f,  1.2f,  0.71f, 1, BossKind::None,       Themes::Desert()->With({"bazaar"}),                                Goal::Leveled(60),                                                             Goal::Within(180)},
        {8.6f,  1.28f, 0.81f, 1, BossKind::None,       Themes::Desert()->With({"bazaar"}),                                Goal::Kills(40),                                                               Goal::Within(185)},
        {8.3f,  1.32f, 0.83f, 1, BossKind::None,       Themes::Desert()->With({}),                                        Goal::Leveled(70),                                                             Goal::Within(175)},
        {8.2f,  1.36f, 0.85f, 1, BossKind::Colossus,   Themes::Desert(),                                                  Goal::Landmark(L::N("Pyramid"), L::N("Flatten a pyramid")),                    Goal::Within(215)},
        {6.7f,  1.2f,  0.64f, 3, BossKind::None,       Themes::Alpine()->With({}),                                        Goal::Leveled(50),                                                             Goal::Within(150)},
        {7.9f,  1.25f, 0.74f, 1, BossKind::None,       Themes::Alpine()->With({"townhall"}),                              Goal::Landmark(L::N("Town hall"), L::N("Topple the town hall")),               Goal::Within(175)},
        {8.6f,  1.33f, 0.84f, 1, BossKind::None,       Themes::Alpine()->With({"townhall"}),                              Goal::Leveled(55),                                                             Goal::Within(190)},
        {8.8f,  1.38f, 0.86f, 1, BossKind::None,       Themes::Alpine()->With({}),                                        Goal::Leveled(60),                                                             Goal::Within(190)},
        {8.5f,  1.42f, 0.88f, 1, BossKind::Train,      Themes::Alpine(),                                                  Goal::Landmark(L::N("Castle"), L::N("Storm the castle")),                      Goal::Vantorel(9)},
        {6.6f,  1.22f, 0.65f, 3, BossKind::None,       Themes::Lagoon()->With({"leaningtower"}),                          Goal::Leveled(50),                                                             Goal::Within(150)},
        {8,     1.28f, 0.75f, 1, BossKind::None,       Themes::Lagoon()->With({"lighthouse", "belltower"}),               Goal::Kills(38),                                                               Goal::Within(180)},
        {8.4f,  1.36f, 0.86f, 1, BossKind::None,       Themes::Lagoon()->With({"clocktower", "belltower", "fishmarket"}), Goal::Kills(40),                                                               Goal::Within(190)},
        {8.6f,  1.4f,  0.88f, 1, BossKind::None,       Themes::Lagoon()->With({"ship", "cranes"}),                        Goal::Leveled(60),                                                             Goal::Within(190)},
        {8.6f,  1.46f, 0.9f,  1, BossKind::Lion,       Themes::Lagoon(),                                                  Goal::Landmark(L::N("Great bell tower"), L::N("Topple the great bell tower")), Goal::Vantorel(9.1f)},
        {6.7f,  1.25f, 0.66f, 3, BossKind::None,       Themes::Neon()->With({}),                                          Goal::Leveled(50),                                                             Goal::Within(150)},
        {8.9f,  1.3f,  0.76f, 1, BossKind::None,       Themes::Neon()->With({"footbridges"}),                             Goal::Kills(38),                                                               Goal::Within(185)},
        {9.55f, 1.4f,  0.88f, 1, BossKind::None,       Themes::Neon()->With({"footbridges"}),                             Goal::Leveled(70),                                                             Goal::Vantorel(9.9f)},
        {8.6f,  1.45f, 0.9f,  1, BossKind::None,       Themes::Neon()->With({}),                                          Goal::Kills(40),                                                               Goal::Within(185)},
        {9.65f, 1.5f,  0.93f, 1, BossKind::Rival,      Themes::Neon(),                                                    Goal::Landmark(L::N("Sky Tower"), L::N("Topple the Sky Tower")),               Goal::Within(220)},
    }};
    return table;
}

// clang-format on

std::optional<CanalPlan> CanalsOf(std::string_view key) {
    CanalPlan plan;
    if (key == "laceisle") {
        plan.width = 10;
        plan.lanes = true;
    } else if (key == "furnaceisle") {
        plan.xRii = 42;
        plan.zRii = 20;
        plan.fill = 0.12f;
        plan.avenue = true;
    } else if (key == "bellwater") {
        plan.xRii = 54;
        plan.zRii = 10;
        plan.fill = 0.1f;
    } else if (key == "causeway") {
        plan.island = false;
        plan.docks = true;
    } else if (key == "lionmark") {
        plan.xRii = 62;
        plan.zRii = 62;
        plan.fill = 0.08f;
        plan.grand = {{-40, 196}, {-46, 120}, {-92, 64},  {-104, 4}, {-70, -48},
                      {-4, -70},  {58, -58},  {92, -104}, {84, -200}};
        plan.paved = {{-6, 50.5f, 6, 98}, {-41.5f, 86, 87.5f, 98}, {40, 50.5f, 52, 160}};
    } else {
        return std::nullopt;
    }
    return plan;
}

std::array<CityDef, COUNT> MakeCities() {
    std::array<CityDef, COUNT> cities;
    for (int i = 0; i < COUNT; ++i) {
        const Identity& identity = IDENTITIES[i];
        const Lie& lie = LIES[i];
        const Play& play = Plays()[i];
        CityDef& def = cities[i];
        def.key = identity.key;
        def.name = identity.name;
        def.blurb = identity.blurb;
        def.seed = lie.seed;
        def.dt = lie.dt;
        def.bse0 = lie.bse0;
        def.peak = lie.peak;
        def.spread = lie.spread;
        def.maxLv = lie.maxLv;
        def.park = lie.park;
        def.plaza = lie.plaza;
        def.parking = lie.parking;
        def.plazaMax = lie.plazaMax;
        def.styles = StylesOf()[i];
        def.target = play.target;
        def.heat = play.heat;
        def.hurt = play.hurt;
        def.via = lie.via;
        def.countryside = lie.countryside;
        def.loose = lie.loose;
        def.boss = play.boss;
        def.layout = lie.layout;
        def.industrial = lie.industrial;
        def.farmland = lie.farmland;
        def.grow = play.grow;
        def.hour = lie.hour;
        def.avenue = lie.avenue;
        def.region = i / City::PER_REGION;
        def.slot = i % City::PER_REGION;
        def.maxSize = City::MAX_SIZE[def.slot];
        def.tutorial = i == 0;
        def.theme = play.theme;
        def.challenge = play.challenge;
        def.bar = play.bar;
        def.canals = CanalsOf(def.key);
        def.beach = def.layout == Layout::Village && !def.canals;
    }
    return cities;
}

}  // namespace

const std::array<CityDef, 30>& City::Cities() {
    static const std::array<CityDef, COUNT> cities = MakeCities();
    return cities;
}

const std::array<RegionDef, 6>& City::Regions() {
    // clang-format off
    static const std::array<RegionDef, 6> regions = {{
        {"metro",  L::N("Metro"),      L::N("Where it starts: a seaside village, a harbour town, an old brick city, the rail yards and a crown of glass towers."), 0,  0,  true},
        {"bay",    L::N("The Bay"),    L::N("Painted houses, fog off the water, and a red bridge you could pull down."),                                           5,  5,  false},
        {"desert", L::N("The Desert"), L::N("Mud-brick towns, covered bazaars, a fortress, and pyramids out on the sand."),                                        10, 13, false},
        {"alpine", L::N("The Alps"),   L::N("Chalets under snow, a clock-tower town hall, and a castle on its crag."),                                             15, 22, false},
        {"lagoon", L::N("The Lagoon"), L::N("Canals for streets, glassworks on an island, and a winged lion on its column."),                                      20, 32, false},
        {"neon",   L::N("Neon"),       L::N("Signs over every street, cherry blossom, and a red-and-white tower."),                                                25, 42, false},
    }};
    // clang-format on
    return regions;
}

CityDef City::Endless(int seed, int region) {
    const RegionDef& home = Regions()[std::clamp<int>(region, 0, Regions().size() - 1)];
    CityDef def = Cities()[home.Capital()];
    def.key = "endless." + home.key;
    def.boss = BossKind::None;
    def.name = L::N("Free rampage");
    def.blurb = L::N("A city without end. No way out, and they never stop coming.");
    def.seed = seed;
    def.endless = true;
    def.maxSize = 5;
    def.heat = 1;
    def.hurt = 1;
    return def;
}

const std::array<Vec2, 10> City::Searchlights = {{
    {-70, -157},
    {80, -157},
    {-156, -50},
    {-156, 62},
    {156, -70},
    {156, 40},
    {-40, 151},
    {70, 151},
    {-152, 150},
    {152, -152},
}};

bool City::NearSearchlight(const Area& r, float margin) {
    return std::ranges::any_of(Searchlights, [&](const Vec2& light) {
        return light.x > r.x0 - margin && light.x < r.x1 + margin && light.y > r.z0 - margin && light.y < r.z1 + margin;
    });
}

const std::array<std::string_view, 11> City::BoxPaint = {"#b8352d", "#2d5f8a", "#3f7a4a", "#e07a2a",
                                                         "#8a8f94", "#d9a31c", "#2f8a80", "#e9e6df",
                                                         "#6b2f45", "#c9442e", "#355c7d"};

const std::string_view City::BellTowerLabel = L::N("Bell tower");
const std::string_view City::ClockTowerLabel = L::N("Clock tower");
const std::string_view City::FishMarketLabel = L::N("Fish market");
const std::string_view City::ShipLabel = L::N("Container ship");
const std::string_view City::PyramidTowerLabel = L::N("Pyramid Tower");

const std::vector<std::string>& City::TILE_LANDMARKS(std::string_view region) {
    static const std::vector<std::string> none, bay = {"pyramidTower"}, desert = {"bazaar"}, alpine = {"townhall"},
                                                neon = {"tower", "footbridges"}, lagoon = {"belltower", "clocktower"};
    return region == "bay"      ? bay
           : region == "desert" ? desert
           : region == "alpine" ? alpine
           : region == "neon"   ? neon
           : region == "lagoon" ? lagoon
                                : none;
}

}  // namespace vantorel
