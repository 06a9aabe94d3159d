/*
 * Reads and writes component field changes and skill launches, with the inherited part first.
 * Optional parts of a launch are sent only if their flag is set, and otherwise keep the value they
 * had.
 */
#pragma once

#include "framework/core/types/Wire.h"

namespace Orbel::Data::Message {

template <class Archive>
void ComponentFieldChangeEvent::io(Archive& archive) {
    ObjectNotify::io(archive);
    archive.S32(ComponentTag);
    archive.Body(Fields);
}

template <class Archive>
void UnitLaunchSkillEvent::io(Archive& archive) {
    ObjectNotify::io(archive);
    archive.S32(skill_id);
    // The mask must precede the optional parts, because a reader learns from it which of them
    // follow.
    archive.Body(bitMask);
    if (IsSingleAction()) {
        archive.U8(action_index);
        // A single time is written without a count.
        if (IsActionTimeChanged()) {
            // With no count on the wire, the reader makes the one place itself before it reads
            // into it.
            if constexpr (!Archive::IsWriting) action_time_array = MakeRef<Varnis::Array<std::int32_t>>(1);
            archive.VS32((*action_time_array)[0]);
        }
    } else if (IsActionTimeChanged()) {
        archive.Array(action_time_array, Varnis::Wire::VS32{archive});
    }
    if (IsActionSpeedUP()) archive.F32(fast_action_rate);
    if (IsChangeTotalCDTime()) archive.VS32(TotalCDTimeMS);
    if (IsTargetObject()) archive.VU32(target_object_id);
    if (IsSpellTargetPos()) archive.Body(spell_target_pos);
}

}  // namespace Orbel::Data::Message
