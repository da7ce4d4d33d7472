#include "Runtime/Online/DuelsClient.h"

#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Web.h"

namespace vantorel {

DuelsClient::DuelsClient(OnlineConfig config) : cfg(std::move(config)), auth(cfg) {}

Task<bool> DuelsClient::SignIn() {
    auto keep = shared_from_this();
    std::optional<std::string> token = co_await auth.Token();
    co_return token.has_value();
}

std::string DuelsClient::Root() const {
    return cfg.dbBase + "/projects/" + Web::Escape(cfg.projectId) + "/databases/(default)/documents";
}

std::string DuelsClient::Name(const std::string& path) const {
    return "projects/" + cfg.projectId + "/databases/(default)/documents/" + path;
}

Task<DuelsClient::Answer> DuelsClient::Call(std::string method, std::string url, std::string json) {
    auto keep = shared_from_this();
    if (wait.Waiting(Clock::Real())) co_return std::nullopt;
    for (int tries = 1;; tries++) {
        std::optional<std::string> token = co_await auth.Token();
        if (!token) co_return std::nullopt;
        HttpAsk ask(method, url);
        if (method == "GET") ask.timeout = 30;
        if (!json.empty()) ask.Json(json);
        ask.headers["Authorization"] = "Bearer " + *token;
        HttpReply reply = co_await cfg.Send(std::move(ask));
        if (reply.status == 401 && tries == 1) {
            auth.Expired();
            continue;
        }
        if (reply.status == 0 || reply.status >= 500)
            wait.Fail(Clock::Real(), 0);
        else if (reply.status == 429)
            wait.Fail(Clock::Real(), 1800);
        else
            wait.Ok();
        co_return reply;
    }
}

Task<DuelsClient::Answer> DuelsClient::Commit(std::string writes) {
    return Call("POST", Root() + ":commit", "{\"writes\":[" + writes + "]}");
}

std::string DuelsClient::Why(const Answer& answer) {
    if (!answer) return "not sent (offline, signed out or waiting)";
    if (answer->status == 0) return "no answer";
    return Format("{0} {1}", answer->status, OnlineConfig::ErrorOf(*answer));
}

std::string DuelsClient::Create(const std::string& path, const FsFields& fields) const {
    return "{\"update\":{\"name\":" + Json::Quote(Name(path)) + ",\"fields\":" + fields.Text() +
           "},\"updateTransforms\":[{\"fieldPath\":\"created\",\"setToServerValue\":\"REQUEST_TIME\"}]"
           ",\"currentDocument\":{\"exists\":false}}";
}

}  // namespace vantorel
