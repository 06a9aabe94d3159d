#include "framework/core/diag/ProcessInformation.h"

#include <cerrno>
#include <cstddef>
#include <fstream>
#include <limits>
#include <malloc.h>
#include <string_view>
#include <unistd.h>

namespace Varnis {

ProcessInformation ProcessInformation::Current() {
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

#define FIELD(NAME) \
    { #NAME, &AccessTo < decltype(ProcessInformation::NAME)>, offsetof(ProcessInformation, NAME) }

const TypeInfo& TypeEntry<ProcessInformation>::Get() {
    static constexpr FieldInfo fields[] = {
        FIELD(Id),
        FIELD(Name),
        FIELD(Threads),
        FIELD(WorkingSet),
        FIELD(PeakWorkingSet),
        FIELD(HeapMemory),
        FIELD(PrivateMemory),
        FIELD(SwappedMemory),
        FIELD(VirtualMemory),
        FIELD(PeakVirtualMemory),
    };
    static const auto& type = *new TypeInfo(
        {.Kind = TypeKind::Struct, .FullName = "Varnis.ProcessInformation", .Fields = fields, .Create = [] {
             return Value(ProcessInformation());
         }});
    return type;
}

#undef FIELD

}  // namespace Varnis
