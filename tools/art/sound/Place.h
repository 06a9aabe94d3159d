#pragma once

#include <string>

namespace Art {

// Where something stands in the sources.
struct Place {
    std::string file;
    int line = 0;
};

// Raises FormatException with the place and the reason.
[[noreturn]] void Refuse(const Place& place, const std::string& reason);

}  // namespace Art
