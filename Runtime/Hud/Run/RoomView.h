// What of the picture is taken: by plates and buttons, by what is said, and by what the player has to see. Whoever says
// something asks here for a place.
#pragma once

#include <vector>

#include "Runtime/Hud/Kit/HudPart.h"

namespace vantorel {

struct Boss;

class RoomView : public HudPart {
public:
    using HudPart::HudPart;

    // Units of the canvas, from its lower left.
    struct Box {
        Vec2 low{0}, high{0};
        static Box Around(Vec2 middle, Vec2 size) { return {middle - size / 2.0f, middle + size / 2.0f}; }
        float Shared(const Box& other) const;    // area
        float Distance(const Box& other) const;  // 0 where they touch
    };
    // Each gives way to those before it, and stamps to one another.
    enum class Who { Plate, Sight, Banner, Pointer, Name, Stamp };

    void Build();    // when all widgets are there
    void Measure();  // every frame
    Box BoxOf(const Rect& node) const;
    // The way to the nearest place inside the picture where it hides nothing, or else the least; none where it may
    // stay. Whoever settles looks for a margin, too.
    Vec2 Way(const Box& box, Who who, const Rect* self = nullptr, float margin = 0) const;
    bool Free(const Box& box, Who who, const Rect* self) const;  // it hides nothing there
    void Settle(const Rect* self, const Box& box);               // it went there since the last measure
    float Pale(const Box& name) const;                           // 0 close to a plate, 1 far from all

private:
    struct Taken {
        Box box;
        Who who;
        const Rect* rect = nullptr;  // none of a sight
        float alpha = 1;
    };
    void Take(const Rect* node, Who who);
    void TakeSight(const Vec3& p, float metres);
    void TakeBoss(const Boss& boss);
    bool Minds(Who who, const Rect* self, const Taken& one) const;

    std::vector<const Rect*> plates;
    std::vector<Taken> taken;
};

}  // namespace vantorel
