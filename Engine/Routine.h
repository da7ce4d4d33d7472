// Functions that go on over many frames. A routine belongs to a component (Component::Start) and is stopped with
// it; its local objects are destroyed then, so clean-up stands in their destructors.
//
//     Routine Fade(Hud& hud) {
//         while (hud.alpha > 0) {
//             hud.alpha -= Clock::Step;
//             co_await NextFrame();
//         }
//         co_await Seconds(0.5);
//         co_await Blink(hud);  // another routine, to its end
//     }
#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <utility>

namespace vantorel {

class Component;

struct NextFrame {};   // until the routines of the next frame
struct EndOfFrame {};  // until this frame has been drawn, before it is presented
struct Seconds {       // real seconds; at least until the next frame
    double seconds;
};

class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }

    // What a routine waits for.
    struct Wait {
        enum class For { Frame, End, Time } what = For::Frame;
        std::int64_t since = 0;  // Clock::Frame when the wait began
        double until = 0;        // on Clock::Real
    };

    struct promise_type {
        Wait wait;
        Handle inner;  // the routine that this one awaits
        std::exception_ptr exception;

        Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
        std::suspend_always initial_suspend() { return {}; }
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { exception = std::current_exception(); }

        std::suspend_always await_transform(NextFrame);
        std::suspend_always await_transform(EndOfFrame);
        std::suspend_always await_transform(Seconds time);

        // Owns the awaited routine while the outer one stands at its co_await.
        class Nested {
        public:
            explicit Nested(Handle routine) : routine_(routine) {}
            Nested(const Nested&) = delete;
            ~Nested() { routine_.destroy(); }
            bool await_ready() { return Step(routine_); }
            void await_suspend(Handle outer) { outer.promise().inner = routine_; }
            void await_resume() {
                if (routine_.promise().exception) std::rethrow_exception(routine_.promise().exception);
            }

        private:
            Handle routine_;
        };
        Nested await_transform(Routine routine) { return Nested(std::exchange(routine.handle_, nullptr)); }
    };

private:
    friend struct Routines;
    explicit Routine(Handle handle) : handle_(handle) {}
    // Runs the innermost awaited routine on to its next wait; true when the whole routine has ended.
    static bool Step(Handle handle);
    static const Wait& WaitOf(Handle handle);

    Handle handle_;
};

// A started routine: may be stopped early, and asked whether it still runs.
class RoutineRef {
public:
    RoutineRef() = default;
    bool Running() const;
    void Stop();

private:
    friend struct Routines;
    explicit RoutineRef(std::uint64_t id) : id_(id) {}
    std::uint64_t id_ = 0;
};

// The running routines of all components; the frame loop drives them.
struct Routines {
    struct Running;
    static RoutineRef Start(Component& owner, Routine routine);
    static void StopAll(const Component& owner);
    static void StepFrame();  // between update and late update
    static void StepEndOfFrame();
    static std::size_t Count();

private:
    friend class RoutineRef;
    static void Step(Running& one);
    static void Stop(Running& one);
    static void Tidy();
    template <class Condition>
    static void ForEach(Condition&& condition, void (*action)(Running&));
};

}  // namespace vantorel
