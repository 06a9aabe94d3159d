#include "framework/core/util/OneLine.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/Chat.schema.h"

namespace Varnis::Messaging {

namespace {

constexpr std::size_t kLongestId = 100;
// The longest real content is a name and a few numbers.
constexpr std::size_t kLongestExtra = 1000;

}  // namespace

void ChatMessage::MakePlain() {
    Sender = OneLine(Sender, kLongestId);
    Receiver = OneLine(Receiver, kLongestId);
    Content = OneLine(Content, LongestContent);
    // Too long a text is dropped, because half of it would not be valid JSON.
    Extra = LengthUtf16(Extra) > kLongestExtra ? std::string() : OneLine(Extra, kLongestExtra);
}

}  // namespace Varnis::Messaging
