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
    // IOException for null, and for an object whose type the codec does not know.
    void InitWithMessage(MessageType msg_type, std::uint32_t send_id, const Ref<Object>& message);
    // A message that is bytes already. IOException when it has no route.
    void InitWithMessage(MessageType msg_type, std::uint32_t send_id, const IO::BinaryMessage& message);

    // All its bytes. IOException when PkgLength is not below the limit.
    std::span<const std::uint8_t> Package(std::int32_t limit = LENGTH_LIMIT) const;

private:
    void Begin(PackageType type);
    void BeginMessage(MessageType msg_type, std::uint32_t send_id, std::int32_t route);
    void End();

    const Ref<IO::IOutputStream> output_;
};

}  // namespace Varnis::Wire
