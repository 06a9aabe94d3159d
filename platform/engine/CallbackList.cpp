#include "platform/engine/CallbackList.h"

#include <cstddef>
#include <utility>

#include "platform/engine/MainThread.h"

namespace Engine {

Subscription CallbackList::Add(std::function<void()> callback) {
    auto shared = std::make_shared<const std::function<void()>>(std::move(callback));
    callbacks_.push_back(shared);
    return shared;
}

void CallbackList::Call(MainThread& thread) {
    const std::size_t count = callbacks_.size();
    for (std::size_t i = 0; i < count && i < callbacks_.size(); ++i) {
        // Held here, so that a callback can end its own subscription.
        if (const auto callback = callbacks_[i].lock()) thread.Call(*callback);
    }
    std::erase_if(callbacks_, [](const auto& callback) { return callback.expired(); });
}

}  // namespace Engine
