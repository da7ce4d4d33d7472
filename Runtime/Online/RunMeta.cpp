#include "Runtime/Online/RunMeta.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Format.h"
#include "Engine/Hash.h"
#include "Engine/Split.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"

namespace vantorel {

static constexpr std::string_view ALNUM = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
static constexpr std::string_view VERSION = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789._+-";
static constexpr double USUAL_HURT = 2.3f;

static double Rounded(double value, double steps) { return std::nearbyint(value * steps) / steps; }
static int Small(int64_t value) {
    return static_cast<int>(
        std::clamp<int64_t>(value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
}

static std::string Clean(std::string_view text, size_t most, std::string_view allowed) {
    std::string clean;
    for (char c : text)
        if (clean.size() < most && allowed.find(c) != allowed.npos) clean += c;
    return clean;
}

std::string RunMeta::NewId() {
    std::string id;
    for (uint8_t byte : RandomBytes(20)) id += ALNUM[byte % ALNUM.size()];
    return id;
}

bool RunMeta::ValidId(std::string_view id) { return id.size() == 20 && id.find_first_not_of(ALNUM) == id.npos; }

std::string RunMeta::OwnerOf(std::string_view uid) {
    return uid.empty() ? "" : HexText(Sha1(ViewOf(uid))).substr(0, 8);
}

const std::vector<std::string>& RunMeta::LISTED() {
    static const std::vector<std::string> names = {"uid",   "name",     "skin",   "league",  "score",     "vantorel",
                                                   "power", "kit",      "addons", "hurt",    "version",   "length",
                                                   "seed",  "platform", "app",    "created", "synthetic", "mode"};
    return names;
}

RunMeta RunMeta::Of(const DuelRec& run, const std::string& uid, const std::string& name, int league) {
    RunMeta meta;
    meta.id = NewId();
    meta.uid = uid;
    meta.name = name;
    meta.skin = Clean(run.skin, 32, "abcdefghijklmnopqrstuvwxyz0123456789_-");
    meta.kit = run.kit.ToString();
    meta.addons = Addons::Of(run);
    meta.platform = Clean(run.platform, 24, ALNUM);
    meta.app = Clean(run.app, 24, VERSION);
    meta.league = std::clamp(league, 0, 5);
    meta.power = run.Power();
    meta.version = run.version;
    meta.seed = run.seed;
    meta.score = run.score;
    meta.vantorel = Rounded(Score::VantorelOf(run.score), 1000);
    meta.hurt = Rounded(run.hurt, 100);
    meta.length = run.length;
    meta.mode = run.mode;
    return meta;
}

FsFields RunMeta::Fields() const {
    FsFields fields;
    fields.Str("uid", uid).Str("name", name).Str("skin", skin).Int("league", league).Num("score", score);
    fields.Num("vantorel", Rounded(vantorel, 1000)).Int("power", power).Str("kit", kit).Str("addons", addons);
    fields.Num("hurt", Rounded(hurt, 100)).Int("version", version).Num("length", length).Int("seed", seed);
    return fields.Str("platform", platform).Str("app", app).Int("mode", mode);
}

std::optional<RunMeta> RunMeta::TryRead(const Json::Value& document) {
    const Json::Value* f = Json::Get(document, "fields");
    auto uid = Fs::Str(f, "uid"), name = Fs::Str(f, "name"), kit = Fs::Str(f, "kit");
    auto league = Fs::Int(f, "league"), power = Fs::Int(f, "power"), version = Fs::Int(f, "version"),
         seed = Fs::Int(f, "seed");
    auto score = Fs::Num(f, "score"), length = Fs::Num(f, "length");
    auto created = Fs::Time(f, "created");
    RunMeta meta;
    meta.id = Fs::IdOf(document);
    if (!ValidId(meta.id) || !uid || uid->empty() || !name || !kit || !league || !power || !version || !seed ||
        !score || !length || !created || *seed < 0)  // below 0 means no duel at all
        return std::nullopt;
    meta.uid = *uid;
    meta.name = *name;
    meta.kit = *kit;
    meta.skin = Fs::Str(f, "skin").value_or("");
    meta.addons = Fs::Str(f, "addons").value_or("");
    meta.platform = Fs::Str(f, "platform").value_or("");
    meta.app = Fs::Str(f, "app").value_or("");
    meta.league = Small(*league);
    meta.power = Small(*power);
    meta.version = Small(*version);
    meta.seed = Small(*seed);
    meta.score = *score;
    meta.length = *length;
    meta.vantorel = Fs::Num(f, "vantorel").value_or(Score::VantorelOf(*score));
    meta.hurt = Fs::Num(f, "hurt").value_or(USUAL_HURT);
    meta.created = *created;
    meta.synthetic = Fs::Bool(f, "synthetic").value_or(false);
    meta.mode = Small(Fs::Int(f, "mode").value_or(0));
    return meta;
}

static DateTime Unix(int64_t seconds) {
    return DateTime::FromUnix(static_cast<double>(std::clamp<int64_t>(seconds, 0, 4102444800)));
}

std::optional<RunMeta> RunMeta::TryRow(std::string_view line) {
    std::vector<std::string_view> columns = Split(line, '\t');
    if (columns.size() < 12 || !ValidId(columns[0]) || columns[1].empty()) return std::nullopt;
    auto vantorel = ParseDouble(columns[2]);
    auto power = ParseInt(columns[3]), seed = ParseInt(columns[4]), version = ParseInt(columns[10]),
         league = ParseInt(columns[11]);
    auto listed = ParseLong(columns[5]), created = ParseLong(columns[6]);
    if (!vantorel || !std::isfinite(*vantorel) || !power || !seed || !version || !league || !listed || !created ||
        *seed < 0)
        return std::nullopt;
    RunMeta meta;
    meta.id = columns[0];
    meta.uid = columns[1];
    meta.vantorel = *vantorel;
    meta.score = *vantorel > 0 ? std::pow(10, (*vantorel + 12) / 2) : 0;
    meta.power = *power;
    meta.seed = *seed;
    meta.listed = Unix(*listed);
    meta.created = Unix(*created);
    meta.synthetic = columns[7].find('b') != columns[7].npos;
    meta.coll = meta.synthetic ? "bots" : "runs";
    meta.name = columns[8];
    meta.skin = columns[9];
    meta.version = *version;
    meta.league = std::clamp(*league, 0, 5);
    meta.hurt = USUAL_HURT;
    meta.length = Duel::LENGTH;
    return meta;
}

RunList RunList::Read(const Json::Value& document) {
    RunList list;
    const Json::Value* f = Json::Get(document, "fields");
    auto whole = [&](const char* key, int absent, int64_t most) {
        return static_cast<int>(std::clamp<int64_t>(Fs::Int(f, key).value_or(absent), 1, most));
    };
    list.b0 = Fs::Num(f, "b0").value_or(list.b0);
    list.bw = std::max(0.01, Fs::Num(f, "bw").value_or(list.bw));
    list.ra = Fs::Num(f, "ra").value_or(list.ra);
    list.bn = whole("bn", list.bn, 100);
    list.S = whole("S", list.S, 100);
    list.cap = whole("cap", list.cap, 1000);
    list.thin = Fs::Bool(f, "thin").value_or(list.thin);
    std::string rows = Fs::Str(f, "rows").value_or("");
    for (std::string_view line : Split(rows, '\n'))
        if (std::optional<RunMeta> row = RunMeta::TryRow(line)) list.rows.push_back(std::move(*row));
    return list;
}

int RunList::Band(double adjusted) const {
    return static_cast<int>(Json::Whole(std::floor((adjusted - b0) / bw), 0, bn - 1));
}

}  // namespace vantorel
