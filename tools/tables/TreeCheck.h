#pragma once

#include <string>

namespace Tools::Tables {

// Reads all design tables and texts below DATA_ROOT, follows what they name, and starts as the game does.
// Prints what is wrong, each with its sheet, row and column. True when there was no error.
bool CheckTree(const std::string& dataRoot);

}  // namespace Tools::Tables
