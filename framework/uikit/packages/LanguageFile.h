#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

namespace Kui {

// The texts of all packages in one language, by their keys (ForEachText).
using LanguageTexts = std::map<std::string, std::string, std::less<>>;

//     <texts>
//       <text key="CommonPackage/dialog/btn_ok/title">OK</text>
//     </texts>
//
// Raises FormatException for anything else.
LanguageTexts ReadTexts(std::string_view xml);
std::string WriteTexts(const LanguageTexts& texts);

}  // namespace Kui
