#pragma once

#include <cstdint>
#include <string>

#include "framework/core/types/Value.h"

namespace Varnis {

// One moment of this process, as the system counts it. Sizes are in bytes.
struct ProcessInformation {
    static ProcessInformation Current();

    std::int32_t Id = 0;
    std::string Name;
    std::int32_t Threads = 0;

    std::int64_t WorkingSet = 0;  // in physical memory now
    std::int64_t PeakWorkingSet = 0;
    std::int64_t HeapMemory = 0;     // allocated by the program and not freed
    std::int64_t PrivateMemory = 0;  // the part of the working set that no file backs
    std::int64_t SwappedMemory = 0;
    std::int64_t VirtualMemory = 0;
    std::int64_t PeakVirtualMemory = 0;
};

}  // namespace Varnis

DESCRIBE_TYPE(Varnis::ProcessInformation);
