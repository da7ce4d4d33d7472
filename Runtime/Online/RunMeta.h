// What the online lists and documents say about an uploaded run, and the lists themselves.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "Engine/DateTime.h"
#include "Runtime/Duels/DuelRec.h"
#include "Runtime/Online/Fs.h"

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

    static std::string NewId();
    static bool ValidId(std::string_view id);
    static std::string OwnerOf(std::string_view uid);  // the hash that stands for an account in lists

    // The names of the fields that Fields writes and TryRead reads.
    static const std::vector<std::string>& LISTED();

    static RunMeta Of(const DuelRec& run, const std::string& uid, const std::string& name, int league);
    static std::optional<RunMeta> TryRead(const Json::Value& document);
    static std::optional<RunMeta> TryRow(std::string_view line);  // of a league list

    std::string Coll() const { return coll.empty() ? "runs" : coll; }
    FsFields Fields() const;
};

// The add-ons of a run as text; empty for runs from before there were any.
struct Addons {
    static std::string Of(const DuelRec& run) { return run.version >= 6 ? run.addons.ToString() : ""; }
};

// A league's runs, kept varied by the service: so many in each band of scores.
struct RunList {
    std::vector<RunMeta> rows;
    double b0 = 6;     // adjusted score at the lower edge of the first band
    double bw = 0.25;  // width of a band
    double ra = 12;    // hours after which a run may be replaced
    int bn = 18;       // bands
    int S = 6;         // runs wanted in each
    int cap = 12;      // runs of one owner
    bool thin = true;  // more runs are wanted, also from those who uploaded lately
    bool missing = false;

    static RunList Read(const Json::Value& document);
    int Band(double adjusted) const;
};

// An online rival: first with a track to race against, then with the whole run.
struct Rival {
    RunMeta meta;
    RunRef rec;
    RunRef full;
};

}  // namespace vantorel
