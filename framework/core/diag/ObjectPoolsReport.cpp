#include "framework/core/diag/ObjectPoolsReport.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "framework/core/collections/Comparers.h"
#include "framework/core/diag/Printer.h"
#include "framework/core/pool/ObjectPools.h"
#include "framework/core/util/Format.h"

namespace Varnis::ObjectPools {

namespace {

std::string WithDropped(const Tuple& counts) {
    return Format("{0}(+{1}) / {2}", counts.PoolCount, counts.DropCount, counts.AllocCount);
}

}  // namespace

void PrintStatus(IO::TextWriter& output, std::string_view prefix, std::int32_t namePlaceHolder,
                 std::int32_t /*totalPlaceHolder*/) {
    if (!EnableStatistics()) return;
    const Statistics now = CurrentStatistics();
    std::vector<std::pair<const TypeInfo*, Tuple>> types(now.Types.begin(), now.Types.end());
    std::stable_sort(types.begin(), types.end(), [](const auto& a, const auto& b) {
        return TypeComparer().Compare(a.first, b.first) < 0;
    });

    Printer::PrintTitle(output, "Object Pool", "Alloc Infomation", prefix, namePlaceHolder);
    for (const auto& [type, counts] : types) {
        const std::string text = counts.DropCount > 0
                                     ? WithDropped(counts)
                                     : Format("{0} / {1}", counts.PoolCount, counts.AllocCount);
        Printer::PrintLine(output, text, Printer::ToVisibleName(*type), prefix, namePlaceHolder, "");
    }
    Printer::PrintLine(output, WithDropped(now.Total), "[Total]", prefix, namePlaceHolder, "");
}

}  // namespace Varnis::ObjectPools
