#pragma once

#include <vector>

namespace Orbel::Data::Template {

template <class Archive>
void ZoneInfo::io(Archive& archive) {
    for (std::int32_t* const number :
         {&XCount, &YCount, &GridCellW, &GridCellH, &TotalTop, &TotalBottom, &DefaultFlag})
        archive.S32(*number);
    CheckSize(XCount, YCount);
    bool hasMatrix = matrix != nullptr;
    archive.Bool(hasMatrix);
    if (!hasMatrix) return;
    if constexpr (Archive::IsWriting) {
        for (std::int32_t& flag : *matrix) archive.S32(flag);
    } else {
        // The announced size may be wrong, so memory is taken only for data that have arrived.
        std::vector<std::int32_t> flags;
        for (std::int64_t left = std::int64_t{XCount} * YCount; left > 0; --left)
            archive.S32(flags.emplace_back());
        matrix = MakeRef<Varnis::Array2D<std::int32_t>>(XCount, YCount);
        std::ranges::copy(flags, matrix->begin());
    }
}

}  // namespace Orbel::Data::Template
