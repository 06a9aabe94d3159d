#pragma once

#include <any>
#include <concepts>
#include <functional>
#include <memory>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/core/await/CoroutineAwaiter.h"
#include "platform/engine/AsyncOperation.h"
#include "platform/engine/StepRoutine.h"
#include "platform/engine/WaitInstruction.h"

// Lets tasks wait for whatever a step routine can wait for, and go on on the main thread:
//
//     co_await Awaiter::Delay(1.5f);
//     const auto request = co_await Engine::WebRequest::Get("lang.json");
//
// Awaiting starts a small step routine, from any thread; the waiting code goes on in the phase of the frame
// in which that routine does.
namespace Global::Common::CoroutineAwaiter::Awaiter {

using Instruction = std::shared_ptr<Engine::WaitInstruction>;

// The next frame's update, the end of this frame, the next physics step.
Instruction NextFrame();
Instruction EndOfFrame();
Instruction FixedUpdate();

// Game time. Equal delays give the same instruction. Main thread only.
Instruction Delay(float seconds);
// Real time. Always a new instruction.
Instruction RealtimeDelay(float seconds);

// The predicate is called once per frame.
Instruction Until(std::function<bool()> predicate);
Instruction While(std::function<bool()> predicate);

// Runs `action` at once on the main thread; from any other, posts it there.
void RunOnEngineScheduler(std::function<void()> action);
// Start a routine that completes `awaiter`: the first one after `instruction`, without a value; the second
// one after `instruction`, which is also the value; the third one when `routine` has ended, with its last
// value.
void RunOnEngineScheduler(const CoroutineAwaiter<>& awaiter, Engine::Yielded instruction);
template <class T>
void RunOnEngineScheduler(const CoroutineAwaiter<T>& awaiter, T instruction);
template <class T>
void RunOnEngineScheduler(const CoroutineAwaiter<T>& awaiter, Engine::StepRoutineOf<T> routine);

void Assert(bool condition, std::string_view message);

// Drives a step routine itself, so that an error in it, or in a routine that it yields, ends the wait with
// that error. A routine waits for the one that it yields.
template <class T>
class CoroutineWrapper {
public:
    CoroutineWrapper(CoroutineAwaiter<T> awaiter, Engine::StepRoutine routine)
        : awaiter_(std::move(awaiter)), routine_(std::move(routine)) {}

    Engine::StepRoutine Run() const { return Drive(awaiter_, routine_); }

private:
    // The pending routines, the newest last. Each may refer to variables of those before it, so the newest is
    // destroyed first.
    struct Process {
        ~Process() {
            for (; !routines.empty(); routines.pop_back()) {
                if (!routines.back().HasStarted()) routines.back().Stop();
            }
        }
        std::vector<Engine::StepRoutine> routines;
    };

    static Engine::StepRoutine Drive(CoroutineAwaiter<T> awaiter, Engine::StepRoutine routine);
    static void Complete(const CoroutineAwaiter<T>& awaiter, const Engine::Yielded& lastValue);

