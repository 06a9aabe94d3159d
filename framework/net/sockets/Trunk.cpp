/*
 * Turns messages into trunks and back. Encode leaves four bytes free, lets the codec write the
 * body and then fills in the length. For arriving trunks, RequireLength checks the announced
 * length, Missing hands out room until the body is complete, and Decode insists that the codec
 * reads it to the end.
 */
#include "framework/net/sockets/Trunk.h"

#include <algorithm>
#include <string>

#include "framework/core/util/Format.h"
#include "framework/io/stream/FixedEdian.h"
#include "framework/net/sockets/NetException.h"

namespace Varnis::Net::Sockets::Trunk {

bool Encode(Protocol::INetPackageCodec& codec, IO::MemoryStream& output, const Ref<Object>& message) {
    const std::int64_t start = output.Position();
    IO::LittleEdian::PutS32(output, 0);
    const std::int64_t body = output.Position();
    bool isKnown = false;
    try {
        isKnown = codec.doEncode(output, message);
    } catch (...) {
        output.SetLength(start);
        throw;
    }
    if (!isKnown) {
        output.SetLength(start);
        return false;
    }
    const std::int64_t end = output.Position();
    output.SetPosition(start);
    // With the trunk at 100, the body starts at 104; if it ends at 109, 5 is written.
    IO::LittleEdian::PutS32(output, static_cast<std::int32_t>(end - body));
    output.SetLength(end);
    output.SetPosition(end);
    return true;
}

void RequireLength(std::int32_t length) {
    if (length < 1) throw NetException("received negative trunk size=" + std::to_string(length));
    if (length > LENGTH_LIMIT) throw NetException("received too long trunk size=" + std::to_string(length));
}

std::span<std::uint8_t> Missing(std::vector<std::uint8_t>& body, std::int32_t position, std::int32_t length) {
    constexpr std::size_t kFirst = 8192;
    const auto begin = static_cast<std::size_t>(position);
    const auto end = static_cast<std::size_t>(length);
    // Grows only when full: a body of 20000 gets 8192 bytes, then 16384, then 20000.
    if (begin == body.size()) body.resize(std::min(end, std::max(kFirst, begin * 2)));
    // A reused buffer may be larger than this body, so the end is capped at its length.
    return std::span(body).first(std::min(end, body.size())).subspan(begin);
}

bool Decode(Protocol::INetPackageCodec& codec, std::span<const std::uint8_t> body, Ref<Object>& message) {
    IO::MemoryStream stream(body);
    if (!codec.doDecode(stream, message)) return false;
    if (stream.Position() == stream.Length()) return true;
    throw NetException(Format("can not decode full trunk size={0} type={1}", stream.Length(),
                              message != nullptr ? std::string(message->GetType().FullName()) : ""));
}

}  // namespace Varnis::Net::Sockets::Trunk
