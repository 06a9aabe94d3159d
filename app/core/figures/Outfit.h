#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/data/IMatchTables.h"

namespace Quen {

using Kavra::Data::Table::Data::AvatarPart;
// An outfit: the id of a row of the sheet Avatar for each slot.
using PartMap = Kavra::Data::IMatchTables::AvatarMap;

// How detailed parts are: `h_` in the lobby and in windows, `l_` in a battle. The names of their assets begin
// with it.
enum class AvatarModeType { h_, l_ };

// The name of a part's asset. `resource` is the column Resource of its row.
std::string GetNameByType(std::string_view resource, AvatarModeType mode);

// An outfit of single pieces, on the skeleton that has no body of its own.
Varnis::Ref<PartMap> SinglePieces(std::uint32_t hair, std::uint32_t head, std::uint32_t body,
                                  std::uint32_t lower);

// A visible part of an outfit.
struct WornPart {
    AvatarPart Slot;
    std::uint32_t Id;
    std::string Asset;
};

// The visible parts of an outfit, the skeleton first. A whole outfit is a skeleton with a body of its own,
// which hides hair, body and lower part.
//
// For ids that this client does not know, since they come from newer clients, the slot shows what `girl` or
// `boy` has there, or nothing for glasses and ears. Raises KeyNotFoundException for an outfit without a
// skeleton.
std::vector<WornPart> VisibleParts(const PartMap& worn, AvatarModeType mode, const PartMap& girl,
                                   const PartMap& boy);

}  // namespace Quen
