#include "framework/net/wire/WireClient.h"

namespace Varnis::WireClient {

void WireClient::UpdateTask() {
    std::size_t count = 0;
    {
        const std::scoped_lock lock(dueLock_);
        if (!tasks_.IsIdle()) tasks_.Take(due_);
        count = due_.size();
    }
    for (; count > 0; --count) {
        const std::function<void()> task = NextTask();
        if (!task) return;
        try {
            task();
        } catch (...) {
            DoError(std::current_exception());
        }
    }
}

std::function<void()> WireClient::NextTask() {
    const std::scoped_lock lock(dueLock_);
    if (due_.empty()) return nullptr;
    std::function<void()> next = std::move(due_.front());
    due_.pop_front();
    return next;
}

}  // namespace Varnis::WireClient
