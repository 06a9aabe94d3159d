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
    ListInPlace(archive, *readed_units_pos, [](auto& elements, auto& record) { elements.Body(record); });
}

}  // namespace Orbel::Data::Message
