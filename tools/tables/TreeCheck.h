#pragma once

#include <string>

namespace Tools::Tables {

// Reads every sheet below DATA_ROOT/templates/templates_lua and converts those whose rows have a class.
// Prints what is wrong and goes on; at the end loads the tree as the game does when it starts. True when
// there was no error.
bool CheckTree(const std::string& dataRoot);

}  // namespace Tools::Tables
