#include "framework/core/util/Grids.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <numeric>
#include <string>

#include "base/geometry/numbers/Numbers.h"
#include "framework/core/base/Exceptions.h"
#include "framework/core/collections/Untyped.h"
#include "framework/core/types/Value.h"

namespace Varnis::CUtils {

std::vector<int> GetArrayRanges(const Value& array) {
    const ContainerAccess* access = array.Type().Container();
    if (access == nullptr || access->Lengths == nullptr) throw InvalidCastException();
    return access->Lengths(array.Address());
}

int GetArrayTotalCount(const Value& array) {
    return CountOf(array);
}

int GetArrayTotalIndex(std::span<const int> ranks, std::span<const int> indices) {
    int flat = 0;
    for (std::size_t i = 0; i < ranks.size(); ++i) flat = flat * ranks[i] + indices[i];
    return flat;
}

std::vector<int> GetArrayRankIndex(std::span<const int> ranks, int total_index) {
    if (ranks.size() > 4) {
        const auto count = std::accumulate(ranks.begin(), ranks.end(), std::int64_t{1}, std::multiplies<>());
        if (total_index < 0 || total_index >= count)
            throw IndexOutOfRangeException(" Array Out of index " + std::to_string(total_index));
    }
    std::vector<int> indices(ranks.size());
    int rest = total_index;
    for (std::size_t i = ranks.size(); i-- > 1;) {
        if (ranks[i] == 0) throw DivideByZeroException();
        indices[i] = Remainder(rest, ranks[i]);
        rest = Divide(rest, ranks[i]);
    }
    if (!indices.empty()) indices[0] = rest;
    return indices;
}

}  // namespace Varnis::CUtils
