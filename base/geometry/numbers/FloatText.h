#pragma once

#include <string>

namespace Varnis {

// The fewest digits that read back as the same number: "0.1", "1E+16", "-0", "NaN", "-Infinity".
std::string ToText(double value);
std::string ToText(float value);

}  // namespace Varnis
