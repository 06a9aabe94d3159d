#pragma once

#include <string>

namespace Varnis::CUtils {

// A random number that is practically unique, as 32 lower-case hexadecimal digits in groups of 8-4-4-4-12. Do
// not use it as a secret.
std::string NewGuid();

}  // namespace Varnis::CUtils
