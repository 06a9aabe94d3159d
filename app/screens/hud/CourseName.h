#pragma once

#include <string>

namespace Quen {

// What the course is called on which somebody plays now. The story has its own names for its places. Empty
// without a course.
std::string CourseName();

}  // namespace Quen
