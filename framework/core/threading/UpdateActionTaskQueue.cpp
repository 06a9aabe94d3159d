/*
 * Collects actions in a queue that Update drains into a list borrowed from the pool.
 */
#include "framework/core/threading/UpdateActionTaskQueue.h"

#include <utility>

namespace Varnis::Threading {

void UpdateActionTaskQueue::QueueTask(std::function<void()> action) {
    if (IsDisposed())
        throw ObjectDisposedException("Cannot access a disposed object.\nObject name: '" + name_ + "'.");
    actions_.Enqueue(std::move(action));
}

void UpdateActionTaskQueue::Update() {
    const auto taken = pool_.AllocList<std::function<void()>>();
    actions_.Drain(*taken, [](const std::function<void()>& action) { action(); });
}

void UpdateActionTaskQueue::Disposing() {
    // Named with its class, so that no override runs here. The pool goes last, because this update
    // still borrows from it.
    UpdateActionTaskQueue::Update();
    pool_.Dispose();
}

}  // namespace Varnis::Threading
