#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/stream/IExternalizableFactory.h"
#include "framework/net/wire/Wire.schema.h"

namespace Varnis::Wire {

// The heads of one package. All numbers are little-endian. Every package begins with
//
//   1 byte   PkgMask << 4 | PkgType
//   3 bytes  PkgLength: how many bytes follow
//
// Behind that, the body of a SystemMessage, or in a PKG_MESSAGE
//
//   U8       MsgType
//   U32      MsgSendID, which ties an answer to its request; a MSG_NOTIFY has none
//   S32      MsgRoute: the id under which the codec knows the type of the message
//   …        the message, as the codec writes it
struct IProtocol {
    static constexpr std::int32_t FIXED_HEAD_SIZE = 4;
    // The length of a package stays below this.
    static constexpr std::int32_t LENGTH_LIMIT = 1 << 24;

    PackageType PkgType{};
    PackageMask PkgMask{};
    std::int32_t PkgLength = 0;
    MessageType MsgType = MessageType::NA;
    std::uint32_t MsgSendID = 0;
    std::int32_t MsgRoute = 0;

    // The first head, in FIXED_HEAD_SIZE bytes.
    void DoEncodeHead(std::span<std::uint8_t> bytes) const;
    void DoDecodeHead(std::span<const std::uint8_t> bytes);

    // Where the message of a PKG_MESSAGE begins in the package, and how long it is.
    std::int32_t BodyStartPosition() const noexcept { return MsgType == MessageType::MSG_NOTIFY ? 9 : 13; }
    std::int32_t BodyLength() const noexcept { return PkgLength + FIXED_HEAD_SIZE - BodyStartPosition(); }

    // IOException when PkgLength is not below the limit.
    void CheckLength(std::int32_t limit) const;
};

// A package in memory. One thread at a time uses it. Its buffer keeps its size when it goes back to a
// MessagePool.
class IProtocolMessage : public IProtocol {
public:
    virtual ~IProtocolMessage() = default;
    IProtocolMessage(const IProtocolMessage&) = delete;
    IProtocolMessage& operator=(const IProtocolMessage&) = delete;

    // What it carries: null for binary and system messages, and for a message that nobody has read yet.
    const Ref<Object>& BodyObject() const noexcept { return object_; }
    // For logs.
    std::string ToString() const;

    // As new, but for the size of the buffer.
    virtual void Reset();

protected:
    IProtocolMessage() : buffer_(MakeRef<IO::MemoryStream>()) {}

    const Ref<IO::MemoryStream> buffer_;
    Ref<Object> object_;
};

}  // namespace Varnis::Wire
