// What each part of the drawing costs the graphics card. The game stands still, its camera is drawn several times a
// frame until the card has enough to do, and then one thing after another is switched off and the time taken again.
#pragma once

#include <string>
#include <vector>

#include "Engine/Task.h"

namespace vantorel {

struct GpuProbe {
    // What frames cost, summed up.
    struct Counts {
        double gpuMs = 0, cpuMs = 0, renderMs = 0;  // the processor's time, and the part of it that goes into drawing
        double triangles = 0, vertices = 0, draws = 0, passes = 0, casters = 0, uploadKB = 0;
        int frames = 0;

        void Sample();  // adds the last frame
        double Per(double sum) const { return frames > 0 ? sum / frames : 0; }
        std::string Line() const;  // "812k tris, 960k verts, 240 draws, …"; empty without frames
    };

    struct Result {
        std::string name;
        float gpuMs = 0;      // milliseconds of a frame with this one change
        float perRender = 0;  // of one of its pictures
        float saves = 0;      // against the unchanged picture
    };
    struct Sweep {
        int k = 0;                    // pictures drawn in each frame
        float scale = 0;              // their size
        std::string tier;             // of quality
        float baseMs = 0, endMs = 0;  // one unchanged picture, at the beginning and at the end
        float hudMs = 0;              // the interface
        std::vector<Result> results;
        std::string note;  // why nothing was measured

        std::string Line() const;
    };

    // The simulation stands still meanwhile. `only`: the names of the changes to try; empty: all. What was changed is
    // put back at the end, also when the scene goes before that. `sweep` has to live as long.
    static Task<void> Run(Sweep& sweep, std::vector<std::string> only);
    inline static bool Running = false;

    inline static int Settle = 10, Measure = 24;  // frames before a measurement, and of one

    static int Renders(float ms);  // pictures a frame, where one takes so long
};

}  // namespace vantorel
