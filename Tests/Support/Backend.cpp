#include "Tests/Support/Backend.h"

#include <algorithm>
#include <vector>

#include "Engine/Format.h"
#include "Engine/Web.h"
#include "Runtime/Online/Fs.h"
#include "Runtime/Online/RunMeta.h"

namespace vantorel::test {
namespace {

const std::string ROOT = "projects/test/databases/(default)/documents/";

std::string Dump(const Json::Value& value) {
    if (const bool* truth = std::get_if<bool>(&value)) return *truth ? "true" : "false";
    if (const double* number = std::get_if<double>(&value)) return Json::Num(*number);
    if (const std::string* text = std::get_if<std::string>(&value)) return Json::Quote(*text);
    std::string out;
    if (const Json::Array* array = std::get_if<Json::Array>(&value)) {
        for (const Json::Value& item : *array) out += (out.empty() ? "" : ",") + Dump(item);
        return "[" + out + "]";
    }
    if (const Json::Object* object = std::get_if<Json::Object>(&value)) {
        for (const auto& [key, item] : *object) out += (out.empty() ? "" : ",") + Json::Quote(key) + ":" + Dump(item);
        return "{" + out + "}";
    }
    return "null";
}

WebServer::Reply Error(int status, const std::string& code) {
    return {.status = status, .body = "{\"error\":{\"message\":\"" + code + "\"}}"};
}

std::string TimeField(DateTime time) { return "{\"timestampValue\":" + Json::Quote(time.Rfc3339()) + "}"; }

}  // namespace

struct Backend::Traffic {
    int sent = 0, underWay = 0;

    void Set(Fault next) {
        std::lock_guard lock(mutex);
        fault = std::move(next);
    }
    std::optional<WebServer::Reply> FaultOf(int number) {
        std::lock_guard lock(mutex);
        return fault ? fault(number) : std::nullopt;
    }

private:
    std::mutex mutex;
    Fault fault;
};

// The game's own transport, whose requests bear their number.
struct Backend::Http : EngineHttp {
    std::shared_ptr<Traffic> traffic;

