#pragma once

#include <cstdint>
#include <span>

#include "framework/io/stream/BinaryMessage.h"
#include "framework/io/stream/IInputStream.h"
#include "framework/net/wire/ProtocolMessage.h"
#include "framework/net/wire/SystemMessages.h"

namespace Varnis::Wire {

// A package that arrives, perhaps in pieces, and is read when all of it is there:
//
//     while (message.Fill(bytes)) {
//         message.BeginBody();
//         if (message.MsgType == MessageType::MSG_NOTIFY) Handle(message.ReadBody());
//         message.Reset();
//     }
//
// Each body is decoded once; later calls give the same one. What is decoded outlives the package.
class RecvMessage final : public IProtocolMessage {
public:
    explicit RecvMessage(Ref<const IO::IExternalizableFactory> codec);

    // Takes what the package still lacks from the front of `bytes`. True when it is whole. IOException, right
    // behind the first head, when PkgLength is not below the limit.
    bool Fill(std::span<const std::uint8_t>& bytes, std::int32_t limit = LENGTH_LIMIT);
    // Reads the head of a PKG_MESSAGE; there is none in others. EOFException when the package is too short.
    void BeginBody();

    // The message of a PKG_MESSAGE. IOException when the codec does not know its route.
    const Ref<Object>& ReadBody();
    // The same as bytes, a copy.
    const IO::BinaryMessage& ReadBodyBinary();
    // The body of the other packages. Null when there is none of that type.
    const Ref<SystemMessage>& ReadBodySystemMessage();

    void Reset() override;

private:
    IO::IInputStream& InputAt(std::int64_t position);

    const Ref<IO::IInputStream> input_;
    IO::BinaryMessage binary_;
    Ref<SystemMessage> system_;
    bool isDecompressed_ = false;
};

}  // namespace Varnis::Wire
