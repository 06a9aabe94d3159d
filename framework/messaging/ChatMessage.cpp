#include "framework/core/util/OneLine.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/Chat.schema.h"

namespace Varnis::Messaging {

namespace {

constexpr std::size_t kLongestId = 100;
// A name and a few numbers are shorter.
constexpr std::size_t kLongestExtra = 1000;

}  // namespace

void ChatMessage::MakePlain() {
    Sender = OneLine(Sender, kLongestId);
    Receiver = OneLine(Receiver, kLongestId);
    Content = OneLine(Content, LongestContent);
    // Half of it would be no JSON.
    Extra = LengthUtf16(Extra) > kLongestExtra ? std::string() : OneLine(Extra, kLongestExtra);
}

}  // namespace Varnis::Messaging
