#pragma once

#include <cstdint>
#include <string_view>

#include "framework/core/stream/TextWriter.h"

namespace Varnis::ObjectPools {

// What the object pools of the process have counted: a title, a line for each type in the order of their full
// names, and the totals. A line shows the idle objects, those that a full pool dropped (if any) and those
// made: "2(+1) / 3 = Message". Writes nothing while statistics are off. `totalPlaceHolder`, the width of
// separators in other reports, is not used here.
void PrintStatus(IO::TextWriter& output, std::string_view prefix, std::int32_t namePlaceHolder,
                 std::int32_t totalPlaceHolder);

}  // namespace Varnis::ObjectPools
