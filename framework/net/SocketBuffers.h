#pragma once

#include <asio/ip/tcp.hpp>
#include <cstdint>

namespace Varnis::Net {

// The machine chooses the size of a connection's buffers, which follows the speed of the network. This sees
// to it that they are no smaller than `size`.
inline void RequireBufferSize(asio::ip::tcp::socket& socket, std::int32_t size) {
    const auto require = [&](auto buffer) {
        socket.get_option(buffer);
        if (buffer.value() < size) socket.set_option(decltype(buffer)(size));
    };
    require(asio::socket_base::send_buffer_size());
    require(asio::socket_base::receive_buffer_size());
}

}  // namespace Varnis::Net
