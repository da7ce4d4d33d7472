// All outside services at once, as the test wants them: it gives the player's answers and sees what arrives. They last
// as long as the object; before and after it nobody is there, and the game remembers none of them.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "Runtime/Services/AdService.h"
#include "Runtime/Services/AnalyticsService.h"
#include "Runtime/Services/BoardService.h"
#include "Runtime/Services/ConsentService.h"
#include "Runtime/Services/NoticeService.h"
#include "Runtime/Services/RemoteService.h"
#include "Tests/Support/Events.h"

namespace vantorel::test {

struct Services {
    Services();
    ~Services();
    Services(const Services&) = delete;
    Services& operator=(const Services&) = delete;
    static void None();  // nobody is there, as on a PC

    // Consent. Gathering waits until `answer` is completed.
    TaskSource<std::string> answer;
    std::string status = "required", purposes;
    bool adsAllowed = false, choices = false;
    int gathered = 0;

    // Analytics.
    Events<AnalyticsService::Value> events;
    std::map<std::string, std::string> properties;
    std::vector<std::string> consent;  // what was granted, each time
    int Sent(const std::string& event) const;
    // A parameter of the last event of that name.
    AnalyticsService::Value Last(const std::string& event, const std::string& param) const;

    RemoteService::Values remote;  // where they differ from the defaults

    // One ad.
    AdService::Reports ad;
    bool adReady = false, adBreaks = false;  // showing it throws
    int adLoads = 0, adShows = 0;

    // Notices.
    std::vector<NoticeService::Note> notes;
    std::optional<NoticeService::Opened> opened;

    // Boards.
    BoardService::Page page;
    std::vector<std::int64_t> top;
    std::vector<std::string> submitted;  // "987 of day 3"
    int pages = 0;

    int reviews = 0;
};

}  // namespace vantorel::test
