#pragma once

namespace vantorel {

struct ExplodeOpts {
    bool noDust = false;
    bool noUnits = false;  // units nearby survive
    float hurt = 0;        // damage to the kaiju
    float hurtR = 0;       // its reach; 0.6 of the blast's radius unless given
    bool set = false;      // filled in by the caller
};

}  // namespace vantorel
