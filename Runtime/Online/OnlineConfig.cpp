#include "Runtime/Online/OnlineConfig.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "Engine/Clock.h"
#include "Engine/Files.h"
#include "Engine/Split.h"

namespace vantorel {

OnlineConfig::OnlineConfig() : clock(Clock::Utc) {}

OnlineConfig OnlineConfig::Read() {
    std::map<std::string, std::string> values;
    std::string file = Files::ReadText(Files::Data() / "online.cfg").value_or("");
    for (std::string_view line : Split(file, '\n'))
        if (size_t equals = line.find('='); equals != line.npos && !line.starts_with('#'))
            values[Trimmed(line.substr(0, equals))] = Trimmed(line.substr(equals + 1));
    auto value = [&](const char* name, const char* variable) {
        const char* set = std::getenv(variable);
        return set ? std::string(set) : values[name];
    };
    OnlineConfig config;
    config.apiKey = value("key", "VANTOREL_ONLINE_KEY");
    config.projectId = value("project", "VANTOREL_ONLINE_PROJECT");
    config.identity = value("signup", "VANTOREL_ONLINE_SIGNUP");
    config.token = value("token", "VANTOREL_ONLINE_TOKEN");
    config.dbBase = value("documents", "VANTOREL_ONLINE_DOCUMENTS");
    return config;
}

bool OnlineConfig::Complete() const {
    return !apiKey.empty() && !projectId.empty() && !identity.empty() && !token.empty() && !dbBase.empty();
}

Task<HttpReply> OnlineConfig::Send(HttpAsk ask) {
    for (const auto& [name, value] : headers) ask.headers[name] = value;
    HttpReply reply = co_await http->Send(std::move(ask));
    if (reply.date) SawDate(*reply.date);
    co_return reply;
}

void OnlineConfig::SawDate(const std::string& date) {
    if (std::optional<DateTime> server = DateTime::ParseHttp(date)) skew = *server - clock();
}

Json::Value OnlineConfig::ReadShort(const HttpReply& reply) {
    constexpr size_t LONGEST = 64 << 10;
    return reply.text.size() <= LONGEST ? Json::Parse(reply.text) : Json::Value();
}

std::string OnlineConfig::ErrorOf(const HttpReply& reply) {
    constexpr size_t LONGEST = 60;  // it goes into the log
    Json::Value parsed = ReadShort(reply);
    // Queries answer with a list that holds the one error.
    const Json::Array* list = std::get_if<Json::Array>(&parsed);
    const Json::Value* error = Json::Get(list && !list->empty() ? list->front() : parsed, "error");
    if (!error) return "";
    if (const std::string* message = Json::Text(*error, "message")) {
        size_t length = std::min(message->find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_"), message->size());
        if (length >= 4 && (length == message->size() || (*message)[length] == ' ' || (*message)[length] == ':'))
            return message->substr(0, std::min(length, LONGEST));
    }
    const std::string* status = Json::Text(*error, "status");
    std::string code = status ? status->substr(0, LONGEST) : "";
    std::erase_if(code, [](char c) { return c < ' ' || c > '~'; });  // a terminal would obey them
    return code;
}

void Backoff::Fail(double now, double atLeastSeconds) {
    double delay = std::min(max, first * std::exp2(std::min(16, fails)));
    until = now + std::max(delay, atLeastSeconds);
    fails++;
}

}  // namespace vantorel
