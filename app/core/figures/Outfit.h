#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "protocol/data/IMatchTables.h"

namespace Quen {

using Kavra::Data::Table::Data::AvatarPart;
// What somebody wears: the id of a row of the sheet Avatar for each slot.
using PartMap = Kavra::Data::IMatchTables::AvatarMap;

// How fine parts are: from near, in the lobby and in windows, and in a battle. The names of their assets
// begin with it.
enum class AvatarModeType { h_, l_ };

// The asset of a part, by the `Resource` of its row.
std::string GetNameByType(std::string_view resource, AvatarModeType mode);

// Worn by the skeleton that has nothing on by itself.
Varnis::Ref<PartMap> SinglePieces(std::uint32_t hair, std::uint32_t head, std::uint32_t body,
                                  std::uint32_t lower);

// A part of an outfit that shows.
struct WornPart {
    AvatarPart Slot;
    std::uint32_t Id;
    std::string Asset;
};

// The skeleton first. A whole outfit is a skeleton with a body of its own, and hides hair, body and lower
// part.
//
// Newer clients wear what this one does not know: that slot shows what `girl` or `boy` wears there, or
// nothing when it is for glasses or ears. An outfit without a skeleton is a KeyNotFoundException.
std::vector<WornPart> VisibleParts(const PartMap& worn, AvatarModeType mode, const PartMap& girl,
                                   const PartMap& boy);

}  // namespace Quen
