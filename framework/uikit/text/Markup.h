#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/uikit/Basics.h"
#include "framework/uikit/packages/Plans.h"

namespace Kui {

// A stretch of a text in one colour, or a picture in it.
struct TextPart {
    std::string_view Text;  // of a picture: its markup, which shows if there is no such picture
    std::optional<Kui::Colour> Colour = {};
    std::string_view Picture = {};  // its address
    Vector2 Size = {};  // of the picture, in units; a side of 0 follows from the other one, or from the line
};

// Values by the names of their variables.
using TextVariables = std::map<std::string, std::string, std::less<>>;

// Cuts a text into its parts. These replace what is in `parts`, and refer to `text` and `variables`:
//
//     [color=#ff8800]warm[/color]
//     <img src='ui://CommonPackage/coin' width='50' height='50'/>
//     {count=5}         the variable "count", which is 5 as long as nobody has set it
//     {=[}              what has no name shows as it is
//
// What is unknown, unclosed or too long shows as it is written. The value of a variable is not read as
// markup. The time that this takes grows only with the length of the text.
void ReadMarkup(std::string_view text, Markup markup, const TextVariables& variables,
                std::vector<TextPart>& parts);

// Lets a text that players typed show as it is written, within a text with markup.
std::string AsWritten(std::string_view typed);

}  // namespace Kui
