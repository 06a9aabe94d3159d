#pragma once

#include <string_view>

// What players call themselves, and write to each other.
namespace Gate::Server::Words {

// There is something to see in it.
bool CanBeSeen(std::string_view text);
// And nothing else but letters and ordinary blanks, so that nobody looks like somebody else.
bool IsName(std::string_view text);

}  // namespace Gate::Server::Words
