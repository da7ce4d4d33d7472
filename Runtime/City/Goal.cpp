#include "Runtime/City/Goal.h"

#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"

namespace vantorel {

std::string Goal::Text() const {
    switch (kind) {
        case GoalKind::Leveled:
            return L::F("Level {0:0} buildings", n);
        case GoalKind::Kills:
            return L::F("Destroy {0:0} military units", n);
        case GoalKind::Landmark:
            return L::T(what);
        case GoalKind::Vantorel:
            return L::F("Escape at M {0} or more", Score::TargetText(n));
        case GoalKind::Time:
            return L::F("Escape inside {0}", Score::Clock(n));
        case GoalKind::None:
            break;
    }
    return {};
}

}  // namespace vantorel
