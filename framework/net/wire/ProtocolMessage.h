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
// Then follows the body of a SystemMessage, or in a PKG_MESSAGE
//
//   U8       MsgType
//   U32      MsgSendID, which ties an answer to its request; a MSG_NOTIFY has none
//   S32      MsgRoute: the id under which the codec knows the type of the message
//   …        the message, as the codec writes it
struct IProtocol {
    static constexpr std::int32_t FIXED_HEAD_SIZE = 4;
    // In bytes. PkgLength stays below this.
    static constexpr std::int32_t LENGTH_LIMIT = 1 << 24;

    PackageType PkgType{};
    PackageMask PkgMask{};
    std::int32_t PkgLength = 0;
    MessageType MsgType = MessageType::NA;
    std::uint32_t MsgSendID = 0;
    std::int32_t MsgRoute = 0;

    // These write and read the first head, which has FIXED_HEAD_SIZE bytes.
    void DoEncodeHead(std::span<std::uint8_t> bytes) const;
    void DoDecodeHead(std::span<const std::uint8_t> bytes);

    // Where the message of a PKG_MESSAGE begins in the package, and how long it is, in bytes.
    std::int32_t BodyStartPosition() const noexcept { return MsgType == MessageType::MSG_NOTIFY ? 9 : 13; }
    std::int32_t BodyLength() const noexcept { return PkgLength + FIXED_HEAD_SIZE - BodyStartPosition(); }

    // Raises IOException if PkgLength is `limit` or more.
    void CheckLength(std::int32_t limit) const;
};

// A package in memory. Only one thread may use it at a time. Its buffer keeps its memory when the package
// goes back to a MessagePool.
class IProtocolMessage : public IProtocol {
public:
    virtual ~IProtocolMessage() = default;
    IProtocolMessage(const IProtocolMessage&) = delete;
    IProtocolMessage& operator=(const IProtocolMessage&) = delete;

    // The message in the package. Null for binary and system messages, and for a message that has not been
    // read yet.
    const Ref<Object>& BodyObject() const noexcept { return object_; }
    // For logs.
    std::string ToString() const;

    // Empties the package; the buffer keeps its memory.
    virtual void Reset();

protected:
    IProtocolMessage() : buffer_(MakeRef<IO::MemoryStream>()) {}

    const Ref<IO::MemoryStream> buffer_;
    Ref<Object> object_;
};

}  // namespace Varnis::Wire
