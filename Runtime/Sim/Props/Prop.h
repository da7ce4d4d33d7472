// Street props: the small movable things of a city.
#pragma once

#include <cstdint>
#include <limits>
#include <memory>

#include "Engine/Math.h"

namespace vantorel {

struct Chunk;

enum class PKind {
    light = 0,
    signal = 1,
    car = 2,
    bus = 3,
    tower = 4,  // water tower on a roof
    ac = 5,
    board = 6,
    spire = 7,
    bench = 8,
    planter = 9,
    fountain = 10,
    statue = 11,
    searchlight = 12,
    train = 13,
    bridge = 14,
    pole = 15,  // for mooring
    gondola = 16,
    boat = 17,
    vaporetto = 18,
    stop = 19,  // of the vaporetto
    well = 20,
    fishing = 21,
    COUNT = 22,
};

enum class PSt { ok = 0, bent = 1, crushed = 2, fly = 3, fade = 4, gone = 5 };

// What all props of a kind have in common.
struct PDef {
    PKind kind;
    float v = 0;                       // dollars
    float r = 0;                       // reach around its body point
    float h = 0;                       // height of that point
    bool bend = false, crush = false;  // what a foot does to it; neither: it flies
    bool shadow = false;
    const char* label = nullptr;  // English callout, or none
};

// Drives the roads or canals.
struct CarDrive {
    int to = 0, from = -1;  // nodes of the net
    Vec3 lp = Vec3(0);      // its point on the line between them
    float speed = 0;
    float lane = 0;  // metres to the right of that line
    bool flee = false;
};

// Runs along x on the elevated road.
struct Rail {
    float x = 0, z = 0;
    float speed = 0;
    int dir = 1;
    bool lead = false;  // first car of a train
};

// Where a searchlight looks.
struct SLState {
    Vec3 aim = Vec3(0);
    float yaw = 0, pitch = 0;
    float ph = 0;  // so that they don't sway in step
    bool track = false;
};

struct Prop {
    static constexpr std::int64_t UNHASHED = std::numeric_limits<std::int64_t>::min();

    PKind k = PKind::light;
    Vec3 pos = Vec3(0);  // of its foot
    Vec3 v = Vec3(0);    // while it flies
    Vec3 w = Vec3(0);    // spin about its own axes
    float yaw = 0;
    float t = 0;        // seconds in its state
    float burning = 0;  // seconds left
    Quat q = Quat(1, 0, 0, 0);
    Vec3 s = Vec3(1);
    PSt st = PSt::ok;
    bool paid = false;           // in this run
    std::int64_t hk = UNHASHED;  // cell of the spatial hash
    int i = 0;                   // its instance in the kind's batches
    Color paint{1, 1, 1, 1};
    std::unique_ptr<CarDrive> drive;
    std::unique_ptr<Rail> rail;
    Chunk* chunk = nullptr;  // whose roof it stands on
    Vec3 rel = Vec3(0);      // from that chunk's centre

    // How every run begins.
    Vec3 homePos = Vec3(0);
    float homeYaw = 0;
    std::unique_ptr<CarDrive> homeDrive;
    std::unique_ptr<Rail> homeRail;
    std::unique_ptr<SLState> sl;
};

}  // namespace vantorel
