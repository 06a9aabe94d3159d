#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/stream/MemoryStream.h"
#include "framework/io/messages/INetPackageCodec.h"
#include "framework/io/stream/IOStream.h"

// How messages travel between sessions. Each message is one trunk: the length of the body (S32, lowest byte
// first), then the body, as a codec writes it.
namespace Varnis::Net::Sockets::Trunk {

// In bytes. A longer body ends the connection.
inline constexpr std::int32_t LENGTH_LIMIT = IO::IOStream::DEFAULT_BYTES_LIMIT;

// Writes a message as a trunk at the stream's position, where the stream then ends. False if the codec does
// not know the message; nothing is written then.
bool Encode(Protocol::INetPackageCodec& codec, IO::MemoryStream& output, const Ref<Object>& message);

// Raises NetException if a body cannot have this length.
void RequireLength(std::int32_t length);

// Returns the place for the next bytes of a body of which `position` bytes have arrived: for all that are
// missing, or for fewer. `body` grows with what has arrived, not with the announced length. It never shrinks,
// so that it can be reused.
std::span<std::uint8_t> Missing(std::vector<std::uint8_t>& body, std::int32_t position, std::int32_t length);

// Reads the message in a body. False if the codec does not know it. Raises NetException if the message ends
// before the body does, since the codec cannot read what follows.
bool Decode(Protocol::INetPackageCodec& codec, std::span<const std::uint8_t> body, Ref<Object>& message);

}  // namespace Varnis::Net::Sockets::Trunk
