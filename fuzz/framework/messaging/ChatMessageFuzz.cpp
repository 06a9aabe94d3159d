// A hub may send anything, and files on the machine may contain anything. A message must become one
// paragraph, and must be the same after it was stored and read.

#include <cstdio>
#include <cstdlib>

#include "framework/core/util/Utf16.h"
#include "framework/messaging/ChannelHistory.h"
#include "framework/messaging/ChatCodec.h"
#include "framework/net/wire/RecvMessage.h"

using namespace Varnis;
using namespace Varnis::Messaging;

namespace {

void Check(ChatMessage& message) {
    message.MakePlain();
    const std::string line = ChannelHistory::LineOf(message);
    const auto again = ChannelHistory::ReadLine(std::string_view(line).substr(0, line.size() - 1), "lobby_1");
    if (again != nullptr && ChannelHistory::LineOf(*again) == line && line.find('\n') == line.size() - 1 &&
        LengthUtf16(message.Content) <= ChatMessage::LongestContent)
        return;
    std::fprintf(stderr, "%s\n", line.c_str());
    std::abort();
}

}  // namespace

void Try(std::string_view input) {
    static const auto& codec = *new Ref<const ChatCodec>(MakeRef<ChatCodec>());
    if (const auto kept = ChannelHistory::ReadLine(input, "lobby_1")) Check(*kept);
    Wire::RecvMessage package(codec);
    std::span<const std::uint8_t> bytes = BytesOf(input);
    try {
        while (package.Fill(bytes, 100'000)) {
            package.BeginBody();
            if (package.PkgType == Wire::PackageType::PKG_MESSAGE)
                if (const auto message = package.ReadBody().As<ChatMessage>()) Check(*message);
            package.Reset();
        }
    } catch (const Exception&) {
    }
}
