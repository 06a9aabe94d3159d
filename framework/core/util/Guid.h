#pragma once

#include <string>

namespace Varnis::CUtils {

// A number that nobody else draws, as 32 lower-case hexadecimal digits in groups of 8-4-4-4-12. It is no
// secret.
std::string NewGuid();

}  // namespace Varnis::CUtils
