#include "Runtime/Online/OnlineAuth.h"

#include <algorithm>
#include <cmath>

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Engine/Web.h"
#include "Runtime/Online/Json.h"

namespace vantorel {

std::string OnlineAuth::Uid() { return Store::Text(K_UID); }
bool OnlineAuth::Disabled() { return Store::Text(K_OFF) == "1"; }

void OnlineAuth::SignOut() {
    Expired();
    Store::Delete(K_UID);
    Store::Delete(K_REFRESH);
    Store::Save();
}

Task<std::optional<std::string>> OnlineAuth::Token() {
    if (Fresh()) co_return idToken;
    if (!pending || pending->Done()) {
        if (Disabled() || wait.Waiting(Clock::Real())) co_return std::nullopt;
        pending = Fetch();
    }
    const Task<std::optional<std::string>> fetch = *pending;
    co_return co_await fetch;
}

Task<std::optional<std::string>> OnlineAuth::Fetch() {
    std::string refresh = Store::Text(K_REFRESH);
    if (refresh.empty()) co_return co_await SignUp();

    HttpAsk ask("POST", cfg.token + "/token?key=" + Web::Escape(cfg.apiKey));
    ask.Form("grant_type=refresh_token&refresh_token=" + Web::Escape(refresh));
    HttpReply reply = co_await cfg.Send(std::move(ask));
    if (Took(reply, "id_token", "refresh_token", "user_id", "expires_in")) co_return idToken;

    std::string code = OnlineConfig::ErrorOf(reply);
    if (code == "USER_DISABLED") {
        Store::SetText(K_OFF, "1");
        Store::Save();
        Log::Info("[online] this install's account is disabled: online stays off");
        co_return std::nullopt;
    }
    static constexpr const char* GONE[] = {"TOKEN_EXPIRED", "INVALID_REFRESH_TOKEN", "USER_NOT_FOUND",
                                           "MISSING_REFRESH_TOKEN", "INVALID_GRANT_TYPE"};
    if (reply.status == 400 && std::find(std::begin(GONE), std::end(GONE), code) != std::end(GONE)) {
        Log::Info("[online] the saved account is gone (" + code + "): signing up again");
        SignOut();
        co_return co_await SignUp();
    }
    Failed(reply, code);
    co_return std::nullopt;
}

Task<std::optional<std::string>> OnlineAuth::SignUp() {
    HttpAsk ask("POST", cfg.identity + "/accounts:signUp?key=" + Web::Escape(cfg.apiKey));
    ask.Json("{\"returnSecureToken\":true}");
    HttpReply reply = co_await cfg.Send(std::move(ask));
    if (Took(reply, "idToken", "refreshToken", "localId", "expiresIn")) {
        Log::Info("[online] signed up");
        co_return idToken;
    }
    Failed(reply, OnlineConfig::ErrorOf(reply));
    co_return std::nullopt;
}

// Tokens go into headers: one with a blank or a line break could add headers of its own.
static bool Clean(const std::string& token) {
    return !token.empty() &&
           std::all_of(token.begin(), token.end(), [](unsigned char c) { return c > ' ' && c != 127; });
}

bool OnlineAuth::Took(const HttpReply& reply, const char* id, const char* refresh, const char* uid,
                      const char* expires) {
    if (!reply.Ok()) return false;
    Json::Value answer = OnlineConfig::ReadShort(reply);
    auto text = [&](const char* key) {
        const std::string* value = Json::Text(answer, key);
        return value ? *value : "";
    };
    std::string token = text(id), account = text(uid), renewal = text(refresh);
    // A refresh may leave out the token that goes on being good.
    if (renewal.empty()) renewal = Store::Text(K_REFRESH);
    if (!Clean(token) || renewal.empty() || account.empty()) return false;

    double seconds = 3600;
    if (const Json::Value* value = Json::Get(answer, expires)) {
        if (const double* number = std::get_if<double>(value)) seconds = *number;
        if (const std::string* words = std::get_if<std::string>(value)) seconds = ParseDouble(*words).value_or(seconds);
    }
    idToken = token;
    idUntil = cfg.Now() + TimeSpan::Seconds(std::clamp(std::isnan(seconds) ? 0 : seconds - EARLY, 60.0, 1e6));
    Store::SetText(K_UID, account);
    Store::SetText(K_REFRESH, renewal);
    Store::Save();
    wait.Ok();
    return true;
}

void OnlineAuth::Failed(const HttpReply& reply, const std::string& why) {
    bool refused = reply.status == 400 || reply.status == 403;
    wait.Fail(Clock::Real(), refused ? 3600 : 0);
    Log::Info(Format("[online] sign-in failed: {0} {1} (next try in {2:0} s)",
                     reply.status == 0 ? "no answer" : ToText(reply.status), why, wait.Until() - Clock::Real()));
}

}  // namespace vantorel
