#pragma once

#include "tables/sheets/RaceRows.schema.h"

namespace Kavra::Data {

// On a course where points decide; 0 for as many as the rules say.
inline int PointsToPass(const Table::Data::Map& course) {
    const auto& complete = course.MapComplete;
    constexpr int byPoints = 1;
    return complete && complete->Count() > 1 && (*complete)[0] == byPoints ? (*complete)[1] : 0;
}

}  // namespace Kavra::Data
