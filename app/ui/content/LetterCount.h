#pragma once

#include "framework/core/util/Utf16.h"
#include "framework/uikit/text/TextInput.h"

namespace Quen {

// How many letters are in `input`, and how many it takes: "3/8".
inline std::string LetterCount(const Kui::TextInput& input) {
    return std::to_string(Varnis::LengthUtf16(input.Text())) + "/" + std::to_string(input.LongestText());
}

}  // namespace Quen
