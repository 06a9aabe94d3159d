#pragma once

#include "framework/messaging/All.schema.h"
#include "protocol/codec/Serializer.h"

namespace Gate::Server {

// Reads and writes the messages of the game and of the chat.
class ServerCodec final : public Kavra::Gen::Client::Serializer {
public:
    ServerCodec() { RegistCodeGenFields({Varnis::FrameworkMessagingCodecs()}); }
};

}  // namespace Gate::Server
