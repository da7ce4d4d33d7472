// The state of a run.
#pragma once

namespace vantorel {

enum class GS { Title = 0, Play = 1, Dying = 2, Over = 3, Escape = 4, Won = 5 };

struct GState {
    GS state = GS::Title;
};

}  // namespace vantorel
