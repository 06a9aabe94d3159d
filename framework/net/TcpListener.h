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
// The listener outlives errors of single connections. If the process has no free file handle for a new
// connection, that connection waits until there is one.
class TcpListener {
public:
    using Serve = std::function<void(asio::ip::tcp::socket socket)>;

    // Port 0 takes any free port. Raises SocketException if the port is in use.
    TcpListener(asio::io_context& context, const std::string& address, std::uint16_t port, Serve serve);
    // Call it on the context's thread, or after the context has stopped.
    ~TcpListener();
    TcpListener(const TcpListener&) = delete;
    TcpListener& operator=(const TcpListener&) = delete;

    const asio::ip::tcp::endpoint& Place() const noexcept { return place_; }

private:
    std::shared_ptr<asio::ip::tcp::acceptor> acceptor_;
    asio::ip::tcp::endpoint place_;
};

}  // namespace Varnis::Net
