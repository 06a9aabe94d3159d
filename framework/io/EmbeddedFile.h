#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace Varnis::IO {

// A file that is part of the program itself. Each library that has such files offers them as one array, under
// names with "." in place of "/": "Varnis.Gate.serverlist.xml".
struct EmbeddedFile {
    std::string_view Name;
    std::span<const std::uint8_t> Data;
};

}  // namespace Varnis::IO
