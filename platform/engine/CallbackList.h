#pragma once

#include <functional>
#include <memory>
#include <vector>

namespace Engine {

class MainThread;

// Keeps a registered callback alive. Reset or destroyed, it ends the registration at once, also during a
// call; an owner has it as a member and so never hears anything after its end. May outlive whatever it
// registered at.
using Subscription = std::shared_ptr<const void>;

// Callbacks in the order in which they were added.
class CallbackList {
public:
    [[nodiscard]] Subscription Add(std::function<void()> callback);

    // Calls those that were there when the call began. What one of them throws goes to the error handler of
    // `thread`, and the next one follows. A callback may add and end any, and may clear the list.
    void Call(MainThread& thread);

    void Clear() noexcept { callbacks_.clear(); }

private:
    std::vector<std::weak_ptr<const std::function<void()>>> callbacks_;
};

}  // namespace Engine
