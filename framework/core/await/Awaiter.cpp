#include "framework/core/await/Awaiter.h"

#include "framework/core/await/AwaiterManager.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/threading/MainThread.h"
#include "framework/core/util/Format.h"
#include "platform/engine/WaitForUpdate.h"

namespace Global::Common::CoroutineAwaiter::Awaiter {

void FailDoneTest(bool isDone) {
    throw Varnis::Exception(Varnis::Format("Asert {0} [IsDone]={1} !", "CoroutineAwaiter", isDone));
}

Instruction NextFrame() {
    static const auto& waitUpdate = *new Instruction(std::make_shared<WaitForUpdate>());
    return waitUpdate;
}

Instruction EndOfFrame() {
    return Engine::EndOfFrame();
}

Instruction FixedUpdate() {
    return Engine::PhysicsStep();
}

Instruction Delay(float seconds) {
    static auto& wait = *new Varnis::HashMap<float, Instruction>();
    Instruction instruction;
    wait.TryGetOrCreate(seconds, instruction, [](float missing) { return Engine::Seconds(missing); });
    return instruction;
}

Instruction RealtimeDelay(float seconds) {
    return Engine::RealSeconds(seconds);
}

Instruction Until(std::function<bool()> predicate) {
    return Engine::Until(std::move(predicate));
}

Instruction While(std::function<bool()> predicate) {
    return Engine::While(std::move(predicate));
}

void RunOnEngineScheduler(std::function<void()> action) {
    if (!Varnis::MainThread::IsCurrent() && !Varnis::MainThread::Exists()) AwaiterManager::Instance();
    if (Varnis::MainThread::IsCurrent()) {
        action();
    } else {
        Varnis::MainThread::Post(std::move(action));
    }
}

void StartOnMainThread(std::function<Engine::StepRoutine()> make) {
    RunOnEngineScheduler([make = std::move(make)] { AwaiterManager::Instance().Routines().Start(make()); });
}

void RunOnEngineScheduler(const CoroutineAwaiter<>& awaiter, Engine::Yielded instruction) {
    StartOnMainThread([awaiter, instruction = std::move(instruction), hope = awaiter.Keep()] {
        return Wrapper::Void(awaiter, instruction);
    });
}

void Assert(bool condition, std::string_view message) {
    if (!condition) throw Varnis::Exception(std::string(message));
}

Engine::StepRoutine Wrapper::Void(CoroutineAwaiter<> awaiter, Engine::Yielded instruction) {
    const auto hope = awaiter.Keep();
    co_yield std::move(instruction);
    awaiter.Complete(nullptr);
}

}  // namespace Global::Common::CoroutineAwaiter::Awaiter
