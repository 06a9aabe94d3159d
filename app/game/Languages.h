#pragma once

#include <string>

// The languages of the game, by their names: "en" or "zh_cn".
namespace Quen::Languages {

bool IsKnown(const std::string& name);
// The language of this machine, or English when the game does not have it.
std::string OfMachine();
// The player's choice, which is kept for later starts: `wish`, or the one of the last start, or that of this
// machine when there is neither. Needs a running application.
std::string Choose(const std::string& wish);

}  // namespace Quen::Languages
