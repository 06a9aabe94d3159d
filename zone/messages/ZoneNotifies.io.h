/*
 * Reads and writes the object list and unit positions of zone events, refilling the lists they
 * already have.
 */
#pragma once

#include "zone/messages/StreamParts.h"

namespace Orbel::Data::Message {

template <class Archive>
void SyncObjectsEvent::io(Archive& archive) {
    ListInPlace(archive, *Objects, [](auto& elements, auto& object) { elements.ExtAny(object); });
}

template <class Archive>
void SyncPosEvent::io(Archive& archive) {
    archive.Body(mask);
    archive.VS64(pass_time_ms);
    // What PutExtListNoHead writes must match ReadRecords: a VS32 count, then the bodies of the
    // records.
    OnStream(
        archive, [this](auto& stream) { stream.PutExtListNoHead(*readed_units_pos); },
        [this](auto& stream) { ReadRecords(stream); });
}

}  // namespace Orbel::Data::Message
