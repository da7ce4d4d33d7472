// The colours of everything that flies and burns, linear.
#pragma once

#include "Runtime/App/Col.h"

namespace vantorel {

struct C {
    inline static const Color dust = Col::Hex("#b9a58e");
    inline static const Color dustDark = Col::Hex("#6e645a");
    inline static const Color dustPuff = Col::Hex("#cbbca8");   // a dust puff begins with this …
    inline static const Color dustLight = Col::Hex("#e8e0d4");  // … and ends with this
    inline static const Color smoke = Col::Hex("#3b3632");
    inline static const Color smokePuff = Col::Hex("#5b544e");  // likewise of smoke
    inline static const Color smokeFar = Col::Hex("#9a948c");
    inline static const Color spray = Col::Hex("#e4eef0");   // drawn as drops
    inline static const Color vapour = Col::Hex("#ebeae8");  // as light, but air: of rockets, jets and gusts
    inline static const Color glass = Col::Mul(Col::Hex("#dff7ff"), 4);  // brighter than white: drawn as glints
    inline static const Color flash = Col::Hex("#fff1c8");
    inline static const Color fire1 = Col::Hex("#ffb24a");
    inline static const Color fire2 = Col::Hex("#ff6a2a");
    inline static const Color ember = Col::Hex("#ff8a3a");
    inline static const Color breath = Col::Hex("#7df0ff");
    inline static const Color breathCore = Col::Hex("#e8feff");
};

}  // namespace vantorel
