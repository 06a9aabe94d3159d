#include "platform/engine/Preferences.h"

#include <bit>
#include <charconv>
#include <chrono>
#include <fstream>
#include <system_error>
#include <utility>

#include "platform/engine/Log.h"
#include "platform/engine/WholeFile.h"

namespace Engine {

namespace {

// Waiting this long saves changes that come together at once.
constexpr auto kDelay = std::chrono::milliseconds(50);
constexpr auto kRetryDelay = std::chrono::seconds(1);

// A line of the file is the key, "text", "number" or "float", and the value, with tabs between them. The bits
// of a float are written as a whole number.

std::string Escape(std::string_view text) {
    std::string escaped;
    for (const char c : text) {
        switch (c) {
            case '\\':
                escaped += "\\\\";
                break;
            case '\n':
                escaped += "\\n";
                break;
            case '\t':
                escaped += "\\t";
                break;
            default:
                escaped += c;
        }
    }
    return escaped;
}

std::string Unescape(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const char c = text[++i];
        plain += c == 'n' ? '\n' : c == 't' ? '\t' : c;
    }
    return plain;
}

}  // namespace

Preferences::Preferences(std::filesystem::path file, Log& log)
    : file_(std::move(file)), log_(log), values_(Read(file_)) {}

Preferences::~Preferences() {
    {
        const std::lock_guard lock(mutex_);
        isEnding_ = true;
    }
    change_.notify_all();
    if (saver_.joinable()) saver_.join();
    Save();
}

bool Preferences::Has(std::string_view key) const {
    const std::lock_guard lock(mutex_);
    return values_.find(key) != values_.end();
}

void Preferences::Set(std::string_view key, Value value) {
    const std::lock_guard lock(mutex_);
    values_.insert_or_assign(std::string(key), std::move(value));
    SaveSoon();
}

void Preferences::Remove(std::string_view key) {
    const std::lock_guard lock(mutex_);
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    SaveSoon();
}

void Preferences::SaveSoon() {
    hasChanged_ = true;
    if (!saver_.joinable() && !file_.empty()) saver_ = std::thread([this] { SaveChanges(); });
    change_.notify_all();
}

void Preferences::SaveChanges() {
    std::unique_lock lock(mutex_);
    auto delay = std::chrono::nanoseconds(kDelay);
    while (!isEnding_) {
        change_.wait(lock, [this] { return hasChanged_ || isEnding_; });
        change_.wait_for(lock, delay, [this] { return isEnding_; });
        lock.unlock();
        Save();
        lock.lock();
        delay = hasChanged_ ? kRetryDelay : kDelay;
    }
}

void Preferences::Save() {
    if (file_.empty()) return;
    const std::lock_guard saving(saving_);
    std::unique_lock lock(mutex_);
    if (!std::exchange(hasChanged_, false)) return;
    const Values values = values_;
    lock.unlock();
    try {
        Write(values);
    } catch (const std::system_error& error) {
        log_.Error(std::string("The preferences cannot be saved: ") + error.what());
        lock.lock();
        hasChanged_ = true;
        change_.notify_all();
    }
}

void Preferences::Write(const Values& values) const {
    std::string content;
    for (const auto& [key, value] : values) {
        content += Escape(key);
        if (const auto* text = std::get_if<std::string>(&value))
            content += "\ttext\t" + Escape(*text);
        else if (const auto* number = std::get_if<std::int32_t>(&value))
            content += "\tnumber\t" + std::to_string(*number);
        else
            content += "\tfloat\t" + std::to_string(std::bit_cast<std::int32_t>(std::get<float>(value)));
        content += "\n";
    }
    WriteWholeFile(file_, content);
}

Preferences::Values Preferences::Read(const std::filesystem::path& file) {
    Values values;
    std::ifstream stream(file, std::ios::binary);
    for (std::string line; std::getline(stream, line);) {
        const std::size_t afterKey = line.find('\t');
        const std::size_t afterKind = line.find('\t', afterKey + 1);
        if (afterKey == std::string::npos || afterKind == std::string::npos) continue;
        const std::string key = Unescape(std::string_view(line).substr(0, afterKey));
        const std::string kind = line.substr(afterKey + 1, afterKind - afterKey - 1);
        if (kind == "text") {
            values[key] = Unescape(std::string_view(line).substr(afterKind + 1));
            continue;
        }
        std::int32_t number = 0;
        const char* const end = line.data() + line.size();
        if (std::from_chars(line.data() + afterKind + 1, end, number).ptr != end) continue;
        if (kind == "float")
            values[key] = std::bit_cast<float>(number);
        else
            values[key] = number;
    }
    return values;
}

}  // namespace Engine
