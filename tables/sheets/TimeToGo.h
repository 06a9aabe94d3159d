#pragma once

#include "tables/sheets/RaceRows.schema.h"

namespace Kavra::Data {

// The start of a race in seconds, from the moment when the course is loaded. First the course is shown from
// above, then a countdown leads to "Go". Client and server keep the same times. A course without a CameraTime
// is not shown from above.
constexpr int kCountDown = 3;
inline int TimeToCountDown(const Table::Data::Map& course) {
    return course.CameraTime > 0 ? course.CameraTime + 2 : 0;
}
inline int TimeToGo(const Table::Data::Map& course) {
    return TimeToCountDown(course) + kCountDown;
}

}  // namespace Kavra::Data