    Task<HttpReply> Send(HttpAsk ask) override {
        const std::shared_ptr<Traffic> kept = traffic;
        const int number = kept->sent++;
        ask.headers["Number"] = ToText(number);
        if (const auto broken = kept->FaultOf(number); broken && broken->delay > 0) ask.timeout = 0.05;
        ++kept->underWay;
        HttpReply reply = co_await EngineHttp::Send(std::move(ask));
        --kept->underWay;
        co_return reply;
    }
};

Backend::Backend(std::function<DateTime()> clock)
    : clock(std::move(clock)), traffic(std::make_shared<Traffic>()), server([this](const WebServer::Request& request) {
          const std::optional<WebServer::Reply> broken = traffic->FaultOf(std::stoi(request.headers.at("number")));
          std::lock_guard lock(mutex);
          WebServer::Reply reply = broken ? *broken : Answer(request);
          reply.headers["Date"] = this->clock().Text("ddd, dd MMM yyyy HH':'mm':'ss 'GMT'");
          return reply;
      }) {}

OnlineConfig Backend::Config() const {
    OnlineConfig config;
    config.apiKey = "a key/with signs";
    config.projectId = "test";
    config.identity = server.Url("/identity");
    config.token = server.Url("/token");
    config.dbBase = server.Url("/db");
    auto http = std::make_shared<Http>();
    http->traffic = traffic;
    config.http = http;
    config.clock = clock;
    return config;
}

void Backend::SetFault(Fault fault) { traffic->Set(std::move(fault)); }
int Backend::Requests() const { return traffic->sent; }
int Backend::UnderWay() const { return traffic->underWay; }
int Backend::SignUps() const {
    std::lock_guard lock(mutex);
    return signUps;
}
std::map<std::string, Json::Value> Backend::Documents() const {
    std::lock_guard lock(mutex);
    return documents;
}
void Backend::Put(const std::string& path, Json::Value fields) {
    std::lock_guard lock(mutex);
    documents[path] = std::move(fields);
}

// --- Accounts ------------------------------------------------------------------------------------------------------

WebServer::Reply Backend::Account(const WebServer::Request& request) {
    if (request.path.find("?key=a%20key%2Fwith%20signs") == std::string::npos) return Error(400, "API_KEY_INVALID");
    std::string id = "token" + std::to_string(++issued);
    if (request.path.find("/accounts:signUp") != std::string::npos) {
        std::string number = std::to_string(++signUps);
        accounts["refresh+" + number] = "account" + number;
        tokens[id] = "account" + number;
        return {.body = Format("{{\"idToken\":\"{0}\",\"refreshToken\":\"refresh+{1}\",\"localId\":\"account{1}\","
                               "\"expiresIn\":\"3600\"}}",
                               id, number)};
    }
    size_t at = request.body.find("refresh_token=refresh%2B");
    auto account = accounts.find(at == std::string::npos ? "" : "refresh+" + request.body.substr(at + 24));
    if (account == accounts.end()) return Error(400, "INVALID_REFRESH_TOKEN");
    tokens[id] = account->second;
    // The refresh token stays good and isn't repeated.
    return {.body = Format("{{\"id_token\":\"{0}\",\"user_id\":\"{1}\",\"expires_in\":3600}}", id, account->second)};
}

// --- Documents -----------------------------------------------------------------------------------------------------

WebServer::Reply Backend::Answer(const WebServer::Request& request) {
    if (!request.path.starts_with("/db/")) return Account(request);
    auto token = request.headers.find("authorization");
    if (token == request.headers.end() || !token->second.starts_with("Bearer ") ||
        !tokens.count(token->second.substr(7)))
        return Error(401, "UNAUTHENTICATED");
    std::string path = request.path.substr(4), query;
    if (size_t mark = path.find('?'); mark != path.npos) {
        query = path.substr(mark + 1);
        path.resize(mark);
    }
    if (path.ends_with(":commit")) return Commit(Json::Parse(request.body));
    if (path.ends_with(":runQuery")) return Query(Json::Parse(request.body));
    return Read(path.substr(std::min(path.size(), ROOT.size())), query);
}

std::string Backend::Document(const std::string& path, const std::set<std::string>& mask) const {
    std::string fields;
    for (const auto& [key, value] : std::get<Json::Object>(documents.at(path)))
        if (mask.empty() || mask.count(key))
            fields += (fields.empty() ? "" : ",") + Json::Quote(key) + ":" + Dump(value);
    return "{\"name\":" + Json::Quote(ROOT + path) + ",\"fields\":{" + fields + "}}";
}

WebServer::Reply Backend::Read(const std::string& path, const std::string& query) {
    if (!documents.count(path)) return Error(404, "NOT_FOUND");
    std::set<std::string> mask;
    for (size_t at = 0; (at = query.find("mask.fieldPaths=", at)) != query.npos;) {
        at += 16;
        mask.insert(query.substr(at, query.find('&', at) - at));
    }
    return {.body = Document(path, mask)};
}

WebServer::Reply Backend::Commit(const Json::Value& body) {
    const Json::Array* writes = Json::Arr(body, "writes");
    if (!writes) return Error(400, "INVALID_ARGUMENT");
    // All or nothing.
    auto pathOf = [](const Json::Value& write) {
        return Json::Text(*Json::Get(write, "update"), "name")->substr(ROOT.size());
    };
    for (const Json::Value& write : *writes)
        if (Json::Get(write, "currentDocument") && documents.count(pathOf(write))) return Error(409, "ALREADY_EXISTS");
    for (const Json::Value& write : *writes) {
        std::string path = pathOf(write);
        Json::Value fields = *Json::Get(*Json::Get(write, "update"), "fields");
        if (const Json::Array* transforms = Json::Arr(write, "updateTransforms"))
            for (const Json::Value& transform : *transforms)
                std::get<Json::Object>(fields)[*Json::Text(transform, "fieldPath")] = Json::Parse(TimeField(clock()));
        if (path.starts_with("runs/")) List(path.substr(5), fields);
        documents[path] = std::move(fields);
    }
    return {.body = "{}"};
}

// The service's own work: an uploaded run joins its league's list.
void Backend::List(const std::string& id, const Json::Value& run) {
    int64_t league = *Fs::Int(&run, "league"), version = *Fs::Int(&run, "version");
    std::string path = Format("lists/{0}_{1}", version, std::min<int64_t>(league, 4));
    std::string rows = documents.count(path) ? Fs::Str(&documents[path], "rows").value_or("") : "";
    int64_t now = static_cast<int64_t>(clock().ToUnix());
    rows += Format("{0}\t{1}\t{2}\t{3}\t{4}\t{5}\t{5}\t\t{6}\t{7}\t{8}\t{9}\n", id,
                   RunMeta::OwnerOf(*Fs::Str(&run, "uid")), *Fs::Num(&run, "vantorel"), *Fs::Int(&run, "power"),
                   *Fs::Int(&run, "seed"), now, *Fs::Str(&run, "name"), *Fs::Str(&run, "skin"), version, league);
    documents[path] = Json::Parse(FsFields().Str("rows", rows).Text());
}

WebServer::Reply Backend::Query(const Json::Value& body) {
    // Only the one question of the game is understood: notices to an owner after a time, the newest first.
    std::string question = Dump(body);
    auto between = [&](const std::string& from, const std::string& to) {
        size_t at = question.find(from);
        return at == question.npos
                   ? ""
                   : question.substr(at + from.size(), question.find(to, at + from.size()) - at - from.size());
    };
    std::string owner = between("\"stringValue\":\"", "\"");
    std::optional<DateTime> since = DateTime::ParseRfc3339(between("\"timestampValue\":\"", "\""));
    if (owner.empty() || !since) return Error(400, "INVALID_ARGUMENT");
    std::vector<std::pair<DateTime, std::string>> found;
    for (const auto& [path, fields] : documents)
        if (path.starts_with("beats/") && Fs::Str(&fields, "owner") == owner && Fs::Time(&fields, "created") > since)
            found.emplace_back(*Fs::Time(&fields, "created"), path);
    std::sort(found.rbegin(), found.rend());
    std::string reply;
    for (const auto& [created, path] : found)
        reply += (reply.empty() ? "" : ",") + ("{\"document\":" + Document(path, {}) + "}");
    return {.body = "[" + reply + "]"};
}

}  // namespace vantorel::test
