#pragma once

#include <iostream>
#include <string_view>

namespace Varnis {

// For the first line of main(): when "--help" is the only argument, prints `usage` and returns true, and the
// program can end.
inline bool ShowsHelp(int count, char** arguments, std::string_view usage) {
    if (count != 2 || std::string_view(arguments[1]) != "--help") return false;
    std::cout << usage;
    return true;
}

}  // namespace Varnis
