#include "framework/core/threading/MainThread.h"

#include <mutex>
#include <utility>

namespace Varnis::MainThread {

namespace {

struct Current {
    std::mutex lock;
    std::shared_ptr<Engine::MainThread> thread;
};

Current& SharedCurrent() {
    static auto& shared = *new Current();
    return shared;
}

// Every wait of a task checks this, so it has to be cheap to read.
thread_local bool isCurrent = false;

}  // namespace

void Set(std::shared_ptr<Engine::MainThread> thread) {
    isCurrent = thread != nullptr;
    Current& current = SharedCurrent();
    // The previous thread object is destroyed after the lock is released.
    const std::lock_guard guard(current.lock);
    current.thread.swap(thread);
}

bool Exists() noexcept {
    Current& current = SharedCurrent();
    const std::lock_guard guard(current.lock);
    return current.thread != nullptr;
}

bool IsCurrent() noexcept {
    return isCurrent;
}

void Post(std::function<void()> action) {
    Current& current = SharedCurrent();
    std::unique_lock guard(current.lock);
    const auto thread = current.thread;
    guard.unlock();
    if (thread != nullptr) thread->Post(std::move(action));
}

}  // namespace Varnis::MainThread
