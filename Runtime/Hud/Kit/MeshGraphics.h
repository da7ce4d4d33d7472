// Lines, rulers and frames that are drawn by their owner's numbers. Whoever changes a field calls Rebuild().
#pragma once

#include <vector>

#include "Engine/Canvas/Graphic.h"

namespace vantorel {

// A trace across the rectangle through samples in [-1, 1]; the first `count` of them are drawn.
class TraceGraphic : public MeshGraphic {
public:
    using MeshGraphic::MeshGraphic;
    std::vector<float> ys;
    int count = 0;
    float thickness = 2, feather = 0.75f;

protected:
    void Fill(MeshFill& mesh) const override;
};

// An arrowhead that points to the right.
class TriGraphic : public MeshGraphic {
public:
    using MeshGraphic::MeshGraphic;

protected:
    void Fill(MeshFill& mesh) const override;
};

// A line with mitred joints and soft edges, through points measured from the rectangle's lower left.
class InkLine : public MeshGraphic {
public:
    using MeshGraphic::MeshGraphic;
    std::vector<Vec2> pts;
    int count = 0;  // points in use
    float thickness = 2, feather = 0.75f;

protected:
    void Fill(MeshFill& mesh) const override;
};

class Ruler : public MeshGraphic {
public:
    using MeshGraphic::MeshGraphic;
    int ticks = 20;  // intervals
    int major = 5;   // every so many ticks is a long one
    float line = 1, minorH = 3, majorH = 6;
    bool baseline = true;

protected:
    void Fill(MeshFill& mesh) const override;
};

// Two outlines, the thin one inside the bold one.
class StampFrame : public MeshGraphic {
public:
    using MeshGraphic::MeshGraphic;
    float outer = 1.6f, inner = 0.8f, gap = 1.4f;

protected:
    void Fill(MeshFill& mesh) const override;
};

}  // namespace vantorel
