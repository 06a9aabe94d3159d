#pragma once

#include "tables/sheets/RaceRows.schema.h"

namespace Kavra::Data {

// In seconds, from the moment when a course is there: it is looked at from above, then somebody counts down
// to "Go". Client and server keep the same time. Nobody looks at a course without a time for it.
constexpr int kCountDown = 3;
inline int TimeToCountDown(const Table::Data::Map& course) {
    return course.CameraTime > 0 ? course.CameraTime + 2 : 0;
}
inline int TimeToGo(const Table::Data::Map& course) {
    return TimeToCountDown(course) + kCountDown;
}

}  // namespace Kavra::Data
