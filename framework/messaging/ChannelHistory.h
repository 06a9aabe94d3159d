#pragma once

#include <cstddef>
#include <deque>
#include <filesystem>
#include <future>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/messaging/Chat.schema.h"

namespace Varnis::Messaging {

// The newest messages of one channel, or of each private chat of one player, in a text file with one message
// a line. New ones are added at the end; now and then the file is replaced by one without the old ones. So a
// program killed at any moment loses at most what came since the last Save, and one broken line. Only the
// user of this machine can read the file.
class ChannelHistory {
public:
    // Of a channel, and of each private chat.
    static constexpr std::size_t Most = 100;

    // Creates the folder if needed. For private messages, `channel` is the player's own id.
    ChannelHistory(std::filesystem::path file, std::string channel);
    ~ChannelHistory();

    void Add(const ChatMessage& message);
    // Writes new messages to the file on another thread. An error in writing is thrown by the next call, and
    // the one after that tries again.
    void Save();
    // Messages from before this object was made, the oldest first. A second call gives none.
    std::vector<Ref<ChatMessage>> TakeEarlier();
    // Whether the message is among those from before this object was made.
    bool HadBefore(const ChatMessage& message) const;

    static std::string LineOf(const ChatMessage& message);
    // Null for a broken line.
    static Ref<ChatMessage> ReadLine(std::string_view line, const std::string& channel);

private:
    std::vector<Ref<ChatMessage>> Read() const;
    void KeepNewest(std::vector<Ref<ChatMessage>>& messages) const;
    void Write();
    void LeaveOutOld();

    const std::filesystem::path file_;
    const std::filesystem::path older_;
    const std::string channel_;
    std::vector<Ref<ChatMessage>> earlier_;
    bool isTaken_ = false;
    std::deque<std::string> unsaved_;
    std::deque<std::string> writing_;  // what is being written, or could not be
    std::size_t old_ = 0;              // at most so many lines of the file are of no use any more
    std::future<void> written_;        // while this runs, its thread owns writing_ and old_
};

}  // namespace Varnis::Messaging
