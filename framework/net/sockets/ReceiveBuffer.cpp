/*
 * Appends new bytes behind the unread ones and moves the unread tail to the front, both within one
 * stream.
 */
#include "framework/net/sockets/ReceiveBuffer.h"

namespace Varnis::Net::Utils {

void ReceiveBuffer::Put(std::span<const std::uint8_t> data) {
    const std::int64_t position = stream_.Position();
    stream_.SetPosition(stream_.Length());
    try {
        stream_.Write(data);
    } catch (...) {
        stream_.SetPosition(position);
        throw;
    }
    stream_.SetPosition(position);
}

void ReceiveBuffer::Over() {
    const std::int64_t left = Remaining();
    if (left < 0) return;
    const std::span<const std::uint8_t> unread =
        stream_.Data().subspan(static_cast<std::size_t>(stream_.Position()));
    Begin();
    stream_.Write(unread);
    // With 10 bytes stored and 7 read, 3 now stand in front, so the length becomes 3.
    stream_.SetLength(left);
    Begin();
}

}  // namespace Varnis::Net::Utils
