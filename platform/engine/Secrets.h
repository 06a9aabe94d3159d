#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

class Log;

// Passwords and the like, which the player's machine remembers by name. They are encrypted, with a key that
// lies elsewhere and that only this user can read: a copy of their file gives nothing away, and one that
// somebody has changed is noticed. What cannot be read is not there, and the next text begins a new file.
// Main thread only.
class Secrets {
public:
    struct Files {
        std::filesystem::path Secrets;
        std::filesystem::path Key;  // in another folder
    };

    // Without files, they end with the object.
    Secrets(Files files, Log& log);

    // Empty when there is none.
    std::string Get(std::string_view name) const;
    // It is on the disk then. A failure is an error in the log.
    void Set(std::string_view name, std::string text);
    void Remove(std::string_view name);

private:
    void Save() const;

    const Files files_;
    Log& log_;
    std::map<std::string, std::string, std::less<>> texts_;
};

}  // namespace Engine
