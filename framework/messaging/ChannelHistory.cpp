#include "framework/messaging/ChannelHistory.h"

#include <array>
#include <chrono>
#include <span>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/NumberText.h"

namespace Varnis::Messaging {

namespace fs = std::filesystem;

// The number of lines in a full file. It is larger than `Most`, because starting a new file takes time.
constexpr std::size_t kFull = 5 * ChannelHistory::Most;
constexpr char kPrivate = '@';

ChannelHistory::ChannelHistory(fs::path file, const std::string& channel)
    : file_(std::move(file)), full_(file_.string() + ".full") {
    std::error_code ignored;
    fs::create_directories(file_.parent_path(), ignored);
    Read(full_, channel);
    const std::size_t before = earlier_.size();
    Read(file_, channel);
    lines_ = earlier_.size() - before;
    if (earlier_.size() > Most) earlier_.erase(earlier_.begin(), earlier_.end() - Most);
    Open();
    // The last line may have been cut off, so a new one begins.
    output_ << '\n' << std::flush;
}

void ChannelHistory::Open() {
    output_ = std::ofstream(file_, std::ios::binary | std::ios::app);
    if (!output_) throw IOException("No messages can be kept in " + file_.string());
    std::error_code ignored;
    for (const fs::path& file : {file_, full_}) fs::permissions(file, IO::ForThisUser, ignored);
}

void ChannelHistory::Read(const fs::path& file, const std::string& channel) {
    std::ifstream input(file, std::ios::binary);
    for (std::string line; std::getline(input, line);)
        if (const auto message = ReadLine(line, channel)) earlier_.push_back(message);
}

void ChannelHistory::Add(const ChatMessage& message) {
    unsaved_.push_back(LineOf(message));
    if (unsaved_.size() > Most) unsaved_.pop_front();
}

void ChannelHistory::Write(const std::deque<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) text += line;
    output_ << text << std::flush;
    lines_ += lines.size();
}

void ChannelHistory::BeginAnew() {
    output_.close();
    fs::rename(file_, full_);
    Open();
    lines_ = 0;
}

void ChannelHistory::Save() {
    if (writing_.valid()) {
        if (writing_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        writing_.get();
    }
    if (unsaved_.empty()) return;
    writing_ = std::async(std::launch::async, [this, lines = std::exchange(unsaved_, {})] {
        Write(lines);
        if (lines_ >= kFull) BeginAnew();
    });
}

ChannelHistory::~ChannelHistory() {
    if (writing_.valid()) writing_.wait();
    Write(unsaved_);
}

// The line of a private message begins with the id of its receiver.
std::string ChannelHistory::LineOf(const ChatMessage& message) {
    const bool isPrivate = message.Type == ChatType::Private;
    return (isPrivate ? kPrivate + message.Receiver.Str() + '\t' : "") + std::to_string(message.Time) + '\t' +
           message.Sender.Str() + '\t' + message.Content.Str() + '\t' + message.Extra.Str() + "\t\n";
}

Ref<ChatMessage> ChannelHistory::ReadLine(std::string_view line, const std::string& channel) {
    std::array<std::string_view, 5> fields;
    const bool isPrivate = line.starts_with(kPrivate);
    for (std::string_view& field : std::span(fields).subspan(isPrivate ? 0 : 1)) {
        const std::size_t end = line.find('\t');
        if (end == std::string_view::npos) return nullptr;
        field = line.substr(0, end);
        line.remove_prefix(end + 1);
    }
    auto message = MakeRef<ChatMessage>();
    if (!line.empty() || !TryParseNumber(fields[1], message->Time)) return nullptr;
    message->Type = isPrivate ? ChatType::Private : ChatType::Room;
    message->Receiver = isPrivate ? Text(fields[0].substr(1)) : Text(channel);
    message->Sender = fields[2];
    message->Content = fields[3];
    message->Extra = fields[4];
    message->MakePlain();
    return message;
}

}  // namespace Varnis::Messaging
