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

// The newest messages of a channel, or between a player and his friends, as he got them, each in a line of
// its own. A file that is full takes the place of the one before. So a kill at any moment costs what came
// since the last Save, and a line at most. Only this user can read them.
class ChannelHistory {
public:
    static constexpr std::size_t Most = 100;

    // A file that cannot be written raises IOException; its folder comes into being.
    ChannelHistory(std::filesystem::path file, const std::string& channel);
    ~ChannelHistory();

    void Add(const ChatMessage& message);
    // Writes what is new, and of more than can be remembered only the newest. Another thread does so, and
    // what fails there is told by the next call.
    void Save();
    // Those from before this object, the oldest one first. There are none the second time.
    std::vector<Ref<ChatMessage>> TakeEarlier() { return std::exchange(earlier_, {}); }

    static std::string LineOf(const ChatMessage& message);
    // Null for a line that is broken.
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
    std::future<void> writing_;  // meanwhile, the file and its count are those of that thread
};

}  // namespace Varnis::Messaging
