#include <cerrno>
#include <fstream>
#include <limits>
#include <malloc.h>
#include <string_view>
#include <unistd.h>

#include "framework/core/diag/Statistics.schema.h"

namespace Varnis::Statistics {

ProcessInformation ProcessInformation::OfThisProcess() {
    ProcessInformation now;
    now.Id = getpid();
    now.Name = program_invocation_short_name;

    struct Size {
        std::string_view name;
        std::int64_t ProcessInformation::*field;
    };
    constexpr Size sizes[] = {
        {"VmRSS:", &ProcessInformation::WorkingSet},      {"VmHWM:", &ProcessInformation::PeakWorkingSet},
        {"RssAnon:", &ProcessInformation::PrivateMemory}, {"VmSwap:", &ProcessInformation::SwappedMemory},
        {"VmSize:", &ProcessInformation::VirtualMemory},  {"VmPeak:", &ProcessInformation::PeakVirtualMemory},
    };
    // Lines such as "Threads: 3" and "VmRSS: 5120 kB".
    std::ifstream status("/proc/self/status");
    for (std::string name; status >> name; status.ignore(std::numeric_limits<std::streamsize>::max(), '\n')) {
        if (name == "Threads:") status >> now.Threads;
        for (const Size& size : sizes) {
            if (name == size.name && status >> now.*size.field) now.*size.field *= 1024;
        }
    }

    // Large blocks are counted apart from the rest.
    const struct mallinfo2 heap = mallinfo2();
    now.HeapMemory = static_cast<std::int64_t>(heap.uordblks + heap.hblkhd);
    return now;
}

}  // namespace Varnis::Statistics
