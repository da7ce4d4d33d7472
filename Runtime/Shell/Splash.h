// What is seen from the first moment: the game's name, and a bar that grows while the first level is built. Drawn by
// the processor, since no shader is compiled yet.
#pragma once

namespace vantorel {

struct Splash {
    static void Step();  // at the start, and after each step of the building
    static void Show();  // again, where nothing is built yet
};

}  // namespace vantorel
