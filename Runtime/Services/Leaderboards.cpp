#include "Runtime/Services/Leaderboards.h"

#include <algorithm>
#include <array>
#include <utility>

#include "Engine/Busy.h"
#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Runtime/App/L.h"
#include "Runtime/App/Score.h"
#include "Runtime/Meta/Daily.h"
#include "Runtime/Services/BoardService.h"
#include "Runtime/Services/ServiceKeys.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

namespace {

constexpr double FRESH = 60;  // seconds for which a standing is good enough
constexpr double NEVER = -999;

struct Board {
    std::optional<Leaderboards::Standing> standing;
    double fetchedAt = NEVER;  // on Clock::Real
    int fetchedDay = -1;
    bool fetching = false;
};
std::array<Board, 6> boards;
bool signedIn = false, asked = false;

bool Live(int region) { return BoardService::I.SignIn && region >= 0 && region < static_cast<int>(boards.size()); }

Task<void> Enter(bool byHand) {
    const std::string trouble = co_await BoardService::I.SignIn(byHand);
    signedIn = trouble.empty();
    Log::Info("[boards] " + BoardService::I.name + (signedIn ? " signed in" : " not signed in: " + trouble));
    Telemetry::GamesSignIn(signedIn);
    if (signedIn) Leaderboards::Changed();
}

Task<void> Fetch(int region) {
    Board& board = boards[region];
    const int day = Daily::Today();
    board.fetchedAt = Clock::Real();
    board.fetchedDay = day;
    const std::string& id = ServiceKeys::Boards[region];

    const BoardService::Page own = co_await BoardService::I.Load(id, false);
    if (!own.trouble.empty()) {
        Log::Info("[boards] today's board not loaded: " + own.trouble);
        co_return;
    }
    const BoardService::Page top = co_await BoardService::I.Load(id, true);
    const bool best = top.trouble.empty() && !top.scores.empty();
    board.standing = {.day = day,
                      .rank = std::max<std::int64_t>(own.rank, 0),
                      .total = own.players,
                      .score = own.score,
                      .top = best ? top.scores.front() : 0};
    Leaderboards::Changed();
}

Task<void> Load(int region) {
    Board& board = boards[region];
    const Busy busy(board.fetching);
    do {
        co_await Fetch(region);
    } while (board.fetchedAt == NEVER);  // RefreshNow was called meanwhile
}

void RefreshNow(int region) {
    boards[region].fetchedAt = NEVER;
    Leaderboards::RefreshDaily(region);
}

Task<void> Submit(int region, int day, float score) {
    const std::string& id = ServiceKeys::Boards[region];
    if (!co_await BoardService::I.Submit(id, Score::Hundredths(score), ToText(day)))
        Log::Error("[boards] daily score not sent");
    RefreshNow(region);
}

Task<void> Show(int region) {
    if (!signedIn) co_await Enter(true);
    if (!signedIn) co_return;
    co_await BoardService::I.Show(ServiceKeys::Boards[region]);
    RefreshNow(region);
}

}  // namespace

void Leaderboards::SignIn() {
    if (BoardService::I.SignIn && !std::exchange(asked, true)) Enter(false).Drop();
}

bool Leaderboards::Available() { return static_cast<bool>(BoardService::I.SignIn); }

void Leaderboards::SubmitDaily(int region, int day, float score) {
    if (Live(region) && signedIn && day == Daily::Today() && Daily::SHIFT == 0) Submit(region, day, score).Drop();
}

void Leaderboards::RefreshDaily(int region) {
    if (!Live(region) || !signedIn || boards[region].fetching) return;
    const Board& board = boards[region];
    if (board.fetchedDay != Daily::Today() || Clock::Real() - board.fetchedAt >= FRESH) Load(region).Drop();
}

void Leaderboards::ShowDaily(int region) {
    if (Live(region)) Show(region).Drop();
}

std::optional<Leaderboards::Standing> Leaderboards::Today(int region) {
    return region >= 0 && region < static_cast<int>(boards.size()) ? boards[region].standing : std::nullopt;
}

std::optional<std::string> Leaderboards::DailyLine(int region) {
    const std::optional<Standing> s = Today(region);
    if (!s || s->day != Daily::Today()) return {};
    if (s->rank == 0 && s->total <= 0) return L::T("No one's on today's board yet");
    if (s->rank == 0)
        return L::F("{0} played today · top M {1}", s->total, Score::VantText(static_cast<float>(s->top) / 100));
    if (s->total < 20) return L::F("#{0} of {1} today", s->rank, s->total);
    const std::int64_t percent = (s->rank * 100 + s->total - 1) / s->total;
    return L::F("#{0} of {1} today · top {2}%", s->rank, s->total, std::max<std::int64_t>(percent, 1));
}

void Leaderboards::ResetStatics() {
    boards = {};
    signedIn = asked = false;
}

}  // namespace vantorel
