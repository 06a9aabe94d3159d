#pragma once

#include <type_traits>
#include <vector>

#include "platform/lockstep/systems/SystemBase.h"

namespace Lockstep {

// A system that hears a signal, and its interface for that.
struct SignalListener {
    const SystemBase* System;
    void* Interface;
};

template <class TSignal>
std::vector<SignalListener> FindListeners(const SystemList& systems) {
    std::vector<SignalListener> listeners;
    for (const auto& system : systems)
        if (auto* const found = dynamic_cast<TSignal*>(system.get()))
            listeners.push_back({system.get(), found});
    return listeners;
}

// The systems that implement one interface of signals, in the order of their list. Games make their own
// signals with it: an interface with one handler, and one of these in each frame.
template <class TSignal>
class SignalListeners {
public:
    SignalListeners() = default;
    explicit SignalListeners(const SystemList& systems) : listeners_(FindListeners<TSignal>(systems)) {}

    // Calls the handler of each system that is enabled, with its parents, when its turn comes. Values reach
    // each of them as the caller passed them. What a handler throws ends the signal and reaches the caller.
    template <class TFrame, class... TParameters>
    void Raise(TFrame& frame, void (TSignal::*handler)(TFrame&, TParameters...),
               std::type_identity_t<TParameters>... arguments) const {
        for (const auto& [system, listener] : listeners_)
            if (frame.IsEnabledInHierarchy(*system))
                frame.RunAs(*system, [&, signal = static_cast<TSignal*>(listener)] {
                    (signal->*handler)(frame, arguments...);
                });
    }

private:
    std::vector<SignalListener> listeners_;
};

}  // namespace Lockstep
