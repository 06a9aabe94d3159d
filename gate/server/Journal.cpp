#include "gate/server/Journal.h"

#include <algorithm>
#include <asio/post.hpp>
#include <chrono>
#include <fstream>
#include <future>
#include <iterator>
#include <utility>
#include <vector>
#include <zlib.h>

#include "framework/core/base/Exceptions.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/Format.h"
#include "framework/core/util/Utf16.h"
#include "platform/engine/WholeFile.h"

using namespace Varnis;

namespace Gate::Server {

namespace {

constexpr std::chrono::seconds kAgain(1);
// The file is not written anew for fewer bytes of outdated texts.
constexpr std::uint64_t kSmall = 4 << 20;
constexpr std::string_view kSum = "= ";

std::string SumLine(std::string_view group) {
    const uLong sum = crc32_z(0, reinterpret_cast<const Bytef*>(group.data()), group.size());
    return std::string(kSum) + Format("{0:x8}", static_cast<std::uint32_t>(sum)) + "\n";
}

std::string Line(const std::string& name, std::string_view text) {
    std::string line = name;
    (line += ' ') += text;
    return line += '\n';
}

std::string ReadAll(const std::filesystem::path& file) {
    std::ifstream input(file, std::ios::binary);
    input.exceptions(std::ios::badbit);
    return {std::istreambuf_iterator<char>(input), {}};
}

}  // namespace

Journal::Journal(std::filesystem::path file)
    : file_(std::move(file)), log_(Log::LoggerFactory::GetLogger("Players")) {}

Journal::~Journal() {
    Flush();
    asio::post(writer_, [this] { again_.cancel(); });
    writer_.join();
}

Journal::Texts Journal::Read() {
    std::error_code ignored;
    std::filesystem::permissions(file_, IO::ForThisUser, ignored);
    const std::string content = ReadAll(file_);
    Texts texts;
    bool isDamaged = false;
    std::vector<Place> group;
    std::size_t groupBegins = 0;
    for (std::size_t begin = 0, end = 0; (end = content.find('\n', begin)) != content.npos; begin = end + 1) {
        const std::string_view line(content.data() + begin, end + 1 - begin);
        if (!line.starts_with(kSum)) {
            group.push_back({begin, line.size()});
            continue;
        }
        const std::string_view lines(content.data() + groupBegins, begin - groupBegins);
        // A damaged group at the very end was being written when the power failed. Only one with others
        // behind it counts as damage.
        isDamaged = isDamaged || groupBegins != length_;
        if (line == SumLine(lines)) {
            end_ = line;
            for (const Place place : group) {
                const std::string_view entry(content.data() + place.Begin, place.Length - 1);
                const std::size_t blank = entry.find(' ');
                const std::string name(entry.substr(0, blank));
                texts[name] = entry.substr(blank + 1);
                Keep(name, place);
            }
            length_ = end + 1;
        }
        group.clear();
        groupBegins = end + 1;
    }
    if (length_ == 0) throw IOException("There are no players in it.");
    if (isDamaged) Lose("Some players in the file are damaged, and as they were before");
    std::erase_if(texts, [](const auto& entry) { return entry.second.empty(); });
    return texts;
}

// Compares the length and the last line, since somebody may have put another file in its place. A file that
// cannot be opened right now, as when too many are open, counts as there.
bool Journal::IsThere() const {
    if (length_ == 0) return true;
    std::error_code error;
    const std::uint64_t size = std::filesystem::file_size(file_, error);
    if (error ? error == std::errc::no_such_file_or_directory : size < length_) return false;
    std::ifstream file(file_, std::ios::binary);
    std::string end(end_.size(), '\0');
    file.seekg(static_cast<std::streamoff>(length_ - end.size()));
    return !file.read(end.data(), static_cast<std::streamsize>(end.size())) || end == end_;
}

void Journal::Lose(std::string_view why) {
    std::string text(why);
    std::error_code error;
    if (const auto size = std::filesystem::file_size(file_, error); !error && size > 0) {
        // A second name for the same bytes needs no room on the disk. The new file then takes the place of
        // the first name only.
        const std::filesystem::path aside = FreeNameBeside(file_);
        const std::filesystem::path place = std::filesystem::canonical(file_, error);
        if (!error) std::filesystem::create_hard_link(place, aside, error);
        text += error ? "; it cannot be kept: " + error.message() : "; it stays as " + aside.string();
    }
    log_->Error(text);
    lines_.clear();
    length_ = needed_ = 0;
    hasLostTexts_ = true;
}

void Journal::Write(Texts changes, std::vector<std::function<void()>> written) {
    asio::post(writer_, [this, changes = std::move(changes), written = std::move(written)]() mutable {
        std::ranges::move(written, std::back_inserter(written_));
        changes.merge(unwritten_);
        unwritten_ = std::move(changes);
        Try();
    });
}

void Journal::Flush() {
    std::promise<void> done;
    asio::post(writer_, [&] {
        Try();
        written_.clear();
        done.set_value();
    });
    done.get_future().get();
}

void Journal::Try() {
    if (!IsThere()) Lose("Somebody has changed the file of the players, which is written anew");
    if (unwritten_.empty()) return TellWritten();
    try {
        if (length_ == 0)
            WriteAnew();
        else
            Append();
        unwritten_.clear();
        TellWritten();
        // Comes after the changes are written: there may be no room on the disk for a second file.
        if (length_ > 2 * needed_ + kSmall) WriteAnew();
        hasFailed_ = false;
    } catch (const std::exception& error) {
        if (!std::exchange(hasFailed_, true))
            log_->Error(
                "The file of the players could not be written, which is tried again until it succeeds",
                error);
        again_.expires_after(kAgain);
        again_.async_wait([this](const asio::error_code& error) {
            if (!error) Try();
        });
    }
}

void Journal::TellWritten() {
    for (const auto& tell : std::exchange(written_, {})) tell();
}

void Journal::Append() {
    std::string group;
    std::map<std::string, Place> lines;
    for (const auto& [name, text] : unwritten_) {
        const std::string line = Line(name, text);
        lines[name] = {length_ + group.size(), line.size()};
        group += line;
    }
    const std::string sum = SumLine(group);
    group += sum;
    Engine::WriteBehind(file_, length_, group);
    length_ += group.size();
    end_ = sum;
    for (const auto& [name, place] : lines) Keep(name, place);
}

// Each text gets a group of its own, so that damage costs no other text.
void Journal::WriteAnew() {
    std::map<std::string, Place> lines;
    std::uint64_t length = 0;
    std::string end;
    std::ifstream old(file_, std::ios::binary);
    if (file_.has_parent_path()) std::filesystem::create_directories(file_.parent_path());
    const auto writeAll = [&](IO::Stream& output) {
        const auto write = [&](const std::string& name, const std::string& line) {
            end = SumLine(line);
            output.Write(BytesOf(line + end));
            lines[name] = {length, line.size()};
            length += line.size() + end.size();
        };
        for (const auto& [name, place] : lines_) {
            if (unwritten_.contains(name)) continue;
            std::string line(place.Length, '\0');
            old.seekg(static_cast<std::streamoff>(place.Begin));
            if (!old.read(line.data(), static_cast<std::streamsize>(line.size())))
                throw IOException("The old file cannot be read.");
            write(name, line);
        }
        for (const auto& [name, text] : unwritten_)
            if (!text.empty()) write(name, Line(name, text));
    };
    IO::ReplaceFile(file_, writeAll, IO::ForThisUser);
    lines_ = std::move(lines);
    length_ = needed_ = length;
    end_ = std::move(end);
}

void Journal::Keep(const std::string& name, Place line) {
    Place& kept = lines_[name];
    needed_ += line.Length - std::exchange(kept, line).Length;
}

std::filesystem::path Journal::FreeNameBeside(const std::filesystem::path& file) {
    for (int number = 1;; ++number) {
        std::filesystem::path name = file;
        name += ".broken" + std::to_string(number);
        if (!std::filesystem::exists(name)) return name;
    }
}

}  // namespace Gate::Server
