#pragma once

#include <string>
#include <string_view>

namespace Varnis {

// How many values may stand one inside the other in all that is read, written, copied or walked through. A
// graph that leads back to itself so ends in an error, not with the stack.
inline constexpr int DepthLimit = 256;

// The text of that error.
inline std::string NestingOverflow(std::string_view parts = "values") {
    return "Nesting overflow : more than " + std::to_string(DepthLimit) + " " + std::string(parts);
}

}  // namespace Varnis
