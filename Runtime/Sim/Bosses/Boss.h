// The one who waits at the end of a region. Each kind builds its model and fills in this record, then moves it.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "Engine/Math.h"
#include "Engine/Ref.h"
#include "Runtime/City/CityDef.h"

namespace vantorel {

class Material;
class Node;

// What only one kind has: its source derives a record of its own.
struct BossData {
    virtual ~BossData() = default;
};

struct Boss : Mortal {
    struct Sphere {  // what can be hit: it follows its node
        Ref<Node> node;
        Vec3 local;
        float r;  // times `scale`
    };

    BossKind kind = BossKind::None;
    const char* name = "Boss";      // English; shown through L
    const char* title = "Warning";  // the line above it at the entrance
    float hp = 300, maxHp = 300;
    float value = 0;  // dollars
    bool dying = false, dead = false;
    bool enraged = false;                              // below half its health, once and for all
    float Fury() const { return enraged ? 1.3f : 1; }  // how much faster it then attacks
    int lastHitId = 0;
    float t = 0;       // seconds since it came
    float flash = 0;   // 1 right after a hit
    float deathT = 0;  // since its last blow
    float deadT = 0;   // since it lies still

    Vec3 pos{0};
    float heading = 0;
    float scale = 1;
    float walkPh = 0;  // phase of its steps
    float feet = 0;    // metres from its middle to each of them, if it wades
    float wade = 0;    // how far below `pos` they are, as a height; all else goes on as if it stood on the surface

    Ref<Node> root;
    std::vector<Sphere> body;
    std::map<std::string, Ref<Node>> part;
    std::shared_ptr<Material> bodyMat, glowMat;  // its own copies, or none
    Color bodyEmis{0, 0, 0, 1}, glowEmis{0, 0, 0, 1};
    Color flashCol{0.9f, 0.72f, 0.55f, 1};

    // What it does. 0 is walking or waiting, -1 an entrance that nothing interrupts.
    int act = 0;
    float actT = 0;
    float greatCd = 0;        // until its great attack: once that is over, its weak point opens
    float crushT = 0;         // until its body breaks houses again
    Vec3 aim{0}, lockAim{0};  // what its beam or flame follows, and where the beam fires; zero: none
    Vec3 from{0}, to{0};      // the way of a jump, charge, dive or gale

    // Joints don't jump as one act follows another: see TakeOver.
    int posed = 0;    // the act that has the pose
    float takeT = 0;  // until it has all of it
    float step = 0;   // seconds of this frame

    // The weak point shows for `stagger` more seconds, and every hit counts twice.
    float stagger = 0, staggerMax = 0;
    float coreR = 1;
    Ref<Node> core;
    std::shared_ptr<Material> coreMat;

    Ref<Node> beam;
    std::shared_ptr<Material> beamMat;

    std::shared_ptr<BossData> data;
    template <class T>
    T& Data() const {
        return dynamic_cast<T&>(*data);
    }
};

}  // namespace vantorel
