// What a run is played for, and how it ends: goals, rewards, power-ups, the portal.
#pragma once

namespace vantorel {

struct GoalState {};

}  // namespace vantorel
