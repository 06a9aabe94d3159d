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

// Small values that are kept on the player's machine by key: texts, whole numbers, and floats with all their
// bits. A change is on the disk within a second, and at the latest when the object is destroyed. From any
// thread.
class Preferences {
public:
    // Reads `file`, which may be missing, and is mended by its copy (FileWithCopy.h). An empty path keeps
    // everything in memory.
    Preferences(std::filesystem::path file, Log& log);
    // Saves changes.
    ~Preferences();
    Preferences(const Preferences&) = delete;
    Preferences& operator=(const Preferences&) = delete;

    bool Has(std::string_view key) const;

    // Returns `otherwise` when there is no such key or its value has another type.
    std::string GetText(std::string_view key, std::string otherwise = "") const {
        return Get(key, std::move(otherwise));
    }
    std::int32_t GetNumber(std::string_view key, std::int32_t otherwise = 0) const {
        return Get(key, otherwise);
    }
    float GetFloat(std::string_view key, float otherwise = 0) const { return Get(key, otherwise); }

    void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }
    void SetNumber(std::string_view key, std::int32_t value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void Remove(std::string_view key);

    // Writes changes now. A failure is an error in the log, and saving is tried again every second.
    void Save();

private:
    using Value = std::variant<std::string, std::int32_t, float>;
    using Values = std::map<std::string, Value, std::less<>>;

    static Values Read(const std::filesystem::path& file);

    template <class T>
    T Get(std::string_view key, T otherwise) const {
        const std::lock_guard lock(mutex_);
        const auto found = values_.find(key);
        const T* const value = found != values_.end() ? std::get_if<T>(&found->second) : nullptr;
        return value != nullptr ? *value : std::move(otherwise);
    }
    void Set(std::string_view key, Value value);
    // Call it with `mutex_` locked.
    void SaveSoon();
    void SaveChanges();
    // Throws std::system_error.
    void Write(const Values& values) const;

    const std::filesystem::path file_;
    Log& log_;

    std::mutex saving_;  // held while the file is written
    mutable std::mutex mutex_;
    std::condition_variable change_;
    Values values_;  // protected by mutex_, like the members below
    bool hasChanged_ = false;
    bool isEnding_ = false;
    std::thread saver_;
};

}  // namespace Engine
