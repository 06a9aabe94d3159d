#pragma once

#include <condition_variable>
#include <cstdint>
#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <variant>

namespace Engine {

class Log;

// Small values that the player's machine remembers: texts and whole numbers by key. A change is on the disk
// within a second, and when the object is gone. From any thread.
class Preferences {
public:
    // Reads `file`, which may be missing. An empty path keeps everything in memory.
    Preferences(std::filesystem::path file, Log& log);
    // Saves.
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    bool Has(std::string_view key) const;

    // `otherwise` when there is no such key or its value is of the other kind.
    std::string GetText(std::string_view key, std::string otherwise = "") const;
    std::int32_t GetNumber(std::string_view key, std::int32_t otherwise = 0) const;

    void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }
    void SetNumber(std::string_view key, std::int32_t value) { Set(key, value); }

    // Writes now, if something has changed. A failure is an error in the log; saving is tried again every
    // second.
    void Save();

private:
    using Value = std::variant<std::string, std::int32_t>;
    using Values = std::map<std::string, Value, std::less<>>;

    static Values Read(const std::filesystem::path& file);

    void Set(std::string_view key, Value value);
    void SaveChanges();
    // What happens to the file is told by std::system_error.
    void Write(const Values& values) const;

    const std::filesystem::path file_;
    Log& log_;

    std::mutex saving_;  // held by the one who writes the file
    mutable std::mutex mutex_;
    std::condition_variable change_;
    Values values_;  // under the mutex, as are those below
    bool hasChanged_ = false;
    bool isEnding_ = false;
    std::thread saver_;
};

}  // namespace Engine
