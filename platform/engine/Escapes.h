#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Replaces the escapes in a part of an address: "a%20b" becomes "a b". Incomplete escapes stay as they are.
std::string DecodeEscapes(std::string_view text);

}  // namespace Engine
