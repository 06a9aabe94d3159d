#pragma once

#include <string>
#include <string_view>

namespace Varnis {

// How deep values may be nested in all that is read, written, copied or walked through. A graph that contains
// itself therefore ends in an error, not in a stack overflow.
inline constexpr int DepthLimit = 256;

// The text of the error for values that are nested deeper than DepthLimit.
inline std::string NestingOverflow(std::string_view parts = "values") {
    return "Nesting overflow : more than " + std::to_string(DepthLimit) + " " + std::string(parts);
}

}  // namespace Varnis
