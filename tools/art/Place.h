#pragma once

#include <string>

namespace Art {

// A line of a source file.
struct Place {
    std::string file;
    int line = 0;
};

// Raises FormatException with the place and the reason.
[[noreturn]] void Refuse(const Place& place, const std::string& reason);

}  // namespace Art
