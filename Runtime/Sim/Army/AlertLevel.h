// One step of the escalation.
#pragma once

namespace vantorel {

struct AlertLevel {
    const char* name;                           // English; shown through L
    float at;                                   // threat at which it begins
    int police, tank, heli, attack, transport;  // units to keep in play
    float jets, missiles, bombers;              // seconds between two attacks; 0: none
};

}  // namespace vantorel
