#pragma once

#include "framework/messaging/All.schema.h"
#include "protocol/codec/Serializer.h"

namespace Gate::Server {

// What players say to the game, and to each other.
class ServerCodec final : public Kavra::Gen::Client::Serializer {
public:
    ServerCodec() { RegistCodeGenFields({Varnis::FrameworkMessagingCodecs()}); }
};

}  // namespace Gate::Server
