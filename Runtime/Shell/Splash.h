// What is seen from the first moment: the game's name, and a bar that grows while the first level is built. Drawn by
// the processor, since no shader is compiled yet.
#pragma once

namespace vantorel {

struct Splash {
    static void Show();  // at the start, and after each step of the building
};

}  // namespace vantorel
