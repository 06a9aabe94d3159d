#pragma once

#include <string>
#include <string_view>

namespace Varnis {

// The order in which people read lists: letters without regard to case first, and of two texts that differ
// in case alone the one with the lower-case letter first. The same on every machine, whatever its language.
// Negative when a comes before b, 0 when both are the same text.
int CompareText(std::string_view a, std::string_view b) noexcept;

// For keywords, keys and file names.
bool EqualsIgnoreCase(std::string_view a, std::string_view b) noexcept;
bool StartsWithIgnoreCase(std::string_view text, std::string_view beginning) noexcept;

// Knows Latin, Greek, Cyrillic and Armenian letters; all other characters stay as they are.
char32_t ToLower(char32_t letter) noexcept;
std::string ToLower(std::string_view text);

}  // namespace Varnis
