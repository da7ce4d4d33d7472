// A duel begins and ends.
#include <algorithm>
#include <cmath>
#include <limits>

#include "Engine/Clock.h"
#include "Engine/Cosmetic.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/App/L.h"
#include "Runtime/App/M3.h"
#include "Runtime/App/Platform.h"
#include "Runtime/App/R.h"
#include "Runtime/App/W.h"
#include "Runtime/City/City.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Duels/DuelMatch.h"
#include "Runtime/Meta/AddOns.h"
#include "Runtime/Meta/Quests.h"
#include "Runtime/Meta/Skins.h"
#include "Runtime/Meta/Upgrades.h"
#include "Runtime/Online/OnlineDuels.h"
#include "Runtime/Online/RunCheck.h"
#include "Runtime/Render/Tod.h"
#include "Runtime/Services/Telemetry.h"
#include "Runtime/Sim/Army/Army.h"
#include "Runtime/Sim/Duel/DuelRun.h"
#include "Runtime/Sim/Duel/DuelWork.h"
#include "Runtime/Sim/Duel/SimDuel.h"
#include "Runtime/Sim/Fx/Fx.h"
#include "Runtime/Sim/Gear/Gear.h"
#include "Runtime/Sim/Goals/Goals.h"
#include "Runtime/Sim/Kaiju/Kaiju.h"
#include "Runtime/Sim/Portal/Portal.h"
#include "Runtime/Sim/Powers/Powers.h"
#include "Runtime/Sim/Sound/SimSound.h"

