#pragma once

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/messaging/All.schema.h"

namespace Varnis::Messaging {

// The messages between a chat client and the hub. A hub that shares its port with other services adds these
// types to its own codec.
class ChatCodec : public IO::MessageFactoryGenerator {
public:
    ChatCodec() { RegistCodeGenFields({FrameworkMessagingCodecs()}); }
};

}  // namespace Varnis::Messaging
