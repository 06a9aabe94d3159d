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

// Whole messages over a socket, at either end: each as the number of its bytes, four bytes with the lowest
// first, and the bytes. Everything happens in the socket's context.
class TcpMessages : public std::enable_shared_from_this<TcpMessages> {
public:
    struct Limits {
        // Of what the other end sends. A longer message ends the connection.
        std::size_t LongestMessage = 1 << 20;
        // Of what the other end has not read. Whoever lets more than that wait is given up.
        std::size_t MostUnsentBytes = 8 << 20;
    };

    TcpMessages(asio::ip::tcp::socket socket, const Limits& limits)
        : socket_(std::move(socket)), limits_(limits) {}

    // Set before Start. They do not hold this object, and hear nothing more behind Close.
    std::function<void(std::span<const std::uint8_t> message)> OnMessage;
    std::function<void(std::string_view reason)> OnClosed;

    void Start();
    // From the next message on.
    void SetLongestMessage(std::size_t bytes) noexcept { limits_.LongestMessage = bytes; }
    void Send(std::span<const std::uint8_t> message);
    // What the machine has taken still goes out.
    void Close();

private:
    asio::awaitable<void> Read();
    void Write();
    void Fail(std::string_view reason);

    asio::ip::tcp::socket socket_;
    Limits limits_;
    std::vector<std::uint8_t> received_;
    std::vector<std::uint8_t> waiting_;
    std::vector<std::uint8_t> sending_;  // empty when nothing is on its way
};

}  // namespace Varnis::Net
