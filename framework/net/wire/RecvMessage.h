#pragma once

#include <cstdint>
#include <span>

#include "framework/io/stream/BinaryMessage.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/net/wire/ProtocolMessage.h"
#include "framework/net/wire/SystemMessages.h"

namespace Varnis::Wire {

// A package that arrives, perhaps in pieces, and is read when it is complete:
//
//     while (message.Fill(bytes)) {
//         message.BeginBody();
//         if (message.MsgType == MessageType::MSG_NOTIFY) Handle(message.ReadBody());
//         message.Reset();
//     }
//
// A body is decoded only once; later calls return the same one. What was decoded outlives the package.
class RecvMessage final : public IProtocolMessage {
public:
    explicit RecvMessage(Ref<const IO::IExternalizableFactory> codec);

    // Takes the missing bytes of the package from the front of `bytes`. True if the package is complete.
    // Raises IOException, as soon as the first head is there, if PkgLength is `limit` or more.
    bool Fill(std::span<const std::uint8_t>& bytes, std::int32_t limit = LENGTH_LIMIT);
    // Reads the second head, which only a PKG_MESSAGE has. Raises EOFException if the package is too short.
    void BeginBody();

    // Returns the message of a PKG_MESSAGE. Raises IOException if the codec does not know its route.
    const Ref<Object>& ReadBody();
    // Returns the message of a PKG_MESSAGE as a copy of its bytes.
    const IO::BinaryMessage& ReadBodyBinary();
    // Returns the body of all other packages. Null for a PKG_MESSAGE.
    const Ref<SystemMessage>& ReadBodySystemMessage();
    // Null before ReadBodySystemMessage.
    const Ref<SystemMessage>& SystemBody() const noexcept { return system_; }

    void Reset() override;

private:
    IO::IInputStream& InputAt(std::int64_t position);

    const Ref<IO::IInputStream> input_;
    IO::BinaryMessage binary_;
    Ref<SystemMessage> system_;
    bool isDecompressed_ = false;
};

}  // namespace Varnis::Wire
