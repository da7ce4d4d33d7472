// What the sections of a simulation step cost, in milliseconds.
#pragma once

#include <array>
#include <string>

namespace vantorel {

struct Prof {
    enum Section { Monster, Sync, Units, Physics, After, Frags, Props, Effects, Rest };
    static constexpr std::array<const char*, 9> Names = {"monster", "sync",  "units", "physics", "after",
                                                         "frags",   "props", "fx",    "rest"};
    inline static std::array<float, 9> Ms{};    // moving averages
    inline static std::array<float, 9> Peak{};  // since the last reset

    static void Begin();
    static void Mark(Section section);  // ends it; the next one begins
    static void ResetPeaks() { Peak = {}; }
    static std::string Line();  // "monster 0.84/2.1  sync …"

private:
    inline static double last = 0;
};

}  // namespace vantorel
