#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Varnis {

// A typed text as a single paragraph: line breaks, other control characters and those that change the
// direction of writing become spaces, invalid bytes become U+FFFD. At most `longest` UTF-16 units.
std::string OneLine(std::string_view typed, std::size_t longest);

}  // namespace Varnis
