// The world map. There is none yet, so it never covers the screen.
#pragma once

namespace vantorel {

struct MapWorld {
    inline static MapWorld* Active = nullptr;
    static bool Covering() { return false; }

    void ApplyLook() {}
    void Destroy() {}
};

}  // namespace vantorel
