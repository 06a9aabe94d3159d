#pragma once

#include "framework/core/collections/ArrayList.h"
#include "tests/framework/core/schema/Zone.schema.h"

namespace Samples::Zone {

// Only as many positions as there are, without a count for none.
template <class Archive>
void SyncPosEvent::io(Archive& archive) {
    ObjectNotify::io(archive);
    for (float& position : *positions) archive.F32(position);
}

}  // namespace Samples::Zone
