#pragma once

#include <string>
#include <string_view>

namespace Engine {

// What a part of an address says: "a%20b" is "a b". What is no whole escape stays as it is.
std::string DecodeEscapes(std::string_view text);

}  // namespace Engine
