#include "Runtime/Hud/Map/ToldCampaign.h"

#include <algorithm>

#include "Runtime/City/City.h"
#include "Runtime/Meta/Progress.h"

namespace vantorel {

int ToldCampaign::StarMask(int town) const { return town == pick ? mask : Progress::StarMask(town); }

bool ToldCampaign::Beaten(int town) const { return town == pick ? mask != 0 : Progress::Beaten(town); }

bool ToldCampaign::Shut(int any) const { return std::ranges::find(shut, any) != shut.end(); }

bool ToldCampaign::Open(int any) const { return Progress::IsUnlocked(any) && !Shut(any); }

int ToldCampaign::NextTown(int region) const {
    const int first = City::Regions()[region].first;
    for (int town = first; town < first + City::PER_REGION; ++town)
        if (Open(town) && !Beaten(town)) return town;
    return -1;
}

}  // namespace vantorel
