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

// Texts in a file, each under a name. What changes is written behind all that is there, on a thread of its
// own, so it costs what has changed and holds up nobody. Now and then the file is written anew, without what
// has become old. A line is a name and its text; the lines that were written together end with their sum:
//
//     account/5f0c… {"Name":"ann",…}
//     record/Gate.Server.ClubBook {"Clubs":{…},…}
//     = 1c291ca3
//
// After a power cut, each of these groups is there as a whole or not at all. Only this user can read the
// file.
class Journal {
public:
    // An empty text stands for none.
    using Texts = std::map<std::string, std::string>;

    explicit Journal(std::filesystem::path file);
    // Behind a last try to write what there is.
    ~Journal();
    Journal(const Journal&) = delete;
    Journal& operator=(const Journal&) = delete;

    // The newest text of each name. Once, before anything is written. Groups that are damaged are left out;
    // when others follow them, the file is kept under another name, too, which the log tells. One that
    // has no group at all raises an IOException.
    Texts Read();

    // Names are without blanks, and texts one line each. What fails is logged, and tried again until it
    // succeeds. `written` are called on the journal's thread once this and all before it is on the disk.
    // Also without changes it looks whether the file is still there.
    void Write(Texts changes, std::vector<std::function<void()>> written = {});
    // True once after somebody has deleted, emptied or replaced the file, or when damage was read: what was
    // written before is to be written again.
    bool HasLostTexts() { return hasLostTexts_.exchange(false); }
    // Waits until it was tried. Whoever has not been called by then never is.
    void Flush();

    // Where it can stand aside.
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

    // From here on only the thread below touches them.
    std::map<std::string, Place> lines_;
    std::uint64_t length_ = 0;  // up to the end of the last group; 0 when all is to be written anew
    std::uint64_t needed_ = 0;  // of these bytes
    std::string end_;           // the last of them
    Texts unwritten_;
    std::vector<std::function<void()>> written_;
    bool hasFailed_ = false;
    std::atomic<bool> hasLostTexts_ = false;
    asio::thread_pool writer_{1};
    asio::steady_timer again_{writer_};
};

}  // namespace Gate::Server
