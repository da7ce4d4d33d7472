// Word from another player: they beat a run of this one's.
#pragma once

#include <optional>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/Online/Json.h"

namespace vantorel {

struct Beat {
    std::string id;
    std::string run;    // the beaten one
    std::string owner;  // account of the beaten player
    std::string uid;    // and of the one who won
    std::string name;
    std::string by;  // the run that won, where it was uploaded
    double score = 0;
    double mine = 0;
    int seed = 0;
    DateTime created;

    static std::optional<Beat> TryRead(const Json::Value& document);
    std::string Region() const;  // where, as it stands inside a sentence
    std::string Line() const;
};

}  // namespace vantorel
