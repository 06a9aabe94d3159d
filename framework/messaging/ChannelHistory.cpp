/*
 * Keeps the recent messages of one channel in a text file and gives back those from earlier runs.
 * The constructor reads the file once; from then on Add turns messages into lines on the caller's
 * thread, and Save hands them to a background thread that appends them. Lines move from unsaved_
 * to writing_ and are cleared there after a successful write, so a failed batch is tried again.
 * Once enough outdated lines have gathered, the same thread rewrites the file through Read and
 * KeepNewest.
 */
#include "framework/messaging/ChannelHistory.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <fstream>
#include <iterator>
#include <map>
#include <span>
#include <utility>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/ReplaceFile.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Varnis::Messaging {

namespace fs = std::filesystem;

// So many old lines are in the file before it is replaced, because that takes time. As many new ones wait
// while the disk is slow or full.
constexpr std::size_t kMostLines = 5 * ChannelHistory::Most;
constexpr char kPrivate = '@';

ChannelHistory::ChannelHistory(fs::path file, std::string channel)
    : file_(std::move(file)), older_(file_.string() + ".full"), channel_(std::move(channel)) {
    std::error_code ignored;
    fs::create_directories(file_.parent_path(), ignored);
    earlier_ = Read();
    old_ = earlier_.size();
    KeepNewest(earlier_);
    // With 130 room messages in the file, KeepNewest leaves 100 and old_ becomes 30.
    old_ -= earlier_.size();
}

std::vector<Ref<ChatMessage>> ChannelHistory::Read() const {
    std::vector<Ref<ChatMessage>> messages;
    // Earlier versions of the game kept older messages in a file of their own.
    for (const fs::path& file : {older_, file_}) {
        // A missing file gives no lines. The empty lines that Write puts before each batch are
        // dropped, as ReadLine finds no tab in them.
        std::ifstream input(file, std::ios::binary);
        for (std::string line; std::getline(input, line);)
            if (const auto message = ReadLine(line, channel_)) messages.push_back(message);
    }
    return messages;
}

void ChannelHistory::KeepNewest(std::vector<Ref<ChatMessage>>& messages) const {
    std::map<std::string, std::size_t> counts;
    const auto isOld = [&](const Ref<ChatMessage>& message) {
        const Text& with = message->Sender == channel_ ? message->Receiver : message->Sender;
        // Counted from the newest, the 101st message with one chat partner is old. Room messages
        // share a single count.
        return ++counts[message->Type == ChatType::Private ? with.Str() : std::string()] > Most;
    };
    std::ranges::reverse(messages);
    std::erase_if(messages, isOld);
    std::ranges::reverse(messages);
}

std::vector<Ref<ChatMessage>> ChannelHistory::TakeEarlier() {
    // The list is copied, not moved, because HadBefore goes on using it.
    return std::exchange(isTaken_, true) ? std::vector<Ref<ChatMessage>>() : earlier_;
}

bool ChannelHistory::HadBefore(const ChatMessage& message) const {
    return std::ranges::any_of(earlier_, [&](const Ref<ChatMessage>& one) {
        // A line in the file holds no Number, so these three fields have to identify a message.
        return one->Time == message.Time && one->Sender == message.Sender && one->Content == message.Content;
    });
}

void ChannelHistory::Add(const ChatMessage& message) {
    unsaved_.push_back(LineOf(message));
    if (unsaved_.size() > kMostLines) unsaved_.pop_front();
}

void ChannelHistory::Save() {
    if (written_.valid()) {
        if (written_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        // Throws what the thread threw and leaves written_ invalid, so the next call gets past
        // this block and writes again.
        written_.get();
    }
    std::ranges::move(std::exchange(unsaved_, {}), std::back_inserter(writing_));
    while (writing_.size() > kMostLines) writing_.pop_front();
    if (writing_.empty()) return;
    written_ = std::async(std::launch::async, [this] {
        Write();
        if (old_ >= kMostLines) LeaveOutOld();
    });
}

void ChannelHistory::Write() {
    std::error_code isNew, ignored;
    const std::uintmax_t size = fs::file_size(file_, isNew);
    std::ofstream output(file_, std::ios::binary | std::ios::app);
    fs::permissions(file_, IO::ForThisUser, ignored);
    // The last line may have been cut off, so a new one begins.
    output << '\n';
    for (const std::string& line : writing_) output << line;
    // Closing flushes the rest, so the check below also sees errors that show only then.
    output.close();
    if (!output) {
        // On a full disk, some lines may have found room. They would come twice.
        fs::resize_file(file_, isNew ? 0 : size, ignored);
        // writing_ is still full here, which lets the next Save repeat these lines.
        throw IOException("No messages can be kept in " + file_.string());
    }
    old_ += writing_.size();
    writing_.clear();
}

void ChannelHistory::LeaveOutOld() {
    std::vector<Ref<ChatMessage>> messages = Read();
    KeepNewest(messages);
    std::string text;
    for (const auto& message : messages) text += LineOf(*message);
    // The new file also contains what older_ had, so older_ may go only after this. Stopped in
    // between, messages are there twice rather than lost.
    IO::ReplaceFile(file_, BytesOf(text));
    fs::remove(older_);
    old_ = 0;
}

ChannelHistory::~ChannelHistory() {
    try {
        // Unlike get, wait does not throw what the thread threw, so the lines of a failed write
        // get one more try.
        if (written_.valid()) written_.wait();
        std::ranges::move(unsaved_, std::back_inserter(writing_));
        if (!writing_.empty()) Write();
    } catch (const std::exception&) {
        // Nobody is left who could try again.
    }
}

// The line of a private message begins with the id of its receiver.
std::string ChannelHistory::LineOf(const ChatMessage& message) {
    const bool isPrivate = message.Type == ChatType::Private;
    // The tab after the last field shows ReadLine that the line is complete. The receiver of a
    // room message is left out, as ReadLine fills in the channel.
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
    // Text after the last tab, or a time that is no number, also makes the line a broken one.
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
