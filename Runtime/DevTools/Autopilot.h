// The player that is no human. There is none yet.
#pragma once

namespace vantorel {

class Sim;

class Autopilot {
public:
    explicit Autopilot(Sim&) {}
    void Update(float) {}
};

}  // namespace vantorel
