#pragma once

#include <cstddef>
#include <deque>
#include <filesystem>
#include <fstream>
#include <future>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/messaging/Chat.schema.h"

namespace Varnis::Messaging {

// The newest messages of one channel, or all private messages of one player, in a text file with one message
// a line. A full file is renamed to ".full" and replaces the full one before it, so a program killed at any
// moment loses at most what came since the last Save, and one broken line. Only the user of this machine can
// read the files.
class ChannelHistory {
public:
    static constexpr std::size_t Most = 100;

    // Creates the folder if needed. A file that cannot be written raises IOException.
    ChannelHistory(std::filesystem::path file, const std::string& channel);
    ~ChannelHistory();

    void Add(const ChatMessage& message);
    // Writes new messages to the file on another thread; of many, only the newest `Most`. An error in writing
    // is thrown by the next call.
    void Save();
    // Messages from before this object was made, the oldest first. A second call gives none.
    std::vector<Ref<ChatMessage>> TakeEarlier() { return std::exchange(earlier_, {}); }

    static std::string LineOf(const ChatMessage& message);
    // Null for a broken line.
    static Ref<ChatMessage> ReadLine(std::string_view line, const std::string& channel);

private:
    void Read(const std::filesystem::path& file, const std::string& channel);
    void Open();
    void Write(const std::deque<std::string>& lines);
    void BeginAnew();

    const std::filesystem::path file_;
    const std::filesystem::path full_;
    std::vector<Ref<ChatMessage>> earlier_;
    std::ofstream output_;
    std::deque<std::string> unsaved_;
    std::size_t lines_ = 0;
    std::future<void> writing_;  // while this runs, its thread owns output_ and lines_
};

}  // namespace Varnis::Messaging
