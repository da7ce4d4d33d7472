// One car, squad or aircraft in play, or its wreck. The army owns it; whoever else keeps one holds a Ref.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/Sim/Army/UType.h"

namespace vantorel {

class Material;
class MeshRenderer;
class Node;

struct Unit : Mortal {
    explicit Unit(UType type, const UDef& def) : type(type), def(def), label(def.label) {}

    const UType type;
    const UDef& def;
    int id = 0;  // counts up from 1 in each run; recorded duels know a unit by it
    std::string label;
    bool boat = false;  // police and tanks of a floating city
    bool alive = true;

    Vec3 pos{0};  // what drives is drawn beside it, by `lane`, and what flies above it, by `lift`
    Vec3 vel{0};  // of jets, interceptors, bombers and everything that falls
    float heading = 0;
    float pitch = 0, bank = 0;  // of helicopters
    float t = 0;                // age
    float wreckT = 0;           // since its end
    Vec3 spin{0};               // of a wreck, radians a second

    float cd = 0;     // until it may fire again
    float bombT = 0;  // second timer: the next bomb, missile, squad or launcher rocket
    int bombs = 0;    // what is left to release
    bool engaged = false;

    float lane = 0;  // metres to the right of the middle of the road
    int toN = 0, fromN = 0;

    int dir = 0;  // side to which a helicopter circles or turns
    float orbit = 0, r = 0, alt = 0;
    float lift = 0;   // metres by which an aircraft leaves its course to clear the roofs
    float climb = 0;  // the same in a second
    int phase = 0;    // of a transport: approach, unloading, leaving
    Vec3 spot{0};     // where it lands
    bool hasSpot = false;
    Vec3 target{0};  // on the ground, of a pass
    bool passed = false;

    Vec3 beam{0};  // direction of its searchlight, smoothed
    bool hasBeam = false;

    Ref<Node> mesh;  // the root of its model
    Ref<Node> turret, rotor, rotor2;
    std::array<Ref<MeshRenderer>, 2> lights;  // of a police car's light bar
    std::shared_ptr<Material> pool;           // the light that it throws on the road
    std::vector<Ref<Node>> fx;                // go out with the unit
    std::vector<Ref<MeshRenderer>> renderers;
};

}  // namespace vantorel
