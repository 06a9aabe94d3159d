#include "framework/core/util/OneLine.h"
#include "framework/core/util/Utf16.h"
#include "framework/messaging/Chat.schema.h"

namespace Varnis::Messaging {

namespace {

constexpr std::size_t kLongestId = 100;
// Extra describes the sender in JSON: a name and a few numbers, which are shorter.
constexpr std::size_t kLongestExtra = 1000;

}  // namespace

void ChatMessage::MakePlain() {
    Sender = OneLine(Sender, kLongestId);
    Receiver = OneLine(Receiver, kLongestId);
    Content = OneLine(Content, LongestContent);
    // An Extra that is too long is dropped as a whole, because half of it would not be valid JSON.
    Extra = LengthUtf16(Extra) > kLongestExtra ? std::string() : OneLine(Extra, kLongestExtra);
}

}  // namespace Varnis::Messaging
