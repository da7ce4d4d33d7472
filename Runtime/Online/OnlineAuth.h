// The installation's account: anonymous, made without asking, and what every request to the documents is signed with.
#pragma once

#include <optional>
#include <string>

#include "Runtime/Online/OnlineConfig.h"

namespace vantorel {

class OnlineAuth {
public:
    static constexpr const char* K_UID = "vantorel.online.uid";
    static constexpr const char* K_REFRESH = "vantorel.online.refresh";
    static constexpr const char* K_OFF = "vantorel.online.disabled";
    static constexpr int EARLY = 300;  // seconds before its end that a token is given up

    explicit OnlineAuth(OnlineConfig& config) : cfg(config) {}

    static std::string Uid();
    static bool Disabled();  // by the service, for good

    // A token to sign with, or nothing when none can be had now. Several callers share one request.
    Task<std::optional<std::string>> Token();
    void Expired() { idToken.clear(); }
    void SignOut();  // the next token comes with a new account

    const Backoff& Wait() const { return wait; }

private:
    OnlineConfig& cfg;
    Backoff wait{5, 600};
    std::string idToken;
    DateTime idUntil;
    std::optional<Task<std::optional<std::string>>> pending;

    bool Fresh() const { return !idToken.empty() && cfg.Now() < idUntil; }
    Task<std::optional<std::string>> Fetch();
    Task<std::optional<std::string>> SignUp();
    bool Took(const HttpReply& reply, const char* id, const char* refresh, const char* uid, const char* expires);
    void Failed(const HttpReply& reply, const std::string& why);
};

}  // namespace vantorel
