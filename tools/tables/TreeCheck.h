#pragma once

#include <string>

namespace Tools::Tables {

// Reads all design tables and texts below `dataRoot`, follows all references in them, and starts as the game
// does. Prints each fault with its sheet, row and column. True if there was no error.
bool CheckTree(const std::string& dataRoot);

}  // namespace Tools::Tables
