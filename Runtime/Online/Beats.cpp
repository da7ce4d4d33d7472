#include <algorithm>

#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/App/L.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Online/DuelsClient.h"
#include "Runtime/Online/Names.h"
#include "Runtime/Online/OnlinePrefs.h"

namespace vantorel {

// --- The notice ----------------------------------------------------------------------------------------------------

std::optional<Beat> Beat::TryRead(const Json::Value& document) {
    const Json::Value* f = Json::Get(document, "fields");
    std::optional<double> score = Fs::Num(f, "score");
    std::optional<DateTime> created = Fs::Time(f, "created");
    Beat beat;
    beat.id = Fs::IdOf(document);
    beat.run = Fs::Str(f, "run").value_or("");
    if (beat.id.empty() || !RunMeta::ValidId(beat.run) || !score || !created) return std::nullopt;
    beat.owner = Fs::Str(f, "owner").value_or("");
    beat.uid = Fs::Str(f, "uid").value_or("");
    beat.name = Fs::Str(f, "name").value_or("");
    if (!Names::IsValid(beat.name)) beat.name = L::T("A kaiju");
    beat.by = Fs::Str(f, "by").value_or("");
    beat.score = *score;
    beat.mine = Fs::Num(f, "mine").value_or(0);
    beat.seed = static_cast<int>(std::clamp<int64_t>(Fs::Int(f, "seed").value_or(0), 0, 0x7FFFFFFF));
    beat.created = *created;
    return beat;
}

std::string Beat::Region() const {
    const std::string& name = City::Regions()[Duel::StyleOf(seed)].name;
    std::string shown = L::T(name);
    return shown == name && name.starts_with("The ") ? "the " + name.substr(4) : shown;
}

std::string Beat::Line() const { return L::F("{0} beat your run in {1}", name, Region()); }

// --- Sending and reading -------------------------------------------------------------------------------------------

Task<bool> DuelsClient::ReportBeat(RunMeta beaten, double score, std::string by) {
    auto keep = shared_from_this();
    if (!RunMeta::ValidId(beaten.id) || beaten.uid.empty() || !(score > beaten.score)) co_return false;
    if (OnlinePrefs::Holds(K_BEATEN, beaten.id)) co_return true;
    std::optional<std::string> token = co_await auth.Token();
    std::string uid = OnlineAuth::Uid();
    if (!token || beaten.uid == uid) co_return false;

    FsFields fields;
    fields.Str("run", beaten.id).Str("owner", beaten.uid).Str("uid", uid).Str("name", Names::Current());
    fields.Num("score", score).Num("mine", beaten.score).Int("seed", beaten.seed);
    if (RunMeta::ValidId(by)) fields.Str("by", by);
    fields.Time("expireAt", Expiry());
    Answer answer = co_await Commit(Create("beats/" + beaten.id + "_" + uid, fields));
    // 409: the notice is there already.
    if (answer && (answer->Ok() || answer->status == 409)) {
        OnlinePrefs::Push(K_BEATEN, beaten.id, 40);
        co_return true;
    }
    Log::Info("[online] beat not sent: " + Why(answer));
    co_return false;
}

Task<std::optional<std::vector<Beat>>> DuelsClient::BeatsSince(DateTime since, int limit) {
    auto keep = shared_from_this();
    std::optional<std::string> token = co_await auth.Token();
    if (!token) co_return std::nullopt;
    std::string query =
        "{\"structuredQuery\":{\"from\":[{\"collectionId\":\"beats\"}],\"where\":{\"compositeFilter\":{\"op\":\"AND\","
        "\"filters\":[{\"fieldFilter\":{\"field\":{\"fieldPath\":\"owner\"},\"op\":\"EQUAL\",\"value\":{"
        "\"stringValue\":" +
        Json::Quote(OnlineAuth::Uid()) +
        "}}},{\"fieldFilter\":{\"field\":{\"fieldPath\":\"created\"},\"op\":\"GREATER_THAN\",\"value\":{"
        "\"timestampValue\":" +
        Json::Quote(since.Rfc3339()) +
        "}}}]}},\"orderBy\":[{\"field\":{\"fieldPath\":\"created\"},\"direction\":\"DESCENDING\"}],\"limit\":" +
        ToText(limit) + "}}";
    Answer answer = co_await Call("POST", Root() + ":runQuery", std::move(query));
    if (!answer || !answer->Ok()) {
        Log::Info("[online] beats not read: " + Why(answer));
        co_return std::nullopt;
    }
    std::vector<Beat> beats;
    auto parse = [text = std::move(answer->text)] { return Json::Parse(text); };
    Json::Value reply = co_await Tasks::OnWorker(std::move(parse));
    if (const Json::Array* list = std::get_if<Json::Array>(&reply))
        for (const Json::Value& entry : *list)
            if (const Json::Value* document = Json::Get(entry, "document"))
                if (std::optional<Beat> beat = Beat::TryRead(*document)) beats.push_back(std::move(*beat));
    co_return beats;
}

Task<bool> DuelsClient::Report(std::string runId, std::string reason) {
    auto keep = shared_from_this();
    if (!RunMeta::ValidId(runId)) co_return false;
    std::optional<std::string> token = co_await auth.Token();
    if (!token) co_return false;
    std::string word;
    for (char c : reason)
        if (word.size() < 24 && (c == '_' || (c >= 'a' && c <= 'z'))) word += c;
    std::string uid = OnlineAuth::Uid();
    FsFields fields;
    fields.Str("run", runId).Str("uid", uid).Str("reason", word.empty() ? "other" : word).Time("expireAt", Expiry());
    Answer answer = co_await Commit(Create("reports/" + runId + "_" + uid, fields));
    co_return answer && (answer->Ok() || answer->status == 409);
}

}  // namespace vantorel
