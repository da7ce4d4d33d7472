// Reads the interface of a run after every frame, as a player does, and notes which words can't be read, since they lie
// on each other, on a button or outside the picture, and which hide what the player has to see.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "Engine/Math.h"

namespace vantorel::test {

class Onlooker {
public:
    void Look(float seconds);  // at a frame that lasted so long

    struct Fault {
        float since = 0, longest = 0, total = 0;  // seconds: at a stretch until now, at most, together
        float at = 0;                             // of the run, when the longest stretch began
        std::string text;                         // what was to be read then
        bool seen = false;                        // in this frame
    };
    // By what lies where.
    std::map<std::string, Fault> faults;
    // Those that lasted longer, a line each: words that can't be read, and words that hide something.
    std::string Complaints(float unread, float hiding) const;

private:
    void Note(const std::string& what, const std::string& text);
    float clock = 0;
};

}  // namespace vantorel::test
