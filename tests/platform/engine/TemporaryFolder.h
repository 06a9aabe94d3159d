#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

namespace Engine {

// An empty folder that goes with the object. Its name holds a space, as those of players do.
class TemporaryFolder {
public:
    TemporaryFolder() {
        std::string pattern = (std::filesystem::temp_directory_path() / "engine test XXXXXX").string();
        path = ::mkdtemp(pattern.data());
    }
    ~TemporaryFolder() { std::filesystem::remove_all(path); }

    std::filesystem::path path;
};

}  // namespace Engine
