#pragma once

#include <asio/ip/tcp.hpp>
#include <cstdint>

namespace Varnis::Net {

// Makes the buffers of a connection at least `size` bytes large. Larger ones stay as they are, since the
// machine fits them to the speed of the network.
inline void RequireBufferSize(asio::ip::tcp::socket& socket, std::int32_t size) {
    const auto require = [&](auto buffer) {
        socket.get_option(buffer);
        if (buffer.value() < size) socket.set_option(decltype(buffer)(size));
    };
    require(asio::socket_base::send_buffer_size());
    require(asio::socket_base::receive_buffer_size());
}

}  // namespace Varnis::Net
