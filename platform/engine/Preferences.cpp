/*
 * Keeps the values in a sorted map and writes them all to a text file after changes. A change
 * marks the map as changed and wakes a saver thread, which waits briefly and then calls Save. Save
 * copies the map under mutex_ and writes the copy without it, so that readers and setters do not
 * wait for the disk. The destructor ends the thread before it saves for the last time.
 */
#include "platform/engine/Preferences.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <chrono>
#include <fstream>
#include <optional>
#include <system_error>
#include <utility>

#include "platform/engine/FileWithCopy.h"
#include "platform/engine/Log.h"

namespace Engine {

namespace {

// Waiting this long saves changes that come together at once.
constexpr auto kDelay = std::chrono::milliseconds(50);
constexpr auto kRetryDelay = std::chrono::seconds(1);

// A line of the file is the key, "text", "number" or "float", and the value, with tabs between them. The bits
// of a float are written as a whole number.

// Ends each file, so that one that was cut behind another line does not count as whole. Former versions keep
// it as a preference, which stays the last one, since no key sorts behind it.
constexpr std::string_view kLastKey = "\U0010ffff";
constexpr std::string_view kLastLine = "\U0010ffff\tnumber\t1\n";

// Keeps tabs and newlines out of keys and texts, since they separate the parts and lines of the
// file. Backslashes are doubled, so that a backslash before an "n" in a text does not come back as
// a newline.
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
        // A backslash at the very end has no partner and is kept as it is.
        if (text[i] != '\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const char c = text[++i];
        plain += c == 'n' ? '\n' : c == 't' ? '\t' : c;
    }
    return plain;
}

struct Line {
    std::string Key;
    std::variant<std::string, std::int32_t, float> Value;
};

// Nothing when the line has not all three parts.
std::optional<Line> ReadLine(std::string_view line) {
    const std::size_t afterKey = line.find('\t');
    // Without a first tab, afterKey + 1 wraps around to 0, and this search finds none either, so
    // both can be tested together.
    const std::size_t afterKind = line.find('\t', afterKey + 1);
    if (afterKey == std::string_view::npos || afterKind == std::string_view::npos) return {};
    std::string key = Unescape(line.substr(0, afterKey));
    const std::string_view kind = line.substr(afterKey + 1, afterKind - afterKey - 1);
    const std::string_view value = line.substr(afterKind + 1);
    if (kind == "text") return Line{std::move(key), Unescape(value)};
    std::int32_t number = 0;
    const auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
    // The whole value must be a number in range: "12x" stops before its end, and 3000000000 sets
    // the error.
    if (error != std::errc() || end != value.data() + value.size()) return {};
    if (kind == "number") return Line{std::move(key), number};
    if (kind == "float") return Line{std::move(key), std::bit_cast<float>(number)};
    return {};
}

bool IsWhole(std::string_view content) {
    if (!content.ends_with('\n')) return false;
    // The content ends with a newline in each round, so `end` is always found.
    for (std::size_t end; !content.empty(); content.remove_prefix(end + 1)) {
        end = content.find('\n');
        if (!ReadLine(content.substr(0, end))) return false;
    }
    return true;
}

std::filesystem::path Mended(std::filesystem::path file, Log& log) {
    const auto hasEnd = [](std::string_view content) { return content.ends_with(kLastLine); };
    // Files of former versions have none.
    const bool needsEnd = std::ranges::any_of(ReadWithCopy(file), hasEnd);
    // Once the file or its copy has the last line, content without it counts as cut, even if each
    // of its lines can be read.
    MendByCopy(
        file, [&](std::string_view content) { return IsWhole(content) && (hasEnd(content) || !needsEnd); },
        log);
    return file;
}

}  // namespace

// Members are initialized in the order of the class, so the file is mended before Read opens it.
Preferences::Preferences(std::filesystem::path file, Log& log)
    : file_(Mended(std::move(file), log)), log_(log), values_(Read(file_)) {}

Preferences::~Preferences() {
    {
        const std::lock_guard lock(mutex_);
        isEnding_ = true;
    }
    change_.notify_all();
    // After this no other thread saves. The Save below writes what the thread left, and tries once
    // more if its last write failed.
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
    // The new thread first waits for mutex_, which the caller still holds.
    if (!saver_.joinable() && !file_.empty()) saver_ = std::thread([this] { SaveChanges(); });
    change_.notify_all();
}

void Preferences::SaveChanges() {
    std::unique_lock lock(mutex_);
    auto delay = std::chrono::nanoseconds(kDelay);
    while (!isEnding_) {
        change_.wait(lock, [this] { return hasChanged_ || isEnding_; });
        // Only the end cuts this wait short. Changes at 0 and 30 ms are both written after about
        // 50 ms.
        change_.wait_for(lock, delay, [this] { return isEnding_; });
        // Save locks mutex_ itself, so it must be free here.
        lock.unlock();
        Save();
        lock.lock();
        // Still set after a failed write, or set again by a change that came during the write.
        delay = hasChanged_ ? kRetryDelay : kDelay;
    }
}

void Preferences::Save() {
    if (file_.empty()) return;
    // Locked before the values are copied, so that an older copy cannot be written over a newer
    // one.
    const std::lock_guard saving(saving_);
    std::unique_lock lock(mutex_);
    // Cleared before writing, so that a change made meanwhile sets it again and is not lost.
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
        // A float of 1.0 becomes 1065353216, from which ReadLine restores the same bits.
        if (const auto* text = std::get_if<std::string>(&value))
            content += "\ttext\t" + Escape(*text);
        else if (const auto* number = std::get_if<std::int32_t>(&value))
            content += "\tnumber\t" + std::to_string(*number);
        else
            content += "\tfloat\t" + std::to_string(std::bit_cast<std::int32_t>(std::get<float>(value)));
        content += "\n";
    }
    // An empty file would count as damaged.
    if (content.empty())
        std::filesystem::remove(file_);
    else
        WriteWithCopy(file_, content.append(kLastLine));
}

// A missing file gives no values. Lines that cannot be read are skipped, and the last of several
// lines with the same key counts.
Preferences::Values Preferences::Read(const std::filesystem::path& file) {
    Values values;
    std::ifstream stream(file, std::ios::binary);
    for (std::string text; std::getline(stream, text);)
        if (std::optional<Line> line = ReadLine(text))
            values.insert_or_assign(std::move(line->Key), std::move(line->Value));
    // Otherwise the last line would become a preference, and Write would put it into the file
    // twice.
    values.erase(std::string(kLastKey));
    return values;
}

}  // namespace Engine
