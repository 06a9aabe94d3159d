#pragma once

#include <chrono>
#include <cstdint>
#include <span>

namespace Varnis::Rooms {

// An input is a list of packets: a byte for the kind, two bytes for the size, and the content. The third kind
// has no content: it lets time pass, in hundredths of a second.
template <class Message, class Datagram, class Time>
void ForEachPacket(std::span<const std::uint8_t> input, Message&& message, Datagram&& datagram, Time&& time) {
    while (input.size() >= 3) {
        const int kind = input[0] % 3;
        const std::size_t size = input[1] | input[2] << 8;
        input = input.subspan(3);
        if (kind == 2) {
            time(std::chrono::milliseconds(10) * (size % 100));
            continue;
        }
        const std::span<const std::uint8_t> bytes = input.first(std::min(size, input.size()));
        input = input.subspan(bytes.size());
        kind == 0 ? message(bytes) : datagram(bytes);
    }
}

}  // namespace Varnis::Rooms
