#pragma once

#include <filesystem>
#include <map>
#include <string>
#include <string_view>

namespace Engine {

class Log;

// Passwords and other secrets, kept on the player's machine by name. The file is encrypted with a key that
// lies in another folder and that only this user can read: whoever copies the file learns nothing, and
// changes to it are detected. Both files are mended by copies (FileWithCopy.h). Main thread only.
class Secrets {
public:
    struct Files {
        std::filesystem::path Secrets;
        std::filesystem::path Key;  // in another folder
    };

    // With empty paths, secrets are lost with the object.
    Secrets(Files files, Log& log);

    // Empty for an unknown name.
    std::string Get(std::string_view name) const;
    // Writes the file before it returns. A failure is an error in the log.
    void Set(std::string_view name, std::string text);
    void Remove(std::string_view name);

private:
    void Save() const;

    const Files files_;
    Log& log_;
    std::map<std::string, std::string, std::less<>> texts_;
};

}  // namespace Engine
