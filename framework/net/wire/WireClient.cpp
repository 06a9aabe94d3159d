#include "framework/net/wire/WireClient.h"

namespace Varnis::WireClient {

void WireClient::QueueTask(std::function<void()> action) {
    const std::scoped_lock lock(tasksLock_);
    tasks_.push_back(std::move(action));
}

void WireClient::UpdateTask() {
    std::size_t pending = 0;
    {
        const std::scoped_lock lock(tasksLock_);
        pending = tasks_.size();
    }
    for (; pending > 0; --pending) {
        const std::function<void()> action = Dequeue();
        if (!action) return;
        try {
            action();
        } catch (...) {
            DoError(std::current_exception());
        }
    }
}

std::function<void()> WireClient::Dequeue() {
    const std::scoped_lock lock(tasksLock_);
    if (tasks_.empty()) return nullptr;
    std::function<void()> first = std::move(tasks_.front());
    tasks_.pop_front();
    return first;
}

}  // namespace Varnis::WireClient
