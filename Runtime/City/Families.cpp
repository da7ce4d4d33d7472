#include "Runtime/City/Families.h"

namespace vantorel {

const std::array<Fam, 30> Families::All = [] {
    std::array<Fam, 30> all;
    for (int i = 0; i < 30; ++i) all[i] = static_cast<Fam>(i);
    return all;
}();

const std::array<FamDef, 30>& Families::Def() {
    // clang-format off
    static const std::array<FamDef, 30> table = {{
        // name, rate, glassy, slab, wall, blocks, glass, steel, rebar, palette
        {"Office",      46000, true,  0.55f, 0.4f,  0.2f,  false, false, true,  {"#c9d4dd", "#dde2e6", "#b9c7d2", "#e3ddd2", "#aebdc8", "#d6cfc3"}},
        {"Curtain",     62000, true,  0.5f,  0.2f,  0.05f, true,  true,  false, {"#a9d0de", "#b3d6d0", "#a2bfd8", "#c6d3dc", "#b0cdbf", "#d9ccb5"}},
        {"Metal",       54000, true,  0.5f,  0.25f, 0.1f,  true,  true,  false, {"#e0e3e6", "#d2d8de", "#e6e1d6", "#c6ced6", "#d8dfd8"}},
        {"Deco",        50000, false, 0.55f, 0.55f, 0.3f,  false, false, true,  {"#efdcb9", "#e6cfa8", "#f3e7d0", "#dcc39c", "#ead6c4"}},
        {"Brutal",      30000, false, 0.7f,  0.65f, 0.35f, false, false, true,  {"#cfcac1", "#c3beb5", "#d9d4ca", "#bab6ae"}},
        {"Res",         27000, false, 0.45f, 0.4f,  0.4f,  false, false, true,  {"#f0e0c6", "#e6d0b8", "#f4e9d6", "#dcc6a8", "#f0d4ad", "#e3bfae", "#d7c8dc", "#c9d6e0"}},
        {"Brick",       19000, false, 0.45f, 0.6f,  0.75f, false, false, false, {"#c4785a", "#d08b6b", "#b3705c", "#d4a07c", "#a86a55", "#bf8068"}},
        {"Shop",        22000, false, 0.4f,  0.45f, 0.5f,  false, false, false, {"#f4c2b8", "#bfe3d4", "#f6dc8e", "#b4cdef", "#f2cba4", "#dcc8ef"}},
        {"Civil",       34000, false, 0.8f,  0.3f,  0.55f, false, false, true,  {"#c9c6bf"}},
        {"Adobe",       17000, false, 0.45f, 0.7f,  0.85f, false, false, false, {"#e8d2a8", "#e2c79a", "#efdcb8", "#d9b98a", "#f0e2c6", "#dcc3a0", "#e6c7a3", "#f2e6cf", "#e0a47a", "#d98f6a", "#e8b48e", "#f3eee4", "#f7f3ec", "#d9a066"}},
        {"Painted",     26000, false, 0.4f,  0.35f, 0.45f, false, false, false, {"#f2c7c9", "#bfe0d6", "#f5e2a8", "#c7d7ef", "#e8c9e8", "#f4d2b0", "#d9e8c0", "#f7f1e3"}},
        {"Neon",        40000, true,  0.5f,  0.35f, 0.2f,  false, false, true,  {"#b7b9bd", "#a9acb2", "#c4c2bd", "#9ea3aa", "#bfb6ad", "#c9c9cf"}},
        {"Chalet",      23000, false, 0.45f, 0.5f,  0.6f,  false, false, false, {"#f0e6d6", "#e8dcc6", "#f4ecdf", "#d9b48a", "#c9a27a", "#f1e2a8", "#dfe8cf", "#efd6cc", "#d6e2ec", "#e9c9a0"}},
        {"Stone",       30000, false, 0.6f,  0.8f,  0.9f,  false, false, false, {"#c9c3b8", "#bdb6aa", "#d2cbbf", "#b3ada3", "#cfc6b5"}},
        {"Sand",        21000, false, 0.7f,  0.9f,  0.95f, false, false, false, {"#dcc494", "#d6bc8a", "#e2cc9f", "#d9c08e"}},
        {"Lattice",     90000, false, 0.3f,  0.15f, 0.05f, false, true,  false, {"#ffffff"}},
        {"Steel",       60000, false, 0.5f,  0.2f,  0.05f, false, true,  false, {"#c9442e"}},
        {"Hull",        30000, false, 0.5f,  0.2f,  0.05f, false, true,  false, {"#2f3b4a", "#3a3434", "#24324a"}},
        {"Box",         26000, false, 0.3f,  0.15f, 0.05f, false, true,  false, {"#ffffff"}},
        {"Rock",        3000,  false, 0.9f,  1,     1,     false, false, false, {"#8f887c", "#9a9285", "#857e73"}},
        {"Palazzo",     30000, false, 0.5f,  0.7f,  0.8f,  false, false, false, {"#e9b59b", "#e8c99c", "#f1d7c1", "#da9c8b", "#f0e1c6", "#cd7a61", "#f3dea3", "#e4a78e", "#d9baa9", "#bb6e53"}},
        {"Isle",        24000, false, 0.45f, 0.6f,  0.7f,  false, false, false, {"#e8467c", "#2f6fd6", "#8cc63f", "#f28c28", "#8a5cc7", "#f5c518", "#d9342b", "#2bb5b0", "#3fa34d", "#ff6f91", "#4fb3e8", "#ffa726"}},
        {"Kiln",        26000, false, 0.5f,  0.75f, 0.8f,  false, false, false, {"#b8674c", "#ad5c46", "#c27c5c", "#a25e4a", "#b97055"}},
        {"Ducal",       60000, false, 0.55f, 0.8f,  0.85f, false, false, false, {"#f4d4ca", "#f2dcd2", "#efcfc4"}},
        {"Arcade",      42000, false, 0.55f, 0.75f, 0.85f, false, false, false, {"#efe9de", "#e9e3d8", "#f3eee6"}},
        {"Tower",       32000, false, 0.55f, 0.85f, 0.9f,  false, false, false, {"#9e5f4b", "#a8674f", "#955a48"}},
        {"PalazzoBase", 30000, false, 0.5f,  0.7f,  0.8f,  false, false, false, {"#e9b59b"}},
        {"IsleBase",    24000, false, 0.45f, 0.6f,  0.7f,  false, false, false, {"#e8467c"}},
        {"ArcadeBase",  42000, false, 0.55f, 0.75f, 0.85f, false, false, false, {"#efe9de"}},
        {"Masonry",     42000, false, 0.6f,  0.9f,  0.9f,  false, false, false, {"#eee9df"}},
    }};
    // clang-format on
    return table;
}

}  // namespace vantorel
