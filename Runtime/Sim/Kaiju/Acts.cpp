// The attack moves: how they are asked for, chained, posed, and what they strike.
#include "Runtime/Sim/Kaiju/Moves.h"

namespace vantorel {

const Sim::TL& Sim::MV(Act act) {
    switch (act) {
        case Act::Sweep:
            return SW;
        case Act::Slam:
            return SL;
        case Act::Stomp:
            return ST;
        case Act::Grab:
            return GB;
        default:
            return LP;
    }
}

void Sim::QueueAct(Act) {}
void Sim::StartAct(Act) {}
void Sim::Roar(float, float) {}

}  // namespace vantorel
