#pragma once

#include <cstdint>
#include <string_view>

// The text console behind the loggers. What cannot be written is lost without an error.
namespace Varnis::Log::Console {

enum class Color : std::uint8_t { Unchanged, Grey, Yellow, Red };

void Write(std::string_view text);

// In colour if the output is a terminal. Texts of several threads never mix.
void Write(std::string_view text, Color color);

}  // namespace Varnis::Log::Console
