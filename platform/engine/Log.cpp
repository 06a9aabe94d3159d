#include "platform/engine/Log.h"

#include <iostream>
#include <utility>

namespace Engine {

void Log::Write(LogLevel level, const std::string& text) {
    if (output_ != nullptr) {
        output_(level, text);
    } else {
        // In one piece, so that lines of several threads do not mix.
        (level == LogLevel::Information ? std::cout : std::cerr) << text + "\n" << std::flush;
    }
    std::vector<std::shared_ptr<const Listener>> listeners;
    {
        const std::lock_guard lock(mutex_);
        std::erase_if(listeners_, [](const auto& listener) { return listener.expired(); });
        for (const auto& listener : listeners_) listeners.push_back(listener.lock());
    }
    for (const auto& listener : listeners) {
        if (listener != nullptr) (*listener)(level, text);
    }
}

Subscription Log::Listen(Listener listener) {
    auto shared = std::make_shared<const Listener>(std::move(listener));
    const std::lock_guard lock(mutex_);
    listeners_.push_back(shared);
    return shared;
}

}  // namespace Engine
