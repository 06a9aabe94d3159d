/*
 * Handles the base part of the event before its skills, in both writing and reading.
 */
#pragma once

#include "zone/messages/StreamParts.h"

namespace Orbel::Data::Message {

template <class Archive>
void PlayerSkillActiveChangedEvent::io(Archive& archive) {
    PlayerNotify::io(archive);
    ListInPlace(archive, *Skills, [](auto& elements, auto& state) { elements.Body(state); });
}

}  // namespace Orbel::Data::Message
