// The campaign as the map tells it: what a running show has yet to tell is as it was before.
#pragma once

#include <vector>

namespace vantorel {

struct ToldCampaign {
    int pick = -1;  // the town that was won, with these stars so far
    int mask = 0;
    int unlanded = 0;       // its new stars that are still in the air
    std::vector<int> shut;  // picks whose locks are still to break

    int StarMask(int town) const;
    bool Beaten(int town) const;
    bool Shut(int any) const;        // a town or a daily city: its lock is still to break
    bool Open(int any) const;        // it can be played, and its lock is broken
    int NextTown(int region) const;  // the first that is open and not won, or -1
};

}  // namespace vantorel
