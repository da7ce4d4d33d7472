// Operations that take longer than a frame, written as coroutines:
//
//     Task<Rank> FetchRank(std::string id) {
//         WebRequest request = {.url = Address(id)};
//         WebReply reply = co_await Web::Send(std::move(request));
//         auto parse = [body = reply.body] { return Parse(body); };
//         std::vector<Row> rows = co_await Tasks::OnWorker(std::move(parse));
//         co_return RankIn(rows);
//     }
//
// Requests, lambdas with captures and other braced objects get a name before the co_await, as here: g++ 12 destroys
// such temporaries twice when they are made inside it.
//
// A task runs at once, up to the first thing it must wait for, and goes on in the frame loop: everything in it happens
// on the main thread, except the pure function given to OnWorker. Nobody has to wait for it, several may, and dropping
// it doesn't stop it. Pass arguments by value: references may be dead when it goes on.
//
// Who may die before the answer waits with a token of its life (anything that turns false: a NodeRef, a weak handle):
//
//     std::optional<Rank> rank = co_await FetchRank(id).While(card);   // nothing: the card is gone
//     FetchRank(id).Then(card, [this](Rank rank) { Show(rank); });     // not called once the card is gone
//
// Failures are values of T. An exception that escapes from a task reaches whoever waits for it, else the log.
#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

namespace vantorel {

template <class T>
class Task;

struct Tasks {
    // Called by the frame loop at the end of every frame: runs what was posted since.
    static void Step();
    // Runs a function on the main thread, in the next Step. May be called from any thread.
    static void Post(std::function<void()> work);
    // Done at the end of the next frame. Work that takes many frames waits for it between two pieces.
    static Task<void> NextFrame();
    // Runs a pure function on another thread. It must own what it works on.
    template <class Work>
    static Task<std::invoke_result_t<Work>> OnWorker(Work work);
    static inline int AtWork = 0;  // functions on other threads whose answer hasn't arrived yet

private:
    template <class>
    friend struct TaskState;
    static void RunOnWorker(std::function<void()> work);
    static void ReportLost(const std::exception_ptr& failure);
};

// What a task and those who wait for it share.
template <class T>
struct TaskState {
    using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

    std::optional<Value> value;
    std::exception_ptr failure;
    bool failureSeen = false;
    std::vector<std::coroutine_handle<>> waiting;

    ~TaskState() {
        if (failure && !failureSeen) Tasks::ReportLost(failure);
    }
    bool Done() const { return value || failure; }
    void WakeAll() {
        for (std::coroutine_handle<> waiter : std::exchange(waiting, {})) waiter.resume();
    }
    const Value& Result() {
        if (failure) {
            failureSeen = true;
            std::rethrow_exception(failure);
        }
        return *value;
    }
};

template <class T>
struct TaskPromiseBase {
    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();

    Task<T> get_return_object() { return Task<T>(state); }
    std::suspend_never initial_suspend() noexcept { return {}; }
    std::suspend_never final_suspend() noexcept {
        state->WakeAll();
        return {};
    }
    void unhandled_exception() { state->failure = std::current_exception(); }
};

template <class T>
struct TaskPromise : TaskPromiseBase<T> {
    void return_value(T value) { this->state->value.emplace(std::move(value)); }
};

template <>
struct TaskPromise<void> : TaskPromiseBase<void> {
    void return_void() { state->value.emplace(); }
};

template <class T>
class [[nodiscard]] Task {
public:
    using promise_type = TaskPromise<T>;
    using Value = typename TaskState<T>::Value;

    // An answer that is there already.
    static Task Ready(Value value) {
        auto state = std::make_shared<TaskState<T>>();
        state->value.emplace(std::move(value));
        return Task(state);
    }

    bool Done() const { return state->Done(); }
    // The answer of a task that is done. Throws what the task threw.
    const Value& Result() const { return state->Result(); }

    auto operator co_await() const { return Awaiter{state}; }

    // Waited for, gives an optional answer: nothing when `alive` has turned false by then (for Task<void>: a bool).
    template <class Alive>
    auto While(Alive alive) const {
        return AliveAwaiter<Alive>{{state}, std::move(alive)};
    }

    // Calls `then` with the answer, unless `alive` has turned false by then.
    template <class Alive, class Function>
    void Then(Alive alive, Function then) const {
        Call(*this, std::move(alive), std::move(then)).Drop();
    }

    // Says that nobody will wait for this one.
    void Drop() const {}

private:
    template <class>
    friend struct TaskPromiseBase;
    template <class>
    friend class TaskSource;

    struct Awaiter {
        std::shared_ptr<TaskState<T>> state;

        bool await_ready() const { return state->Done(); }
        void await_suspend(std::coroutine_handle<> waiter) { state->waiting.push_back(waiter); }
        T await_resume() {
            if constexpr (std::is_void_v<T>)
                state->Result();
            else
                return state->Result();
        }
    };

    template <class Alive>
    struct AliveAwaiter : Awaiter {
        Alive alive;

        auto await_resume() {
            bool there = static_cast<bool>(alive);
            if constexpr (std::is_void_v<T>) {
                this->state->Result();
                return there;
            } else {
                return there ? std::optional<T>(this->state->Result()) : std::nullopt;
            }
        }
    };

    template <class Alive, class Function>
    static Task<void> Call(Task task, Alive alive, Function then) {
        if constexpr (std::is_void_v<T>) {
            if (co_await task.While(std::move(alive))) then();
        } else {
            std::optional<T> value = co_await task.While(std::move(alive));
            if (value) then(std::move(*value));
        }
    }

    explicit Task(std::shared_ptr<TaskState<T>> state) : state(std::move(state)) {}

    std::shared_ptr<TaskState<T>> state;
};

// A task that is completed from outside: by an answer from a library, or by a tap of the player. Only the first
// completion counts. Main thread only.
template <class T>
class TaskSource {
public:
    Task<T> Answer() const { return Task<T>(state); }
    void Complete(typename TaskState<T>::Value value) const {
        if (state->Done()) return;
        state->value.emplace(std::move(value));
        state->WakeAll();
    }
    void Fail(std::exception_ptr failure) const {
        if (state->Done()) return;
        state->failure = std::move(failure);
        state->WakeAll();
    }

private:
    std::shared_ptr<TaskState<T>> state = std::make_shared<TaskState<T>>();
};

template <class Work>
Task<std::invoke_result_t<Work>> Tasks::OnWorker(Work work) {
    using T = std::invoke_result_t<Work>;
    TaskSource<T> source;
    AtWork++;
    RunOnWorker([source, work = std::move(work)]() mutable {
        std::exception_ptr failure;
        std::optional<typename TaskState<T>::Value> value;
        try {
            if constexpr (std::is_void_v<T>) {
                work();
                value.emplace();
            } else {
                value.emplace(work());
            }
        } catch (...) {
            failure = std::current_exception();
        }
        Post([source = std::move(source), failure = std::move(failure), value = std::move(value)]() mutable {
            AtWork--;
            if (failure)
                source.Fail(std::move(failure));
            else
                source.Complete(std::move(*value));
        });
    });
    return source.Answer();
}

}  // namespace vantorel
