#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/messages/INetPackageCodec.h"
#include "framework/io/stream/IOStream.h"

// How messages travel between sessions: each as one trunk, the S32 length of its body, lowest byte first, and
// the body, which is what a codec makes of the message.
namespace Varnis::Net::Sockets::Trunk {

// A longer body ends the connection.
inline constexpr std::int32_t LENGTH_LIMIT = IO::IOStream::DEFAULT_BYTES_LIMIT;

// Writes one at the stream's position, and cuts the stream behind it. False, and nothing is written, when the
// codec does not know the message.
bool Encode(Protocol::INetPackageCodec& codec, IO::MemoryStream& output, const Ref<Object>& message);

// NetException for the length of a body that cannot be.
void RequireLength(std::int32_t length);

// Where the bytes behind the first `position` go: as many as the body still lacks, or fewer. `body` is grown
// for them, by what has arrived and not by what somebody announces. It never shrinks, to be used again.
std::span<std::uint8_t> Missing(std::vector<std::uint8_t>& body, std::int32_t position, std::int32_t length);

// The message of a body. False when the codec does not know it. One that ends before the body raises
// NetException; the codec cannot read on behind it.
bool Decode(Protocol::INetPackageCodec& codec, std::span<const std::uint8_t> body, Ref<Object>& message);

}  // namespace Varnis::Net::Sockets::Trunk
