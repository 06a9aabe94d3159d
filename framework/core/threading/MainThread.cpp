#include "framework/core/threading/MainThread.h"

#include <atomic>

namespace Varnis::MainThread {

namespace {

std::atomic<std::shared_ptr<Engine::MainThread>>& Shared() {
    static auto& shared = *new std::atomic<std::shared_ptr<Engine::MainThread>>();
    return shared;
}

}  // namespace

void Set(std::shared_ptr<Engine::MainThread> thread) {
    Shared().store(std::move(thread));
}

bool IsCurrent() noexcept {
    const auto thread = Shared().load();
    return thread != nullptr && thread->IsCurrent();
}

void Post(std::function<void()> action) {
    const auto thread = Shared().load();
    if (thread != nullptr) thread->Post(std::move(action));
}

}  // namespace Varnis::MainThread
