#pragma once

#include <asio/steady_timer.hpp>
#include <asio/thread_pool.hpp>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"

namespace Gate::Server {

// Keeps texts in a file, each under a name. Changes are appended, on a thread of its own, so that saving
// costs only as much as has changed and nobody waits for it. Now and then the file is written anew, without
// outdated texts. Each line is a name and its text. Lines that are written together form a group, which ends
// with its checksum:
//
//     account/5f0c… {"Name":"ann",…}
//     club/91b7… {"Data":{"Name":"Toads",…},…}
//     = 1c291ca3
//
// After a power cut, a group is there as a whole or not at all. Only the user who runs the server can read
// the file.
class Journal {
public:
    // By name. An empty text removes the name.
    using Texts = std::map<std::string, std::string>;

    explicit Journal(std::filesystem::path file);
    // Tries once more to write what is left.
    ~Journal();
    Journal(const Journal&) = delete;
    Journal& operator=(const Journal&) = delete;

    // The newest text of each name. Call it once, before the first Write. Damaged groups are left out; when
    // others follow them, the damaged file is also kept under another name, which the log tells. IOException
    // for a file without any valid group.
    Texts Read();

    // Names must have no blanks, and texts no line breaks. Errors are logged, and writing is tried again
    // until it succeeds. The functions in `written` are called on the journal's thread once these and all
    // earlier changes are on the disk. Each call also checks that the file is still there, even without
    // changes.
    void Write(Texts changes, std::vector<std::function<void()>> written = {});
    // True once after the file was deleted, emptied or replaced by somebody else, or was damaged when it was
    // read. Then everything has to be written again.
    bool HasLostTexts() { return hasLostTexts_.exchange(false); }
    // Waits until all changes were tried. Functions in `written` that were not called by then are dropped.
    void Flush();

    // A free name beside the file, for keeping a damaged one.
    static std::filesystem::path FreeNameBeside(const std::filesystem::path& file);

private:
    struct Place {
        std::uint64_t Begin;
        std::size_t Length;
    };

    void Try();
    bool IsThere() const;
    void Lose(std::string_view why);
    void TellWritten();
    void Append();
    void WriteAnew();
    void Keep(const std::string& name, Place line);

    const std::filesystem::path file_;
    const Varnis::Ref<Varnis::Log::Logger> log_;

    // Once Write was called, the following members belong to the journal's thread.
    std::map<std::string, Place> lines_;
    std::uint64_t length_ = 0;  // up to the end of the last group; 0 when all is to be written anew
    std::uint64_t needed_ = 0;  // how much of that the newest texts take
    std::string end_;           // the last line, by which a replaced file is noticed
    Texts unwritten_;
    std::vector<std::function<void()>> written_;
    bool hasFailed_ = false;
    std::atomic<bool> hasLostTexts_ = false;
    asio::thread_pool writer_{1};
    asio::steady_timer again_{writer_};
};

}  // namespace Gate::Server
