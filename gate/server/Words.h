#pragma once

#include <string_view>

// What names and messages of players may consist of.
namespace Gate::Server::Words {

// True when at least one character can be seen.
bool CanBeSeen(std::string_view text);
// True when the text can also serve as a name: all characters are visible or ordinary blanks, so that nobody
// can look like somebody else.
bool IsName(std::string_view text);
// Whether two names look alike. Names are kept without blanks at their ends, but older ones may have some.
bool AreSameName(std::string_view one, std::string_view other);

}  // namespace Gate::Server::Words
