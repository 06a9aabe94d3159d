#pragma once

#include <type_traits>
#include <vector>

#include "platform/lockstep/systems/SystemBase.h"

namespace Lockstep {

// A system that hears a signal, and the pointer to the interface by which it does.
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

// The systems that implement one signal interface, in the order of their list. Games make their own signals
// with it: an interface with one handler, and a SignalListeners for it in each frame.
template <class TSignal>
class SignalListeners {
public:
    SignalListeners() = default;
    explicit SignalListeners(const SystemList& systems) : listeners_(FindListeners<TSignal>(systems)) {}

    // Calls the handler of each system that is enabled together with its parents. Every handler gets the
    // arguments as the caller passed them. What a handler throws ends the signal and reaches the caller.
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
