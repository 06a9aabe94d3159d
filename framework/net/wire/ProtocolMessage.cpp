/*
 * Packs and unpacks the 4-byte first head, checks the length it gives, and empties a package for
 * its next use.
 */
#include "framework/net/wire/ProtocolMessage.h"

#include "framework/core/util/Format.h"
#include "framework/net/wire/SystemMessages.h"

namespace Varnis::Wire {

void IProtocol::DoEncodeHead(std::span<std::uint8_t> bytes) const {
    bytes[0] =
        static_cast<std::uint8_t>(static_cast<unsigned>(PkgMask) << 4 | static_cast<unsigned>(PkgType));
    // The lowest byte goes first: a PkgLength of 300, or 0x12C, becomes 2C 01 00.
    for (int i = 0; i < 3; ++i) bytes[1 + i] = static_cast<std::uint8_t>(PkgLength >> 8 * i);
}

void IProtocol::DoDecodeHead(std::span<const std::uint8_t> bytes) {
    // The low four bits are the type and the high four the mask, so 0x21 gives type 1 and mask 2.
    PkgType = static_cast<PackageType>(bytes[0] & 15);
    PkgMask = static_cast<PackageMask>(bytes[0] >> 4);
    PkgLength = bytes[1] | bytes[2] << 8 | bytes[3] << 16;
}

void IProtocol::CheckLength(std::int32_t limit) const {
    if (PkgLength >= limit) throw IOException(Format("PkgLength:{0} out of limit:{1} ", PkgLength, limit));
}

std::string IProtocolMessage::ToString() const {
    return Format("PkgType={0} PkgLength={1} MsgRoute={2} Body={3}", PkgType, PkgLength, MsgRoute,
                  ObjectText(object_.Get()));
}

void IProtocolMessage::Reset() {
    // Assigns only the IProtocol part, which sets all heads back to their defaults.
    static_cast<IProtocol&>(*this) = {};
    buffer_->SetLength(0);
    object_ = nullptr;
}

}  // namespace Varnis::Wire
