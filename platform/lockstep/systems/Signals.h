#pragma once

#include <type_traits>
#include <vector>

#include "platform/lockstep/systems/SystemBase.h"

namespace Lockstep {

// The systems that implement one interface of signals, in the order of their list. Games make their own
// signals with it: an interface with one handler, and one of these in each frame.
template <class TSignal>
class SignalListeners {
public:
    SignalListeners() = default;
    explicit SignalListeners(const SystemList& systems) {
        for (const auto& system : systems)
            if (auto* const listener = dynamic_cast<TSignal*>(system.get()))
                listeners_.push_back({system.get(), listener});
    }

    bool IsEmpty() const noexcept { return listeners_.empty(); }

    // Calls the handler of each system that is enabled, with its parents, when its turn comes. Values reach
    // each of them as the caller passed them. What a handler throws ends the signal and reaches the caller.
    template <class TFrame, class... TParameters>
    void Raise(TFrame& frame, void (TSignal::*handler)(TFrame&, TParameters...),
               std::type_identity_t<TParameters>... arguments) const {
        for (const Entry& entry : listeners_)
            if (frame.IsEnabledInHierarchy(*entry.System))
                frame.RunAs(*entry.System, [&] { (entry.Listener->*handler)(frame, arguments...); });
    }

private:
    struct Entry {
        const SystemBase* System;
        TSignal* Listener;
    };
    std::vector<Entry> listeners_;
};

}  // namespace Lockstep
