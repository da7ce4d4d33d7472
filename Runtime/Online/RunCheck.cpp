#include "Runtime/Online/RunCheck.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "Engine/Gzip.h"
#include "Engine/Unicode.h"
#include "Runtime/App/Score.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/RunPack.h"
#include "Runtime/Online/Names.h"

namespace vantorel {

static double Tolerance(double score) { return std::max(1000.0, std::abs(score) * 0.0001); }
static bool Finite(const Vec3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

// --- Reading -------------------------------------------------------------------------------------------------------

static std::string SizeWrong(ByteView packed) {
    return packed.size() < 16 ? "empty" : packed.size() > RunPack::MAX_GZ ? "size" : "";
}

static std::string WordFor(const std::string& failure) {
    if (failure.find("newer") != failure.npos) return "newer";
    return failure == "size" ? "size" : "unreadable";
}

// The run must be what its document says, and takes its name and time from there.
static RunCheck::Checked Settle(const RunRead& read, const RunMeta& meta) {
    if (!read) return {WordFor(read.failure), nullptr};
    DuelRec& run = *read.run;
    if (std::string wrong = RunCheck::Why(run, meta.league); !wrong.empty()) return {wrong, nullptr};
    bool same = run.seed == meta.seed && run.version == meta.version && run.kit.ToString() == meta.kit &&
                Addons::Of(run) == meta.addons && std::abs(run.hurt - meta.hurt) <= 0.001 &&
                std::abs(run.score - meta.score) <= Tolerance(run.score) && run.Power() == meta.power &&
                run.skin == meta.skin && (run.name.empty() || run.name == meta.name) &&
                run.synthetic == meta.synthetic && run.mode == meta.mode;
    if (!same) return {"meta", nullptr};
    run.name = !run.synthetic && Names::IsValid(meta.name) ? meta.name : "";
    if (meta.created.ticks != 0) run.when = meta.created.ticks;
    return {"", read.run};
}

RunCheck::Checked RunCheck::CheckTrack(const RunMeta& meta, ByteView packed) {
    if (std::string wrong = SizeWrong(packed); !wrong.empty()) return {wrong, nullptr};
    return Settle(RunPack::ReadTrack(packed), meta);
}

RunCheck::Checked RunCheck::CheckReplay(const RunMeta& meta, const DuelRec* raced, ByteView packed) {
    if (std::string wrong = SizeWrong(packed); !wrong.empty()) return {wrong, nullptr};
    RunRead read = RunPack::ReadReplay(packed);
    if (read && raced) {
        const DuelRec& run = *read.run;
        bool same = run.seed == raced->seed && run.score == raced->score && run.end == raced->end &&
                    run.died == raced->died && run.deathT == raced->deathT && run.kit == raced->kit &&
                    Addons::Of(run) == Addons::Of(*raced);
        if (!same) return {"meta", nullptr};
    }
    return Settle(read, meta);
}

RunCheck::Checked RunCheck::Check(const RunMeta& meta, ByteView file) {
    if (std::string wrong = SizeWrong(file); !wrong.empty()) return {wrong, nullptr};
    GzipReader reader(file, RunPack::MAX_RAW + 1);
    Bytes body(RunPack::MAX_RAW + 1);
    body.resize(reader.Read(body));
    if (body.size() > RunPack::MAX_RAW) return {"size", nullptr};
    if (reader.Failed()) return {"unreadable", nullptr};
    return Settle(DuelRec::ReadBody(body), meta);
}

// --- Rules ---------------------------------------------------------------------------------------------------------

static std::string SamplesWrong(const DuelRec& run) {
    float before = std::numeric_limits<float>::lowest();
    double best = 0;
    for (const DuelRec::Key& key : run.keys) {
        bool finite = std::isfinite(key.tr) && std::isfinite(key.gt) && std::isfinite(key.damage) &&
                      std::isfinite(key.hp) && Finite(key.pos);
        if (!finite || key.tr < before - 0.001f || key.gt < -0.5f || key.gt > Duel::LENGTH + 0.5f) return "keys";
        before = key.tr;
        if (key.damage < best - Tolerance(best)) return "score";
        best = std::max<double>(best, key.damage);
    }
    if (std::abs(run.keys.back().damage - run.score) > Tolerance(run.score)) return "score";
    return !run.died && run.keys.back().gt < Duel::LENGTH - 0.5f ? "keys" : "";
}

static bool KitOk(const DuelRec& run, int cap) {
    const Kit& kit = run.kit;
    if (std::max({kit.speed, kit.power, kit.size, kit.armor, kit.breath}) > cap) return false;
    auto slotOk = [=](int kind, int level) { return kind <= 5 && level <= cap && (kind > 0 || level == 0); };
    return slotOk(run.addons.k0, run.addons.l0) && slotOk(run.addons.k1, run.addons.l1);
}

static bool AddOnsOk(const DuelRec& run) {
    int armRockets = 0;
    for (const DuelRec::AddOnEv& ev : run.addonEvs) {
        bool finite = std::isfinite(ev.tr) && Finite(ev.a) && Finite(ev.b) && Finite(ev.c) && Finite(ev.d);
        if (!finite || ev.n > 4 || ev.kind > DuelRec::AddOnEv::ARM || !run.addons.Has(AddOn(ev.kind))) return false;
        armRockets += ev.kind == DuelRec::AddOnEv::ARM;
    }
    return armRockets <= 1;
}

static bool TextsOk(const DuelRec& run) {
    for (const DuelRec::TextEv& ev : run.banners)
        if (!RunCheck::TextOk(ev.a, 48) || !RunCheck::TextOk(ev.b, 96)) return false;
    for (const DuelRec::TextEv& ev : run.callouts)
        if (!RunCheck::TextOk(ev.a, 64) || (!ev.b.empty() && ev.b != "big" && ev.b != "unit")) return false;
    return true;
}

std::string RunCheck::Why(const DuelRec& run, int league) {
    if (run.version > DuelRec::VERSION) return "newer";
    if (!Duel::SameRules(&run)) return "rules";
    if (run.keys.size() < 2) return "empty";
    if (run.keys.size() > 20000 || run.acts.size() > 6000 || run.spawns.size() > 3000 || run.kills.size() > 3000 ||
        run.chunks.size() > 60000 || run.releases.size() > 1000 || run.banners.size() + run.callouts.size() > 3000 ||
        run.unitKeys.size() > 400000 || run.addonEvs.size() > 500)
        return "size";
    if (!std::isfinite(run.score) || run.score < 0) return "score";
    if (std::string wrong = SamplesWrong(run); !wrong.empty()) return wrong;
    if (!KitOk(run, Duel::Cap(league))) return "kit";
    if (!AddOnsOk(run)) return "addons";
    if (Duel::AdjVant(&run) > MaxVantorel(run.kit.Power(), run.addons.Power())) return "vantorel";
    if (!KnownHurt(run.hurt)) return "military";
    if (!TextsOk(run)) return "text";
    if (run.synthetic) return "";
    if (run.trackOnly) return Score::VantOf(run.score) < RunQuality::CHECK_MIN_M ? "low" : "";
    return RunQuality::Why(run, RunQuality::CHECK_MIN_M, RunQuality::CHECK_MAX_IDLE);
}

float RunCheck::MaxVantorel(int power, int levels) {
    auto share = [](int have, float all) { return std::clamp(static_cast<float>(have) / all, 0.0f, 1.0f); };
    return std::min(11.3f, 10.2f + 0.7f * share(power, 50) + 0.3f * share(levels, 20));
}

bool RunCheck::KnownHurt(float hurt) {
    auto near = [=](float known) { return std::abs(hurt - known) < 0.001f; };
    return near(Duel::HURT) || std::any_of(Duel::LEAGUES.begin(), Duel::LEAGUES.end(),
                                           [&](const Duel::LeagueDef& league) { return near(league.hurt); });
}

bool RunCheck::TextOk(std::string_view text, size_t most) {
    static constexpr std::u32string_view MARKS = U" $.,!?'’+-×·:%()#&/";
    if (Unicode::Utf16Length(text) > most) return false;
    for (size_t at = 0; at < text.size();) {
        bool tag = false;
        for (std::string_view known : {"<em>", "</em>"}) {
            if (!text.substr(at).starts_with(known)) continue;
            at += known.size();
            tag = true;
        }
        if (tag) continue;
        char32_t c = Unicode::Next(text, at);
        if (MARKS.find(c) == MARKS.npos && !Unicode::IsLetterOrDigit(c)) return false;
    }
    return true;
}

std::string RunQuality::Why(const DuelRec& run, float leastScore, float mostIdle) {
    if (Score::VantOf(run.score) < leastScore) return "low";
    return LongestIdle(run) > mostIdle ? "idle" : "";
}

float RunQuality::LongestIdle(const DuelRec& run) {
    constexpr float START_GRACE = 2, STICK = 0.15f, MOVING = 2;
    if (run.keys.empty()) return 0;
    auto dead = std::find_if(run.keys.begin(), run.keys.end(), [](const DuelRec::Key& key) { return !key.alive; });
    float end = dead != run.keys.end() ? dead->tr : run.keys.back().tr;

    std::vector<float> active;
    for (auto key = run.keys.begin(); key != dead; ++key)
        if (std::abs(key->moveX) > STICK || std::abs(key->moveY) > STICK || key->breath || key->speed > MOVING)
            active.push_back(key->tr);
    for (const DuelRec::ActEv& ev : run.acts) active.push_back(ev.tr);
    for (const DuelRec::AddOnEv& ev : run.addonEvs) active.push_back(ev.tr);
    std::erase_if(active, [=](float t) { return !(t <= end); });
    std::sort(active.begin(), active.end());

    float last = START_GRACE, longest = 0;
    for (float t : active) {
        longest = std::max(longest, t - last);
        last = std::max(last, t);
    }
    return std::max(longest, end - last);
}

}  // namespace vantorel
