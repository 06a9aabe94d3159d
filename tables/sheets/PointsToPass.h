#pragma once

#include "tables/sheets/RaceRows.schema.h"

namespace Kavra::Data {

// The points with which a player passes a course where points decide. 0 leaves the number to the rules.
inline int PointsToPass(const Table::Data::Map& course) {
    const auto& complete = course.MapComplete;
    constexpr int byPoints = 1;
    return complete && complete->Count() > 1 && (*complete)[0] == byPoints ? (*complete)[1] : 0;
}

}  // namespace Kavra::Data
