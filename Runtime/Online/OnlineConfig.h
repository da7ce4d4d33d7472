// What every request to the backend needs: addresses, key, transport, and the server's clock, learned from its replies.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "Engine/DateTime.h"
#include "Runtime/Online/Http.h"
#include "Runtime/Online/Json.h"

namespace vantorel {

struct OnlineConfig {
    std::string apiKey;
    std::string projectId;
    std::string identity;  // addresses: of the sign-up,
    std::string token;     // of the tokens,
    std::string dbBase;    // and of the documents
    std::shared_ptr<IHttp> http;
    std::function<DateTime()> clock;             // UTC
    std::map<std::string, std::string> headers;  // sent with everything

    OnlineConfig();
    // From the file "online.cfg" in the data folder (lines "name = value") and the environment, which wins:
    // VANTOREL_ONLINE_KEY, _PROJECT, _SIGNUP, _TOKEN and _DOCUMENTS for the names key, project, signup, token,
    // documents.
    static OnlineConfig Read();
    bool Complete() const;

    DateTime Now() const { return clock(); }
    DateTime ServerNow() const { return clock() + skew; }

    Task<HttpReply> Send(HttpAsk ask);  // once; trying again is the caller's business
    void SawDate(const std::string& date);

    // A sign-in, an error or a counter. They are short: a long text isn't read, which would stop the picture.
    static Json::Value ReadShort(const HttpReply& reply);
    static std::string ErrorOf(const HttpReply& reply);  // the error's code, "TOKEN_EXPIRED"; empty where there is none

private:
    TimeSpan skew;  // how far the server's clock is ahead
};

// Keeps a client quiet after failures, longer each time. Times are those of Clock::Real: nobody sets that one.
class Backoff {
public:
    Backoff(double firstSeconds, double maxSeconds) : first(firstSeconds), max(maxSeconds) {}

    bool Waiting(double now) const { return now < until; }
    void Fail(double now, double atLeastSeconds);
    void Ok() {
        fails = 0;
        until = 0;
    }
    double Until() const { return until; }

private:
    double first, max;
    int fails = 0;
    double until = 0;
};

}  // namespace vantorel
