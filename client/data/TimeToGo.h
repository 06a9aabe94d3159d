#pragma once

#include "client/data/RaceRows.schema.h"

namespace Kavra::Data {

// In seconds, from the moment when a course is there: it is looked at from above, then somebody counts down
// to "Go". Client and server keep the same time.
constexpr int kCountDown = 3;
inline int TimeToCountDown(const Table::Data::Map& course) {
    return course.CameraTime + 2;
}
inline int TimeToGo(const Table::Data::Map& course) {
    return TimeToCountDown(course) + kCountDown;
}

}  // namespace Kavra::Data
