#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace Varnis {

// What somebody typed, for a place with one paragraph: line breaks, other control characters and those that
// turn the direction of what follows become blanks, and what is no character becomes U+FFFD. At most
// `longest` UTF-16 units.
std::string OneLine(std::string_view typed, std::size_t longest);

}  // namespace Varnis
