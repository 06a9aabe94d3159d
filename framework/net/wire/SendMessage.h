#pragma once

#include <cstdint>
#include <span>

#include "framework/io/stream/BinaryMessage.h"
#include "framework/io/stream/IOutputStream.h"
#include "framework/net/wire/ProtocolMessage.h"
#include "framework/net/wire/SystemMessages.h"

namespace Varnis::Wire {

// A package to send. One of the Init functions fills it:
//
//     message.InitWithMessage(MessageType::MSG_RESPONSE_S2C, request.MsgSendID, response);
//     Write(socket, message.Package());
class SendMessage final : public IProtocolMessage {
public:
    explicit SendMessage(Ref<const IO::IExternalizableFactory> codec);

    void InitWithSystemMessage(const SystemMessage& message);
    // Raises IOException for null, and if the codec does not know the type of the message.
    void InitWithMessage(MessageType msg_type, std::uint32_t send_id, const Ref<Object>& message);
    // Takes a message that is encoded already. Raises IOException if it has no route.
    void InitWithMessage(MessageType msg_type, std::uint32_t send_id, const IO::BinaryMessage& message);

    // Returns all bytes of the package. Raises IOException if PkgLength is `limit` or more.
    std::span<const std::uint8_t> Package(std::int32_t limit = LENGTH_LIMIT) const;

private:
    void Begin(PackageType type);
    void BeginMessage(MessageType msg_type, std::uint32_t send_id, std::int32_t route);
    void End();

    const Ref<IO::IOutputStream> output_;
};

}  // namespace Varnis::Wire
