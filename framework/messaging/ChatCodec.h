#pragma once

#include "framework/io/codec/MessageFactoryGenerator.h"
#include "framework/messaging/All.schema.h"

namespace Varnis::Messaging {

// What a client and the hub say to each other. A hub that shares its port with others adds these types to
// those of its own codec.
class ChatCodec : public IO::MessageFactoryGenerator {
public:
    ChatCodec() { RegistCodeGenFields({FrameworkMessagingCodecs()}); }
};

}  // namespace Varnis::Messaging
