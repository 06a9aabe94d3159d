/*
 * Keeps all subscriptions in one list and runs the handlers that match an id. While a Call runs,
 * Remove only clears Listener, and the outermost Call erases those entries at its end, so that the
 * indexes of running loops stay right.
 */
#include "platform/lockstep/events/Subscriptions.h"

#include <string>

namespace Lockstep {

void SubscriptionList::Add(int id, const void* listener, std::function<void(void*)> handler) {
    entries_.push_back(std::make_shared<Entry>(Entry{id, listener, std::move(handler)}));
}

void SubscriptionList::Remove(const void* listener) noexcept {
    for (const auto& entry : entries_)
        if (entry->Listener == listener) entry->Listener = nullptr;
    if (calls_ == 0) std::erase_if(entries_, [](const auto& entry) { return !entry->Listener; });
}

void SubscriptionList::Call(int id, void* argument) {
    ++calls_;
    // Those that are added meanwhile come behind the end.
    for (std::size_t i = 0, end = entries_.size(); i < end; ++i) {
        const std::shared_ptr<Entry> entry = entries_[i];
        if (!entry->Listener || entry->Id != id) continue;
        try {
            entry->Handler(argument);
        } catch (const std::exception& exception) {
            // The loop goes on, so one failing handler does not keep the others from hearing the
            // event.
            log_(LogLevel::Error, std::string("a listener failed: ") + exception.what());
        }
    }
    if (--calls_ == 0) std::erase_if(entries_, [](const auto& entry) { return !entry->Listener; });
}

}  // namespace Lockstep