namespace vantorel {

namespace {

constexpr int START_TIER = 3;
constexpr float START_HEAT = 40;

float Hundredths(double value) { return static_cast<float>(std::nearbyint(value * 100) / 100); }

// From p to the nearest of them.
float Clearance(const Vec3& p, const std::vector<const Building*>& tall) {
    float least = std::numeric_limits<float>::max();
    for (const Building* b : tall) {
        const float dx = std::max(0.0f, std::abs(p.x - b->x) - b->w / 2);
        const float dz = std::max(0.0f, std::abs(p.z - b->z) - b->d / 2);
        least = std::min(least, dx * dx + dz * dz);
    }
    return least == std::numeric_limits<float>::max() ? least : std::sqrt(least);
}

// A place in a street with room to move, as near to the wished one as there is.
Vec3 RoomNear(const Sim& sim, const Vec3& wish) {
    constexpr float TRAMPLE = 16.4025f, GRID = 4, CLEAR = 20;
    std::vector<const Building*> tall;
    for (const auto& b : sim.city.buildings)
        if (b->fam != Fam::Civil && b->Height() > TRAMPLE) tall.push_back(&*b);
    std::vector<Vec3> points;
    for (float x = Duel::ARENA_MID_X - 161; x <= Duel::ARENA_MID_X + 161; x += GRID)
        for (float z = -69; z <= 67; z += GRID)
            if (!W::InWater(x, z) && W::Shore(x, z) <= -14) points.push_back({x, 0, z});
    auto away = [&](const Vec3& p) { return (p.x - wish.x) * (p.x - wish.x) + (p.z - wish.z) * (p.z - wish.z); };
    std::sort(points.begin(), points.end(), [&](const Vec3& a, const Vec3& b) {
        return std::tuple(away(a), a.x, a.z) < std::tuple(away(b), b.x, b.z);
    });
    Vec3 best = wish;
    float most = -1;
    for (const Vec3& p : points) {
        const float clear = Clearance(p, tall);
        if (clear >= CLEAR) return p;
        if (clear > most) {
            most = clear;
            best = p;
        }
    }
    return best;
}

Vec3 Spot(const Sim& sim, bool arena) {
    const std::vector<Vec3> spots = Duel::SpotCandidates(sim.city.def.seed, arena);
    auto dry = std::find_if(spots.begin(), spots.end(), [](const Vec3& p) { return !W::InWater(p.x, p.z); });
    const Vec3 spot = dry == spots.end() ? spots.front() : *dry;
    return arena ? RoomNear(sim, spot) : spot;
}

// The kit and the strength of the military: the recording's, or what the league allows.
void Equip(Sim& sim) {
    if (sim.duel.duelPlay) {
        sim.kit = sim.duel.duelPlay->version < 4 ? Kit::Stock : sim.duel.duelPlay->kit;
        sim.gear.loadout = sim.duel.duelPlay->addons;
        sim.city.def.hurt = sim.duel.duelPlay->hurt;
        sim.kaiju.shadowBite = 1;
        sim.kaiju.shadowHp = -1;
        sim.kaiju.shadowScore = -1;
    } else {
        const int league = Duel::League(), cap = Duel::Cap(league);
        sim.kit = Upgrades::Current().Capped(cap);
        sim.gear.loadout = AddOns::Current().Capped(cap);
        const RunRef& rival = Duel::Rival;
        const float base = rival && Duel::SameRules(rival.get()) ? rival->hurt : Duel::HurtFor(league);
        sim.kaiju.shadowBite = Duel::EarlyBite();
        sim.city.def.hurt = base * sim.kaiju.shadowBite;
        sim.kaiju.shadowScore = -1;
        sim.kaiju.shadowHp = sim.kaiju.shadowBite < 1 ? sim.M.hp : -1;
    }
    sim.gear.ArmAddOns();
}

void PlaceKaijuForDuel(Sim& sim) {
    MState& M = sim.M;
    M.tier = M.peak = START_TIER;
    M.S = M.St = sim.SizeOf(START_TIER);
    sim.G.xp = Sim::SIZES_AT[START_TIER];
    sim.G.growCd = 0;
    const bool arena = sim.city.def.arena > 0;
    if (sim.duel.duelPlay && sim.duel.duelPlay->version <= 2) {
        M.pos = {0, 0, 168};
        M.heading = M3::PI;
    } else {
        const bool known = sim.duel.duelPlay && !sim.duel.duelPlay->keys.empty();
        M.pos = known ? WithinArena(sim, sim.duel.duelPlay->keys[0].pos) : Spot(sim, arena);
        M.pos.y = 0;
        M.heading = Duel::HeadingAt(M.pos, arena);
    }
    M.y = W::GroundY(M.pos.x, M.pos.z);
    sim.kaiju.BuildMBody();
    if (sim.kaiju.monster) sim.kaiju.monster->SetLocalScale(M.S);
}

void StartRecording(Sim& sim) {
    auto rec = std::make_shared<DuelRec>();
    rec->seed = sim.city.def.seed;
    rec->chunkCount = DuelChunkCount(sim);
    rec->buildingCount = static_cast<int>(sim.city.buildings.size());
    rec->skin = sim.kaiju.skin ? sim.kaiju.skin->id : "";
    rec->platform = Platform::Name;
    rec->app = Platform::Version();
    rec->when = Clock::Utc().ticks;
    rec->kit = sim.kit;
    rec->addons = sim.gear.loadout;
    rec->hurt = sim.city.def.hurt;
    rec->keys.reserve(2500);
    rec->unitKeys.reserve(12000);
    rec->chunks.reserve(10000);
    sim.duel.duelRec = rec;
}

void StartWatching(Sim& sim) {
    DuelWork& s = *sim.duel.work;
    const DuelRec& run = *sim.duel.duelPlay;
    for (const DuelRec::IdEv& e : run.kills) s.killAt[e.id] = e.tr;
    for (const DuelRec::IdEv& e : run.chunks) s.counted.insert(e.id);
    for (const DuelRec::UnitKey& key : run.unitKeys) s.tracks[key.id].push_back(key);
    if (run.chunkCount != DuelChunkCount(sim))
        Log::Info(Format("[duel] the run's district had {0} chunks, this one {1}: chunks won't match", run.chunkCount,
                         DuelChunkCount(sim)));
}

void ReportStart(const Sim& sim) {
    if (sim.duel.duelPlay) {
        const DuelRec* run = sim.duel.duelPlay.get();
        const char* kind = run == Duel::LastRunAtStart.get() ? "own" : run->synthetic ? "bot" : "player";
        const char* outcome = Duel::LastOutcome.draw ? "draw" : Duel::LastOutcome.won ? "won" : "lost";
        Telemetry::Event("duel_replay", {{"league", Duel::LeagueOfRun(run)},
                                         {"prompt", Duel::ReplayBest >= 0 ? "see_how_they_won" : "watch"},
                                         {"rival_kind", kind},
                                         {"outcome", outcome}});
        return;
    }
    const DuelRec* rival = Duel::Rival.get();
    const int league = Duel::League(), mine = Duel::MyPower(league), theirs = Duel::PowerIn(rival, league);
    const float gap = static_cast<float>(theirs - mine) * 100 / static_cast<float>(std::max(1, mine));
    const auto form = DuelMatch::Form();
    Telemetry::Event("duel_start", {{"rival", rival ? 1 : 0},
                                    {"league", league},
                                    {"rival_kind", Duel::RivalKind(rival)},
                                    {"duel_index", Duel::Played() + 1},
                                    {"power", mine},
                                    {"rival_power", theirs},
                                    {"power_gap_pct", rival ? M3::RoundEven(gap) : 0},
                                    {"league_gap", rival ? Duel::LeagueOfRun(rival) - league : 0},
                                    {"match_league", Duel::MatchLeague()},
                                    {"pool", rival && rival->synthetic ? Duel::LastPool : -1},
                                    {"win_chance", rival ? Hundredths(DuelMatch::ChanceAgainst(rival)) : -1.0f},
                                    {"target", Hundredths(DuelMatch::Target())},
                                    {"form_m", Hundredths(DuelMatch::Skill().mu)},
                                    {"form_n", static_cast<int>(form.size())}});
}

// What the full strength of the military would have done in one of the first duels.
std::string Gentler(const Sim& sim) {
    if (sim.kaiju.shadowBite >= 1) return "";
    return Format(" (a gentler military, x{0:0.##}: {1})", sim.kaiju.shadowBite,
                  sim.kaiju.shadowScore < 0 ? "it would have stood at the full bite too"
                                            : Format("the full bite would have brought it down at M {0:F2}",
                                                     Sim::VantOf(sim.kaiju.shadowScore)));
}

// The player's run is complete: it is saved, settled and sent.
void SettleDuel(Sim& sim, bool fell) {
    const std::shared_ptr<DuelRec> run = std::move(sim.duel.duelRec);  // from here on nobody writes to it
    sim.duel.duelRec = nullptr;
    run->end = sim.duel.duelTr;
    run->score = sim.G.damage;
    run->died = fell || !sim.M.alive;
    if (run->keys.empty() || run->keys.back().tr < sim.duel.duelTr) run->keys.push_back(KeyNow(sim));
    Duel::Save(run);

    const RunRef rival = Duel::Rival;
    const bool own = rival && rival == Duel::LastRunAtStart;
    const int league = Duel::League(), power = sim.kit.Power() + sim.gear.loadout.Power();
    const double score = sim.G.damage;
    const double formScore = sim.kaiju.shadowScore >= 0 ? std::min(sim.kaiju.shadowScore, score) : score;
    const bool idle = RunQuality::LongestIdle(*run) > 4;
    const Duel::Outcome outcome = Duel::SettleRun(score, rival.get(), own, power, run->seed, !idle, formScore);
    sim.goals.NoteRunQuests();
    if (sim.M.peak > START_TIER) Quests::Note(QKind::BigDuel, 1);
    OnlineDuels::DuelEnded(run, rival, league, !own && outcome.won);
    if (rival && outcome.won && !outcome.draw) sim.kaiju.RageBegin();

    const Duel::Race race = Duel::RaceStats(run.get(), rival.get());
    const float m = Sim::VantOf(score), theirs = rival ? Sim::VantOf(rival->score) : 0;
    const char* result = !rival ? "solo" : own ? "own" : outcome.draw ? "draw" : outcome.won ? "won" : "lost";
    Telemetry::Event("duel_end",
                     {{"outcome", result},
                      {"vantorel", m},
                      {"rival_kind", Duel::RivalKind(rival.get())},
                      {"lead_changes", race.turns},
                      {"led_last10", race.ledLast10 ? 1 : 0},
                      {"rival_down", rival && rival->died ? 1 : 0},
                      {"m_gap", rival ? m - theirs : 0.0f},
                      {"rival_m", theirs},
                      {"died", run->died ? 1 : 0},
                      {"seconds", sim.G.t},
                      {"league", league},
                      {"power", power},
                      {"rival_power", outcome.rivalPower},
                      {"rp", outcome.rp},
                      {"coins", outcome.coins},
                      {"addons", sim.gear.loadout.ToString()},
                      {"ability_uses", sim.gear.AbilityUses},
                      {"early_bite", static_cast<double>(sim.kaiju.shadowBite)},
                      {"would_fall", sim.kaiju.shadowScore >= 0 ? 1 : 0},
                      {"form_m", static_cast<double>(Sim::VantOf(formScore))},
                      {"arm_fired", sim.gear.loadout.Has(AddOn::ArmRocket) && sim.gear.armShots < 1 ? 1 : 0}});
    if (rival)
        Log::Info(
            Format("[duel] you M {0:F2} vs rival M {1:F2}: {2}", m, theirs, score >= rival->score ? "won" : "lost") +
            Gentler(sim));
}

void EndReplay(Sim& sim) {
    const RunRef run = sim.duel.duelPlay;
    const DuelWork& s = *sim.duel.work;
    sim.duel.replayEnded = true;
    const bool best = Duel::ReplayBest >= 0 && Duel::ReplayBest <= sim.duel.duelTr;
    Telemetry::Event("duel_replay_end",
                     {{"seconds", sim.duel.duelTr}, {"skipped", s.skipped ? 1 : 0}, {"reached_best", best ? 1 : 0}});
    Duel::ReplayBest = -1;
    sim.G.damage = run->score;
    const RunRef& mine = Duel::LastRun;
    if (!run->died && mine && mine != run && run->score > mine->score) sim.kaiju.RageBegin();
    Log::Info(
        Format("[duel] replay done: units natural {0} forced {1} (of {2}), chunks natural {3} forced {4} (of {5}), "
               "extra {6}",
               s.units.natural, s.units.forced, run->kills.size(), s.blocks.natural, s.blocks.forced,
               run->chunks.size(), s.extra));
}

}  // namespace

bool SimDuel::InDuel() const { return sim.city.def.duel; }

void SimDuel::StartDuel() {
    sim.ResetWorld();
    sim.kaiju.SkinView(false);
    sim.kaiju.skinDemo = 0;
    work = std::make_shared<DuelWork>();
    duelPlay = Duel::Watching;
    duelRec = nullptr;
    duelTr = 0;
    replayEnded = false;
    // A recording and its replays draw alike, whatever was played before.
    R::Seed(static_cast<int>(static_cast<uint32_t>(sim.city.def.seed) * 31 + 7));
    Cosmetic::Seed(sim.city.def.seed);
    sim.powers.ResetPowerups();
    sim.portal.portalHeat = START_HEAT;
    sim.G.level = 2;  // what that heat means: no alarm hides the opening banner
    Equip(sim);
    PlaceKaijuForDuel(sim);

    const SkinDef* wanted = duelPlay ? Skins::Find(duelPlay->skin) : &Skins::Worn();
    if (!wanted) wanted = &Skins::Titan();
    if (sim.kaiju.skin != wanted) sim.kaiju.SetSkin(wanted);
    if (duelPlay)
        StartWatching(sim);
    else
        StartRecording(sim);

    sim.G.state = GS::Play;
    sim.cam.pitch = 0.5f;
    sim.cam.yaw = sim.M.heading;
    sim.portal.arriveT = -1;
    Tod::Begin(sim.city.def.hour);
    if (duelPlay && duelPlay->version <= 2) {
        sim.sound.Sfx("roar", 1);
        sim.kaiju.Roar(1, 1.9f);
    } else
        sim.portal.BeginDrop();
    sim.RunNo++;
    Sim::Plays++;
    if (!duelPlay) sim.Banner(L::T("Rampage duel"), L::F("{0:0} seconds", Duel::LENGTH));
    ReportStart(sim);
}

void SimDuel::DuelAfterStep(float rdt, float dt) {
    if (sim.G.state != GS::Play && sim.G.state != GS::Dying) return;
    if (duelRec) RecordStep(sim, rdt, dt);
    if (duelPlay && !replayEnded) ReplayStep(sim);
}

void SimDuel::DuelEnd(bool fell) {
    if (sim.G.state == GS::Over) return;
    sim.G.state = GS::Over;
    sim.G.overAt = static_cast<float>(Clock::Real());
    sim.M.breath = sim.kaiju.beamWant = false;
    sim.fx.HideBeam(false);
    if (duelRec) SettleDuel(sim, fell);
    if (duelPlay) EndReplay(sim);
    sim.OnGameOver();
}

void SimDuel::LeaveDuel() {
    if (!InDuel()) return;
    if (!duelPlay && sim.G.state == GS::Play) {
        const DuelRec* rival = Duel::Rival.get();
        Telemetry::Event("duel_left", {{"seconds", M3::RoundEven(sim.G.t)},
                                       {"league", Duel::League()},
                                       {"rival_kind", Duel::RivalKind(rival)},
                                       {"ahead", !rival                                    ? -1
                                                 : sim.G.damage >= rival->ScoreAt(sim.G.t) ? 1
                                                                                           : 0}});
        sim.RunAbandoned("quit");
    }
    sim.SetPaused(false);
}

}  // namespace vantorel
