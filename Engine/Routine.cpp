#include "Engine/Routine.h"

#include <memory>
#include <vector>

#include "Engine/Clock.h"
#include "Engine/Component.h"
#include "Engine/Guard.h"

namespace vantorel {

struct Routines::Running {
    std::uint64_t id;
    const Component* owner;
    Routine routine;
    bool busy = false;  // its code is on the stack
    bool stopped = false;
};

namespace {

std::vector<std::unique_ptr<Routines::Running>> running;
std::uint64_t lastId = 0;
int passes = 0;  // loops over `running` that are under way

}  // namespace

std::suspend_always Routine::promise_type::await_transform(NextFrame) {
    wait = {Wait::For::Frame, Clock::Frame, 0};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(EndOfFrame) {
    wait = {Wait::For::End, Clock::Frame, 0};
    return {};
}

std::suspend_always Routine::promise_type::await_transform(Seconds time) {
    wait = {Wait::For::Time, Clock::Frame, Clock::Real() + time.seconds};
    return {};
}

bool Routine::Step(Handle handle) {
    promise_type& promise = handle.promise();
    if (promise.inner) {
        if (!Step(promise.inner)) return false;
        promise.inner = nullptr;
    }
    handle.resume();
    return handle.done();
}

const Routine::Wait& Routine::WaitOf(Handle handle) {
    while (handle.promise().inner) handle = handle.promise().inner;
    return handle.promise().wait;
}

void Routines::Step(Running& one) {
    one.busy = true;
    bool ended = Routine::Step(one.routine.handle_);
    one.busy = false;
    if (ended && one.routine.handle_.promise().exception)
        LogException("routine", one.routine.handle_.promise().exception);
    if (ended || one.stopped) Stop(one);
}

// The clean-up runs here and now, unless the routine stops itself: then as soon as it next waits.
void Routines::Stop(Running& one) {
    one.stopped = true;
    if (!one.busy) Routine cleanUp = std::move(one.routine);
}

void Routines::Tidy() {
    if (passes == 0) std::erase_if(running, [](auto& one) { return one->stopped && !one->busy; });
}

RoutineRef Routines::Start(Component& owner, Routine routine) {
    running.push_back(std::make_unique<Running>(Running{++lastId, &owner, std::move(routine)}));
    Running& one = *running.back();
    RoutineRef ref(one.id);
    ++passes;
    Step(one);
    --passes;
    Tidy();
    return ref;
}

template <class Condition>
void Routines::ForEach(Condition&& condition, void (*action)(Running&)) {
    ++passes;
    for (std::size_t i = 0, count = running.size(); i < count; ++i) {
        Running& one = *running[i];
        if (!one.stopped && condition(one)) action(one);
    }
    --passes;
    Tidy();
}

void Routines::StopAll(const Component& owner) {
    ForEach([&](const Running& one) { return one.owner == &owner; }, Stop);
}

void Routines::StepFrame() {
    double now = Clock::Real();
    ForEach(
        [now](const Running& one) {
            const Routine::Wait& wait = Routine::WaitOf(one.routine.handle_);
            return !one.busy && wait.what != Routine::Wait::For::End && wait.since < Clock::Frame && wait.until <= now;
        },
        Step);
}

void Routines::StepEndOfFrame() {
    ForEach(
        [](const Running& one) {
            return !one.busy && Routine::WaitOf(one.routine.handle_).what == Routine::Wait::For::End;
        },
        Step);
}

std::size_t Routines::Count() {
    std::size_t count = 0;
    for (auto& one : running) count += !one->stopped;
    return count;
}

bool RoutineRef::Running() const {
    for (auto& one : running)
        if (one->id == id_) return !one->stopped;
    return false;
}

void RoutineRef::Stop() {
    Routines::ForEach([this](const Routines::Running& one) { return one.id == id_; }, Routines::Stop);
}

}  // namespace vantorel
