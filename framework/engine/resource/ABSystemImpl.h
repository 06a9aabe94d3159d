#pragma once

#include <string>

namespace Code::System::AB {

// The asset bundles of the game.
class ABSystemImpl {
public:
    // What stands before the path of every bundle. PathIndexer sets it.
    inline static std::string RootPath;
};

}  // namespace Code::System::AB
