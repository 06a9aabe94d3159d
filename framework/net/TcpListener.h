#pragma once

#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

namespace Varnis::Net {

// Takes the connections that come to a port, for a server that lives in one context:
//
//     TcpListener listener(context, "127.0.0.1", 0,
//                          [&](asio::ip::tcp::socket socket) { Serve(std::move(socket)); });
//
// It goes on whatever becomes of single connections. When the process has no free handle for one, that one
// waits until there is.
class TcpListener {
public:
    using Serve = std::function<void(asio::ip::tcp::socket socket)>;

    // Port 0 takes any that is free. One that is taken raises SocketException.
    TcpListener(asio::io_context& context, const std::string& address, std::uint16_t port, Serve serve);
    // On the context's thread, or when that has ended.
    ~TcpListener();
    TcpListener(const TcpListener&) = delete;
    TcpListener& operator=(const TcpListener&) = delete;

    const asio::ip::tcp::endpoint& Place() const noexcept { return place_; }

private:
    std::shared_ptr<asio::ip::tcp::acceptor> acceptor_;
    asio::ip::tcp::endpoint place_;
};

}  // namespace Varnis::Net
