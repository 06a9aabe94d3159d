#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>

namespace Varnis::Rooms {

// Sizes in bytes. Networks deliver UsualDatagram in one piece. Only a single tick that is longer makes a
// longer datagram.
inline constexpr std::size_t UsualDatagram = 1180;
inline constexpr std::size_t LongestDatagram = 2800;
// The longest message of a server is one with a snapshot, and that of a client one with a configuration.
inline constexpr std::size_t LongestSnapshot = 4 << 20;
inline constexpr std::size_t LongestOfServer = LongestSnapshot + (64 << 10);
inline constexpr std::size_t LongestOfClient = 16 << 10;
// How long the other end may be silent before it counts as gone.
inline constexpr std::chrono::seconds Patience{10};

// A clock that never goes back. Tests bring their own, the same for both ends.
using Clock = std::function<std::chrono::nanoseconds()>;

// The connection to the other end, for a client or for a server.
class Line {
public:
    virtual ~Line() = default;

    // Messages arrive in order, as long as the connection lasts.
    virtual void Send(std::span<const std::uint8_t> message) = 0;
    // Datagrams may get lost, overtake each other, or arrive twice.
    virtual void SendDatagram(std::span<const std::uint8_t> datagram) = 0;
    virtual void Close() = 0;
};

// Hears what arrives at a client, within ClientLine::Poll.
class LineListener {
public:
    virtual ~LineListener() = default;

    virtual void OnMessage(std::span<const std::uint8_t> message) = 0;
    virtual void OnDatagram(std::span<const std::uint8_t> datagram) = 0;
    // The last call for a connection. Also called if connecting has failed.
    virtual void OnLost(std::string_view reason) = 0;
};

class ClientLine : public Line {
public:
    virtual void Poll(LineListener& listener) = 0;
};

// Connects clients to servers: SocketNetwork over the network, LocalRooms inside the process.
class Network {
public:
    virtual ~Network() = default;

    // Begins to connect. Messages may be sent at once; they go out as soon as possible. Null if the attempt
    // cannot begin.
    virtual std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) = 0;
    // The time of a clock that never goes back.
    virtual std::chrono::nanoseconds Now() const = 0;
};

}  // namespace Varnis::Rooms
