#pragma once

#include "framework/core/collections/ArrayList.h"
#include "tests/framework/core/schema/Zone.schema.h"

namespace Samples::Zone {

// Writes the positions without their count, so a reader has to know how many there are.
template <class Archive>
void SyncPosEvent::io(Archive& archive) {
    ObjectNotify::io(archive);
    for (float& position : *positions) archive.F32(position);
}

}  // namespace Samples::Zone
