// What the online lists and documents say about an uploaded run.
#pragma once

#include <string>

#include "Engine/DateTime.h"

namespace vantorel {

struct RunMeta {
    std::string id;    // 20 letters and digits
    std::string uid;   // the owner's account in a document; a hash of it in a list
    std::string name;  // the owner's display name
    std::string skin, kit, addons, platform, app;
    int league = 0;
    int power = 0;
    int version = 0;
    int seed = 0;
    double score = 0;  // dollars
    double vantorel = 0;
    double hurt = 0;
    double length = 0;
    DateTime created;
    bool synthetic = false;
    int mode = 0;
    std::string coll;  // "runs" or "bots"; empty: "runs"
    DateTime listed;
};

}  // namespace vantorel
