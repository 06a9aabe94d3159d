/*
 * Calls functions later, by two ways that share nothing. Queued functions go through one queue for
 * the whole process, which OnUpdate empties one by one. A delayed call is a routine that waits
 * once and then calls.
 */
#include "framework/engine/driver/EngineHelperComponents.h"

#include <deque>
#include <mutex>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/engine/driver/EngineHelper.h"

namespace Varnis::Engine3D {

namespace {

struct Queue {
    std::mutex Mutex;
    std::deque<std::function<void()>> Actions;  // under the mutex
};

Queue& Waiting() {
    static auto& queue = *new Queue;
    return queue;
}

// Null when the queue is empty.
std::function<void()> TakeFirst() {
    Queue& queue = Waiting();
    const std::scoped_lock lock(queue.Mutex);
    if (queue.Actions.empty()) return nullptr;
    // Taken out before it runs, and run without the lock, so it may queue more functions itself.
    auto action = std::move(queue.Actions.front());
    queue.Actions.pop_front();
    return action;
}

}  // namespace

Engine::StepRoutine EngineDelayInvoke::StartNew(float sec, std::function<void()> cb) {
    constexpr double shortest = 0.0001;
    // The float 0.0001f is slightly below the double 0.0001, so it still means the end of the
    // frame, as do 0 and negative numbers.
    co_yield static_cast<double>(sec) <= shortest ? Engine::EndOfFrame() : Engine::Seconds(sec);
    cb();
}

void EngineMainThreadDispatcher::Enqueue(std::function<void()> action) {
    // An empty function in the queue would look like an empty queue to OnUpdate and end its loop
    // early.
    if (action == nullptr) throw ArgumentNullException();
    Queue& queue = Waiting();
    const std::scoped_lock lock(queue.Mutex);
    queue.Actions.push_back(std::move(action));
}

void EngineMainThreadDispatcher::Clear() {
    // The functions are destroyed after the lock is released, because destroying them may queue others.
    std::deque<std::function<void()>> dropped;
    Queue& queue = Waiting();
    const std::scoped_lock lock(queue.Mutex);
    dropped.swap(queue.Actions);
}

void EngineMainThreadDispatcher::OnUpdate() {
    while (const auto action = TakeFirst()) action();
}

void EngineTotalComponent::OnCreated() {
    DelayInvoke = EngineHelper::GetOrAddComponent<EngineDelayInvoke>(Object());
    MainThreadDispatcher = EngineHelper::GetOrAddComponent<EngineMainThreadDispatcher>(Object());
}

}  // namespace Varnis::Engine3D
