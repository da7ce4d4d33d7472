// The state of a run. Every topic reads and writes it.
#pragma once

namespace vantorel {

enum class GS { Title = 0, Play = 1, Dying = 2, Over = 3, Escape = 4, Won = 5 };

// Times in seconds. What the clock of the run, `t`, is compared with has to be reset with it.
struct GState {
    float xp = 0;      // growth experience, in dollars
    float growCd = 0;  // until the next growth step may happen
    float stop = 0;    // hit-stop left
    float jolt = 0;    // offset of the camera, on a spring
    float joltV = 0;
    float slow = 0;    // slow motion left
    float slowCd = 0;  // the moment on `t` from which slow motion may start again
    float t = 0;       // played, in simulated time
    float damage = 0;  // dollars destroyed
    float combo = 0;   // hits in the running combo
    float comboT = 0;  // until it lapses
    float mult = 1;    // score multiplier, 1 to 3
    float trauma = 0;  // camera shake, 0 to 1
    float jetCd = 8;   // until the next of each of them
    float spawnCd = 2;
    float best = 0;    // the city's best score; outlives the run
    float overAt = 0;  // real time at which the run ended; outlives the run
    float missileCd = 10;
    float bomberCd = 12;
    float transportCd = 6;
    float pressure = 1;    // of the military: divides the spawn interval
    int kills = 0;         // military units destroyed
    int leveled = 0;       // buildings leveled
    int level = 1;         // of the alert, 1 to 5
    GS state = GS::Title;  // outlives the run
};

}  // namespace vantorel
