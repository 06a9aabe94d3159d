#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/types/TypeInfo.h"
#include "platform/lockstep/memory/FrameHeap.h"
#include "platform/lockstep/numbers/Bool32.h"
#include "simulation/model/records/RecordUnion.h"

// What every header with records of the simulation needs. Records are plain values in the memory of a frame:
// all zeros is a good start for each, and a copy shares the lists of the original. Gaps are declared, so that
// equal records are equal in every byte.
//
//     Serialize     reads or writes the fields in their order
//     GetHashCode   knows lists and dictionaries by their handles alone
//     Print         shows the fields by their names
//     ClearPointers frees the lists and dictionaries, and all that these hold
//
// The lists of a component are freed with it, at the end of the tick. When a component is copied to another
// entity, the copy needs lists of its own.
namespace Lockstep {

class FrameSerializer;

}  // namespace Lockstep

namespace Simulation {

class FramePrinter;

}  // namespace Simulation
