/*
 * Checks each listener's system right before its call, so a listener that disables a later one's
 * system keeps that one from hearing.
 */
#include "platform/lockstep/entities/ComponentSignals.h"

#include "platform/lockstep/frame/FrameBase.h"

namespace Lockstep {

void ComponentSignal::Raise(FrameBase& frame, EntityRef entity, void* component) const {
    for (const SignalListener& listener : Listeners)
        if (frame.IsEnabledInHierarchy(*listener.System))
            frame.RunAs(*listener.System, [&] { Call(listener.Interface, frame, entity, component); });
}

}  // namespace Lockstep
