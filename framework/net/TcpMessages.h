#pragma once

#include <asio/awaitable.hpp>
#include <asio/ip/tcp.hpp>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace Varnis::Net {

// Sends and receives whole messages over a socket, at either end. On the wire, each message follows its
// length in bytes, a 32-bit number with the lowest byte first. All calls belong on the thread of the socket's
// context.
class TcpMessages : public std::enable_shared_from_this<TcpMessages> {
public:
    struct Limits {
        // In bytes. A longer message from the other end closes the connection.
        std::size_t LongestMessage = 1 << 20;
        // What may wait while the other end does not read. More than that closes the connection.
        std::size_t MostUnsentBytes = 8 << 20;
    };

    TcpMessages(asio::ip::tcp::socket socket, const Limits& limits)
        : socket_(std::move(socket)), limits_(limits) {}

    // Set both before Start. They do not keep this object alive, and are not called after Close.
    std::function<void(std::span<const std::uint8_t> message)> OnMessage;
    std::function<void(std::string_view reason)> OnClosed;

    void Start();
    void Send(std::span<const std::uint8_t> message);
    // Bytes that the operating system has taken still go out.
    void Close();

private:
    asio::awaitable<void> Read();
    void Write();
    void Fail(std::string_view reason);

    asio::ip::tcp::socket socket_;
    const Limits limits_;
    std::vector<std::uint8_t> received_;
    std::vector<std::uint8_t> waiting_;
    std::vector<std::uint8_t> sending_;  // empty when no write is running
};

}  // namespace Varnis::Net
