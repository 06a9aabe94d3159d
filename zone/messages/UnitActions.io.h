/*
 * Reads and writes changed component fields and unit statistics, each in wire order.
 */
#pragma once

#include "framework/core/collections/HashMap.h"

namespace Orbel::Data::Message {

template <class Archive>
void ComponentFieldChangeAction::io(Archive& archive) {
    archive.S32(ComponentTag);
    archive.Body(Fields);
}

template <class Archive>
void UnitGetStatisticResponse::io(Archive& archive) {
    namespace Wire = Varnis::Wire;

    ActorResponse::io(archive);
    archive.Map(Statistics, Wire::VU32{archive}, Wire::ExtAny{archive});
    // Users of the response then need no null check. When writing, this comes after the null map
    // has gone out, so it does not change what is sent.
    if (Statistics == nullptr) Statistics = MakeRef<HashMap<std::uint32_t, Ref<UnitStatisticData>>>();
}

}  // namespace Orbel::Data::Message
