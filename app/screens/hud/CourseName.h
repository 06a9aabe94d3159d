#pragma once

#include <string>

namespace Quen {

// The name of the current course; in the story, that of the level. Empty when there is none.
std::string CourseName();

}  // namespace Quen
