#pragma once

#include <iostream>
#include <string_view>

namespace Varnis {

// For the first line of main(): "--help" alone shows how a tool is used, and then there is nothing else to
// do.
inline bool ShowsHelp(int count, char** arguments, std::string_view usage) {
    if (count != 2 || std::string_view(arguments[1]) != "--help") return false;
    std::cout << usage;
    return true;
}

}  // namespace Varnis
