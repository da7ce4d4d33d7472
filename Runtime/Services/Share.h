// Sharing of pictures and clips. Nothing is shared yet.
#pragma once

namespace vantorel {

struct Share {
    static void Focus(bool) {}  // the app is in front, or not
    static void Tick() {}       // every frame while a share is pending
};

}  // namespace vantorel