    const CoroutineAwaiter<T> awaiter_;
    const Engine::StepRoutine routine_;
};

namespace Wrapper {

Engine::StepRoutine Void(CoroutineAwaiter<> awaiter, Engine::Yielded instruction);

template <class T>
Engine::StepRoutine Self(CoroutineAwaiter<T> awaiter, T instruction) {
    const auto hope = awaiter.Keep();
    co_yield instruction;
    awaiter.Complete(std::move(instruction), nullptr);
}

template <class T>
Engine::StepRoutine Coroutine(CoroutineAwaiter<T> awaiter, Engine::StepRoutine routine) {
    const auto hope = awaiter.Keep();
    co_yield CoroutineWrapper<T>(awaiter, std::move(routine)).Run();
}

}  // namespace Wrapper

// Starts a routine on the AwaiterManager, at once or from the next frame on.
void StartOnMainThread(std::function<Engine::StepRoutine()> make);

inline CoroutineAwaiter<> GetVoidAwaiter(Engine::Yielded instruction) {
    CoroutineAwaiter<> awaiter;
    RunOnEngineScheduler(awaiter, std::move(instruction));
    return awaiter;
}

template <class T>
CoroutineAwaiter<T> GetSelfAwaiter(T instruction) {
    CoroutineAwaiter<T> awaiter;
    RunOnEngineScheduler(awaiter, std::move(instruction));
    return awaiter;
}

// What awaiting each kind of value means.
inline CoroutineAwaiter<> GetAwaiter(Instruction instruction) {
    return GetVoidAwaiter(std::move(instruction));
}
template <std::derived_from<Engine::AsyncOperation> Operation>
CoroutineAwaiter<std::shared_ptr<Operation>> GetAwaiter(std::shared_ptr<Operation> operation) {
    return GetSelfAwaiter(std::move(operation));
}
inline CoroutineAwaiter<Engine::StepRoutine> GetAwaiter(Engine::StepRoutine routine) {
    return GetSelfAwaiter(std::move(routine));
}
template <class T>
CoroutineAwaiter<T> GetAwaiter(Engine::StepRoutineOf<T> routine) {
    CoroutineAwaiter<T> awaiter;
    RunOnEngineScheduler(awaiter, std::move(routine));
    return awaiter;
}

template <class T>
void RunOnEngineScheduler(const CoroutineAwaiter<T>& awaiter, T instruction) {
    StartOnMainThread([awaiter, instruction = std::move(instruction), hope = awaiter.Keep()] {
        return Wrapper::Self<T>(awaiter, instruction);
    });
}

template <class T>
void RunOnEngineScheduler(const CoroutineAwaiter<T>& awaiter, Engine::StepRoutineOf<T> routine) {
    StartOnMainThread([awaiter, routine = std::move(routine), hope = awaiter.Keep()] {
        return Wrapper::Coroutine<T>(awaiter, routine);
    });
}

template <class T>
Engine::StepRoutine CoroutineWrapper<T>::Drive(CoroutineAwaiter<T> awaiter, Engine::StepRoutine routine) {
    const auto hope = awaiter.Keep();
    std::exception_ptr error;
    Engine::StepRoutine newest;
    try {
        Process process;
        process.routines.push_back(std::move(routine));
        while (!process.routines.empty()) {
            newest = process.routines.back();
            if (newest.HasStarted()) {
                // A routine that has started is driven by its owner; this one only waits for it.
                co_yield newest;
                process.routines.pop_back();
            } else if (!newest.Advance()) {
                process.routines.pop_back();
            } else if (const auto* inner = std::get_if<Engine::StepRoutine>(&newest.Current())) {
                process.routines.push_back(*inner);
            } else {
                co_yield newest.Current();
            }
        }
    } catch (...) {
        error = std::current_exception();
    }
    if (error != nullptr) {
        awaiter.Complete(T(), error);
    } else {
        Complete(awaiter, newest.Current());
    }
}

template <class T>
void CoroutineWrapper<T>::Complete(const CoroutineAwaiter<T>& awaiter, const Engine::Yielded& lastValue) {
    const auto* plain = std::get_if<std::any>(&lastValue);
    const T* result = std::any_cast<T>(plain);
    const auto* instruction = std::get_if<Instruction>(&lastValue);
    if (result != nullptr) {
        awaiter.Complete(*result, nullptr);
    } else if ((plain != nullptr && !plain->has_value()) ||
               (instruction != nullptr && *instruction == nullptr)) {
        awaiter.Complete(T(), nullptr);
    } else {
        awaiter.Complete(T(), std::make_exception_ptr(Varnis::InvalidCastException()));
    }
}

}  // namespace Global::Common::CoroutineAwaiter::Awaiter

// co_await finds these beside the types that it is given.
namespace Engine {

inline auto operator co_await(std::shared_ptr<WaitInstruction> instruction) {
    return Global::Common::CoroutineAwaiter::Awaiter::GetAwaiter(std::move(instruction)).operator co_await();
}
template <std::derived_from<AsyncOperation> Operation>
auto operator co_await(std::shared_ptr<Operation> operation) {
    return Global::Common::CoroutineAwaiter::Awaiter::GetAwaiter(std::move(operation)).operator co_await();
}
inline auto operator co_await(StepRoutine routine) {
    return Global::Common::CoroutineAwaiter::Awaiter::GetAwaiter(std::move(routine)).operator co_await();
}
template <class T>
auto operator co_await(StepRoutineOf<T> routine) {
    return Global::Common::CoroutineAwaiter::Awaiter::GetAwaiter(std::move(routine)).operator co_await();
}

}  // namespace Engine
