#include "Runtime/Online/OnlineDuels.h"

#include <algorithm>

#include "Engine/Busy.h"
#include "Engine/Clock.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/Duels/Duel.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {
namespace {

struct Question {
    int league = -1;
    int power = 0;
    bool operator==(const Question&) const = default;
};

std::shared_ptr<DuelsClient> client;
std::shared_ptr<Rival> lastRaced;
Question asked, answered;  // answered: what Ready was found for
bool fetching = false, reading = false;
double nextTry = 0;  // on Clock::Real

// The download of one rival's whole run, shared by all who ask for it.
std::shared_ptr<Rival> replayOf;
std::optional<Task<RunRef>> replayTask;

}  // namespace

// --- On and off ----------------------------------------------------------------------------------------------------

bool OnlineDuels::On() { return client && !OnlineAuth::Disabled(); }

void OnlineDuels::Start() {
    if (client) return;
    OnlineConfig config = OnlineConfig::Read();
    config.http = std::make_shared<EngineHttp>();
    Start(std::move(config));
}

void OnlineDuels::Start(OnlineConfig config) {
    if (client) return;
    if (!config.Complete()) return Log::Info("[online] off: no backend is set up on this computer");
    client = std::make_shared<DuelsClient>(std::move(config));
    if (OnlineAuth::Disabled()) return Log::Info("[online] off: this install's account is disabled");
    Launch().Drop();
}

void OnlineDuels::Stop() {
    // Operations under way notice that the client is another one, and drop what they bring.
    client.reset();
    lastRaced.reset();
    Ready.reset();
    Inbox.clear();
    asked = answered = {};
    fetching = reading = false;
    nextTry = 0;
    replayOf.reset();
    replayTask.reset();
    Changed++;
}

Task<void> OnlineDuels::Launch() {
    std::shared_ptr<DuelsClient> c = client;
    bool in = co_await c->SignIn();
    if (in && client == c) CheckInbox();
}

// --- Rivals --------------------------------------------------------------------------------------------------------

void OnlineDuels::Prefetch(int league, int power) {
    if (!On()) return;
    Question question = {league, power};
    if (question != asked) {
        asked = question;
        nextTry = 0;
    }
    if (Ready && answered != question) {
        Ready.reset();
        Changed++;
    }
    if (!Ready && !fetching && Clock::Real() >= nextTry) Fetch(league, power).Drop();
}

Task<void> OnlineDuels::Fetch(int league, int power) {
    std::shared_ptr<DuelsClient> c = client;
    std::shared_ptr<Rival> rival;
    {
        Busy busy(fetching);
        rival = co_await c->FindRival(league, power);
    }
    if (client != c) co_return;
    if (Question{league, power} != asked) {
        Prefetch(asked.league, asked.power);
    } else if (!rival || Duel::TooStrong(rival->rec.get())) {
        nextTry = Clock::Real() + RETRY;
    } else {
        Ready = rival;
        answered = asked;
        Changed++;
    }
}

std::shared_ptr<Rival> OnlineDuels::RivalOf(const RunRef& run) {
    for (const std::shared_ptr<Rival>& rival : {Ready, lastRaced})
        if (run && rival && rival->rec == run) return rival;
    return nullptr;
}

// --- After a duel --------------------------------------------------------------------------------------------------

void OnlineDuels::DuelEnded(const RunRef& run, const RunRef& rival, int league, bool won) {
    if (!On() || !run) return;
    std::shared_ptr<Rival> raced = RivalOf(rival);
    if (raced) {
        client->Raced(raced->meta.id);
        lastRaced = raced;
        if (raced == Ready) {
            Ready.reset();
            Changed++;
        }
    }
    Ended(client, run, raced, league, won).Drop();
}

Task<void> OnlineDuels::Ended(std::shared_ptr<DuelsClient> c, RunRef run, std::shared_ptr<Rival> raced, int league,
                              bool won) {
    DuelsClient::Wish wish = co_await c->Ask(run, league);
    std::string id;
    if (wish.wants) id = co_await c->Submit(run, league, wish.first);
    // A bot doesn't care.
    if (raced && won && !raced->meta.synthetic) co_await c->ReportBeat(raced->meta, run->score, id);
}

// --- Replays -------------------------------------------------------------------------------------------------------

RunRef OnlineDuels::Watchable(const RunRef& run) {
    if (!run || !run->trackOnly) return run;
    std::shared_ptr<Rival> rival = RivalOf(run);
    return rival ? rival->full : nullptr;
}

void OnlineDuels::PrefetchReplay(const RunRef& run) {
    std::shared_ptr<Rival> rival = RivalOf(run);
    if (!On() || !rival || rival->full || (rival == replayOf && replayTask)) return;
    replayOf = rival;
    replayTask = client->Replay(rival);
}

void OnlineDuels::WhenReplay(const RunRef& run, std::function<void(RunRef)> done) {
    std::shared_ptr<Rival> rival = RivalOf(run);
    PrefetchReplay(run);
    if (!rival || rival->full || rival != replayOf || !replayTask) return done(rival ? rival->full : nullptr);
    replayTask->Then(true, [rival, done](const RunRef& full) {
        // A failed download is forgotten, so that the next wish tries again.
        if (!full && replayOf == rival && replayTask && replayTask->Done()) replayTask.reset();
        done(full);
    });
}

// --- The inbox -----------------------------------------------------------------------------------------------------

void OnlineDuels::CheckInbox() {
    if (On() && !reading) ReadInbox().Drop();
}

Task<void> OnlineDuels::ReadInbox() {
    std::shared_ptr<DuelsClient> c = client;
    Busy busy(reading);
    DateTime seen = DateTime::ParseRfc3339(Store::Text(K_SEEN)).value_or(DateTime::Of(2026, 1, 1));
    std::optional<std::vector<Beat>> beats = co_await c->BeatsSince(seen, 20);
    if (!beats || client != c) co_return;
    // The mark has milliseconds, the notices more: one as old as the mark was seen.
    std::erase_if(*beats, [&](const Beat& beat) {
        bool known = std::any_of(Inbox.begin(), Inbox.end(), [&](const Beat& other) { return other.id == beat.id; });
        return known || beat.created.ticks / 10'000 <= seen.ticks / 10'000;
    });
    if (beats->empty()) co_return;
    Inbox.insert(Inbox.end(), beats->begin(), beats->end());
    std::stable_sort(Inbox.begin(), Inbox.end(), [](const Beat& a, const Beat& b) { return a.created > b.created; });
    Changed++;
}

void OnlineDuels::InboxSeen() {
    if (Inbox.empty()) return;
    Store::SetText(K_SEEN, Inbox.front().created.Rfc3339());
    Store::Save();
    Telemetry::Event("online_beat_seen", {{"n", static_cast<std::int64_t>(Inbox.size())}});
    Inbox.clear();
    Changed++;
}

}  // namespace vantorel
