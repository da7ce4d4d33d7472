#include "Runtime/Services/Notify.h"

#include <algorithm>
#include <utility>

#include "Engine/App.h"
#include "Engine/Clock.h"
#include "Engine/Format.h"
#include "Engine/Log.h"
#include "Engine/Store.h"
#include "Runtime/App/L.h"
#include "Runtime/Meta/Chests.h"
#include "Runtime/Services/Telemetry.h"

namespace vantorel {

namespace {

constexpr const char* K_ASKED = "vantorel.notify.asked";
constexpr const char* K_WANT = "vantorel.notify.want";
constexpr const char* K_CHEST = "vantorel.notify.chest";
constexpr const char* K_OPENED = "vantorel.notify.opened";

bool started = false;

bool Live() { return NoticeService::I.Schedule && !App::Development; }

template <class Work>
void Try(const char* what, Work work) {
    try {
        work();
    } catch (const std::exception& e) {
        Log::Error(Format("[notify] {0}: {1}", what, e.what()));
    }
}

void Start() {
    if (std::exchange(started, true)) return;
    Try("init", [] {
        NoticeService::I.Start("vantorel", L::T("Rewards and reminders"),
                               L::T("Crates ready, the daily reward, now and then a reminder"));
    });
}

DateTime At(DateTime date, int hour, int minute = 0) { return date.Date() + TimeSpan::Minutes(hour * 60 + minute); }

// Nobody is called at night or at work.
DateTime Evening(DateTime time) {
    if (time.Hour() < 18) return At(time, 18);
    return time.Hour() < 20 ? time : At(time.AddDays(1), 18);
}

}  // namespace

bool Notify::ShouldAsk() { return Live() && Store::Int(K_ASKED) == 0; }
bool Notify::Wanted() { return Store::Int(K_WANT) == 1; }

void Notify::Asked(bool yes) {
    Store::SetInt(K_ASKED, 1);
    Store::SetInt(K_WANT, yes);
    Store::Save();
    Telemetry::Event("notif_ask", {{"yes", int{yes}}});
    if (!yes || !Live()) return;
    Start();
    Try("permission", [] { Log::Info("[notify] permission asked: " + NoticeService::I.AskPermission()); });
}

void Notify::ChestReady(DateTime utc) { Store::SetText(K_CHEST, ToText(utc.ticks)); }

std::vector<Notify::Note> Notify::Plan(DateTime now, std::optional<DateTime> crate, const std::string& name) {
    std::vector<Note> plan;
    auto add = [&](DateTime at, std::string title, std::string body, const char* kind) {
        const bool taken = std::ranges::any_of(plan, [&](const Note& n) { return n.local.Date() == at.Date(); });
        if (!taken && at > now + TimeSpan::Minutes(10)) plan.push_back({at, std::move(title), std::move(body), kind});
    };
    if (crate)
        add(Evening(*crate), L::F("Your {0} is ready", L::T(name)), L::T("Open it for coins and parts."), "chest");
    add(At(now.AddDays(1), 19), L::T("Your daily reward is waiting"), L::T("Come back for today's coins and parts."),
        "calendar");
    add(At(now.AddDays(3), 18, 30), L::T("The city is rebuilt"),
        L::T("Your kaiju is waiting. New rivals have posted runs."), "away3");
    add(At(now.AddDays(7), 18, 30), L::T("Still rampaging?"),
        L::T("A crate and a week of rewards are waiting for you."), "away7");
    std::ranges::sort(plan, {}, &Note::local);
    return plan;
}

void Notify::Schedule() {
    if (!Wanted() || !Live()) return;
    Start();
    Try("schedule", [] {
        NoticeService::I.CancelAll();
        const DateTime now = Clock::Local();
        std::optional<DateTime> crate;
        std::string name;
        for (int i = 0; i < Chests::SLOTS; i++) {
            const Chests::Slot slot = Chests::Get(i);
            const DateTime ready = DateTime{slot.end}.ToLocal();
            if (slot.Empty() || !slot.unlocking || ready <= now) continue;
            crate = ready;
            name = Chests::NAMES[slot.kind];
        }
        for (const Note& note : Plan(now, crate, name)) {
            NoticeService::I.Schedule(note);
            Telemetry::Event("notif_scheduled", {{"kind", note.kind}, {"hours", (note.local - now).TotalHours()}});
        }
    });
}

void Notify::Resumed() {
    if (!Live()) return;
    Start();
    Try("resume", [] {
        const std::optional<NoticeService::Opened> opened = NoticeService::I.LastOpened();
        if (opened && !opened->kind.empty() && opened->id != Store::Text(K_OPENED)) {
            Store::SetText(K_OPENED, opened->id);
            Store::Save();
            Telemetry::Event("notif_opened", {{"kind", opened->kind}});
        }
        NoticeService::I.CancelAll();
    });
}

void Notify::ResetStatics() { started = false; }

}  // namespace vantorel
