#pragma once

namespace vantorel {

// The kinds of decoration that dress a building. Set pieces plan some of them; the dressing makes the rest.
enum class DK {
    trim = 0,
    ledge = 1,
    rail = 2,
    plinth = 3,
    stair = 4,
    solar = 5,
    vent = 6,
    green = 7,
    shrub = 8,
    pad = 9,
    padRing = 10,
    dish = 11,
    awning = 12,
    dash = 13,
    track = 14,
    dome = 15,
    cap = 16,
    drum = 17,
    pitch = 18,
    chimney = 19,
    sign = 20,
    merlon = 21,
    hip = 22,
    lantern = 23,
    ball = 24,
    COUNT = 25,
};

}  // namespace vantorel
