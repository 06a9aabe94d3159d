#pragma once

#include <any>
#include <coroutine>
#include <exception>
#include <memory>
#include <type_traits>
#include <utility>
#include <variant>

#include "platform/engine/WaitInstruction.h"

namespace Engine {

struct LoopState;
class RoutineOwner;
class StepRoutine;
class WaitQueue;

// What a step yielded: a wait instruction or asynchronous operation to wait for, another routine, or a value.
// A value (also an empty std::any or a null pointer) waits for the next frame.
using Yielded = std::variant<std::any, std::shared_ptr<WaitInstruction>, StepRoutine>;

// A coroutine that does its work in steps over several frames:
//
//     StepRoutine Blink(Lamp& lamp) {
//         while (true) {
//             lamp.Toggle();
//             co_yield Seconds(0.5f);
//         }
//     }
//
// A RoutineOwner runs it. co_yield ends the step and says what to wait for. If a wait ends with an error,
// such as one that a predicate throws, co_yield throws it.
//
// A routine can yield another one. If that has not been started yet, it runs as a part of the outer one: they
// share the owner, and stopping the outer one stops both. Otherwise the outer one only waits. It continues as
// soon as the other ends, also by an error; if the other was stopped, with the next update.
//
// The object is a shared handle of the routine. A null handle counts as ended. Main thread only.
class StepRoutine {
public:
    struct promise_type;

    StepRoutine() = default;

    // True when it was given to an owner.
    bool HasStarted() const noexcept;
    // True when it ran to its end, threw or was stopped.
    bool HasEnded() const noexcept;
    // Ends the routine and destroys its local variables. A routine that stops itself ends after the current
    // step.
    void Stop();

    // Runs the next step, for code that drives a routine itself instead of giving it to an owner. False when
    // the routine has ended. Throws what the step throws.
    bool Advance();
    // What the last step yielded. Kept after the end, unless the routine was stopped.
    const Yielded& Current() const noexcept;

    friend bool operator==(const StepRoutine&, const StepRoutine&) = default;

private:
    friend struct LoopState;
    friend class RoutineOwner;
    class State;

    explicit StepRoutine(std::shared_ptr<State> state) : state_(std::move(state)) {}

    void Start(RoutineOwner& owner, const std::shared_ptr<LoopState>& loop);
    WaitQueue& Waits() const noexcept;

    std::shared_ptr<State> state_;
};

// A step routine with a result: the value that it yields last. Values are converted to T, so that `co_yield
// "text"` gives a std::string if that is T.
template <class T>
class StepRoutineOf : public StepRoutine {
public:
    struct promise_type;

private:
    explicit StepRoutineOf(StepRoutine routine) : StepRoutine(std::move(routine)) {}
};

struct StepRoutine::promise_type {
    // The end of a step. When the routine continues, throws the error with which its wait ended, if any.
    struct StepEnd : std::suspend_always {
        explicit StepEnd(State& routine) : routine_(routine) {}
        void await_resume() const;

    private:
        State& routine_;
    };

    StepRoutine get_return_object() { return Bind(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() const noexcept { return {}; }
    std::suspend_always final_suspend() const noexcept { return {}; }
    void return_void() const noexcept {}
    void unhandled_exception() noexcept;

    template <class Given>
    StepEnd yield_value(Given&& value) {
        return YieldAs<std::decay_t<Given>>(std::forward<Given>(value));
    }

    // A step routine uses co_yield only, since nothing but the frame loop resumes it.
    template <class T>
    void await_transform(T&&) = delete;

protected:
    StepRoutine Bind(std::coroutine_handle<> frame);

    // `Value` is the type to which everything is converted that cannot be waited for.
    template <class Value, class Given>
    StepEnd YieldAs(Given&& value) {
        if constexpr (std::is_same_v<std::decay_t<Given>, Yielded> ||
                      std::is_same_v<std::decay_t<Given>, std::any>) {
            return Yield(std::forward<Given>(value));
        } else if constexpr (std::is_convertible_v<Given, std::shared_ptr<WaitInstruction>>) {
            return Yield(std::shared_ptr<WaitInstruction>(std::forward<Given>(value)));
        } else if constexpr (std::is_convertible_v<Given, StepRoutine>) {
            return Yield(StepRoutine(std::forward<Given>(value)));
        } else {
            Value plain = std::forward<Given>(value);
            return Yield(std::any(std::move(plain)));
        }
    }

private:
    StepEnd Yield(Yielded value);

    State* state_ = nullptr;
};

template <class T>
struct StepRoutineOf<T>::promise_type : StepRoutine::promise_type {
    StepRoutineOf get_return_object() {
        return StepRoutineOf(this->Bind(std::coroutine_handle<promise_type>::from_promise(*this)));
    }

    template <class Given = T>
    StepEnd yield_value(Given&& value) {
        return this->template YieldAs<T>(std::forward<Given>(value));
    }
};

}  // namespace Engine
