#pragma once

#include <cstdint>
#include <string_view>

// The text console behind the loggers. What it cannot show is lost, and no error.
namespace Varnis::Log::Console {

enum class Color : std::uint8_t { Unchanged, Grey, Yellow, Red };

void Write(std::string_view text);

// Colours the text where the console can, and makes one piece of it all: texts of several threads never mix.
void Write(std::string_view text, Color color);

}  // namespace Varnis::Log::Console
