// The pool of flying fragments. Its slots are the records of one batch; those in use lie packed at the front.
#pragma once

#include <deque>
#include <vector>

#include "Runtime/App/Platform.h"
#include "Runtime/Sim/Wreck/Frag.h"
#include "Runtime/Sim/Wreck/Piece.h"

namespace vantorel {

class Sim;
struct FragInst;

constexpr int FRAG_MAX = Platform::IsMobile ? 1800 : 4200;

struct FragPool {
    std::vector<Frag*> frags;   // all that weren't dropped yet, in no order
    std::vector<Frag*> slotOf;  // by slot
    int frameN = 0;             // updates so far: dear checks are spread over several

    // Those at rest, the longest first: they make room when the pool is full.
    struct Rested {
        Frag* frag;
        unsigned serial;
    };
    std::vector<Rested> rubbleQ;
    size_t rubbleAt = 0;  // its front

    std::deque<Frag> stock;
    std::vector<Frag*> unused;
    std::vector<Piece> pieces;  // of what is breaking just now
};

// What the shader needs of a piece: its cuts (the first two count), chance, the depth of its roughness in metres, and
// its steel rods.
FragInst FragRecord(const Piece& piece, const Cuts& cuts, float chance, float rough, int rods);

int AllocFrag(Sim& sim);  // a slot, or -1
void FreeFrag(Sim& sim, Frag& f);
void WriteFrag(Sim& sim, const Frag& f);
void SplitFrag(Sim& sim, Frag& f, float impact);  // the speed at which it landed, 0 where it crumbles by itself
void BreakPiece(const Frag& f, std::vector<Piece>& out);
void RestFrag(Sim& sim, Frag& f);
void WakeFrag(Frag& f, const Vec3& vel, float spin);

// The turn that lays a box on its best face; `downFace` tells which, numbered as in CutInsets.
Quat SettleTarget(const Quat& q, const Vec3& size, int& downFace);
float ExtY(const Quat& q, const Vec3& size);  // half the height that a turned box takes up

// A crumb of glass that glitters as it falls.
struct GlintDef {
    float wide, high;    // range of its speed
    float size, sizeBy;  // least, and how much more by chance
    float life, lifeBy;
};
void Glint(Sim& sim, const Vec3& p, const Vec3& drift, const GlintDef& def);

}  // namespace vantorel
