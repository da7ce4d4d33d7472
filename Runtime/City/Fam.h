#pragma once

namespace vantorel {

// The building families: palette, worth and way of breaking. The order is also that of the facade atlas.
enum class Fam {
    Office = 0,
    Curtain = 1,
    Metal = 2,
    Deco = 3,
    Brutal = 4,
    Res = 5,
    Brick = 6,
    Shop = 7,
    Civil = 8,
    Adobe = 9,
    Painted = 10,
    Neon = 11,
    Chalet = 12,
    Stone = 13,
    Sand = 14,
    Lattice = 15,
    Steel = 16,
    Hull = 17,
    Box = 18,
    Rock = 19,
    Palazzo = 20,
    Isle = 21,
    Kiln = 22,
    Ducal = 23,
    Arcade = 24,
    Tower = 25,
    PalazzoBase = 26,
    IsleBase = 27,
    ArcadeBase = 28,
    Masonry = 29,
};

}  // namespace vantorel
