#pragma once

#include <string>

namespace vantorel {

enum class GoalKind { None = 0, Leveled = 1, Kills = 2, Landmark = 3, Vantorel = 4, Time = 5 };

// What a city asks of the player beside the escape.
struct Goal {
    GoalKind kind = GoalKind::None;
    float n = 0;        // a count, a score or seconds
    std::string label;  // Landmark: the end of the label of the buildings to bring down
    std::string what;   // Landmark: the goal in English

    static Goal Leveled(int n) { return {GoalKind::Leveled, static_cast<float>(n), {}, {}}; }
    static Goal Kills(int n) { return {GoalKind::Kills, static_cast<float>(n), {}, {}}; }
    static Goal Landmark(std::string label, std::string what) {
        return {GoalKind::Landmark, 0, std::move(label), std::move(what)};
    }
    static Goal Vantorel(float m) { return {GoalKind::Vantorel, m, {}, {}}; }
    static Goal Within(float secs) { return {GoalKind::Time, secs, {}, {}}; }

    std::string Text() const;  // as the player reads it
};

}  // namespace vantorel
