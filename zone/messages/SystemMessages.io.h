/*
 * Reads and writes connection messages and packs. Simple fields use the operations of the archive,
 * and the rest goes through OnStream to the Write and Read methods of the message. The order of
 * the calls is the order on the wire, for both directions.
 */
#pragma once

#include "zone/messages/StreamParts.h"

namespace Orbel::Data::Message {

template <class Archive>
void Ping::io(Archive& archive) {
    archive.VS64(DayOfMS);
    archive.UTF(provider);
    OnStream(
        archive, [this](auto& stream) { WriteInput(stream); }, [this](auto& stream) { ReadInput(stream); });
}

template <class Archive>
void Pong::io(Archive& archive) {
    archive.VS64(ClientTimeDayOfMS);
    OnStream(
        archive, [this](auto& stream) { WriteOutput(stream); }, [this](auto& stream) { ReadOutput(stream); });
}

template <class Archive>
void PackAction::io(Archive& archive) {
    OnStream(
        archive, [this](auto& stream) { WriteActions(stream); },
        [this](auto& stream) { ReadActions(stream); });
}

template <class Archive>
void PackNotify::io(Archive& archive) {
    // The number stands before the events, outside the part that WriteEvents and ReadEvents
    // handle.
    archive.VU64(sequenceNo);
    OnStream(
        archive, [this](auto& stream) { WriteEvents(stream); }, [this](auto& stream) { ReadEvents(stream); });
}

}  // namespace Orbel::Data::Message
