/*
 * Stores a queue of events as a count of one byte, followed by the events.
 */
#pragma once

#include "framework/core/base/Exceptions.h"

namespace Orbel::Data::Message {

template <class Archive>
void ClientEventQueue::io(Archive& archive) {
    // The count would wrap: 256 events would be written as 0.
    if (EventQueue->Count() > 255) throw Varnis::IOException("Too many events in a queue");
    auto count = static_cast<std::uint8_t>(EventQueue->Count());
    archive.U8(count);
    if constexpr (Archive::IsWriting) {
        for (auto& event : *EventQueue) archive.ExtAny(event);
    } else {
        // Events are added behind those already in the queue.
        for (int i = 0; i < count; ++i) {
            Ref<ClientNotify> event;
            archive.ExtAny(event);
            EventQueue->Add(std::move(event));
        }
    }
}

}  // namespace Orbel::Data::Message
