#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/base/Ref.h"
#include "framework/core/stream/Stream.h"
#include "framework/core/types/TypeInfo.h"

namespace Varnis::Protocol {

// Turns single messages into bytes and back, for code that sends and receives them. False means that the
// codec does not know the message; nothing is written or returned then.
class INetPackageCodec {
public:
    virtual ~INetPackageCodec() = default;

    // Reads from the stream's position to the end of the message, which the message's own data must tell. A
    // stream that ends earlier raises EOFException.
    virtual bool doDecode(IO::Stream& input, Ref<Object>& message) = 0;
    virtual bool doEncode(IO::Stream& output, const Ref<Object>& message) = 0;
};

// The same for messages that arrive whole.
class IBinaryPackageCodec {
public:
    virtual ~IBinaryPackageCodec() = default;

    virtual bool doDecode(std::span<const std::uint8_t> input, Ref<Object>& message) = 0;
    virtual bool doEncode(const Ref<Object>& message, std::vector<std::uint8_t>& output) = 0;
};

}  // namespace Varnis::Protocol
