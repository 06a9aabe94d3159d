#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "client/modules/EventModule.h"

namespace Quen {

enum class ImChatType : std::int32_t { None = 0, Private = 1, Room = 2 };

// A chat message, as the messaging service delivers it.
struct ImChatMessage {
    static constexpr std::int32_t kText = 1;

    std::int32_t BodyType = kText;
    std::string SenderId;
    std::string ReceiverId;  // a channel, or the player whom a private message is for
    ImChatType ChatType = ImChatType::Room;
    std::uint32_t SendTime = 0;
    std::string Text;
    std::string Extra;  // the role of the sender as JSON
};

// The arguments of the event OnChatChange: the new message, or null when there are many.
class ChatEventArgs : public Kavra::Client::Modules::EventArgs {
public:
    ChatEventArgs(std::string channel, Varnis::Ref<ImChatMessage> message)
        : Channel(std::move(channel)), Message(std::move(message)) {}

    const std::string Channel;
    const Varnis::Ref<ImChatMessage> Message;
};

}  // namespace Quen
