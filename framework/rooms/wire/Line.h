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

// Networks deliver this much in one piece. Only a single tick that is longer makes a longer datagram.
inline constexpr std::size_t UsualDatagram = 1180;
inline constexpr std::size_t LongestDatagram = 2800;
// The longest message is a snapshot.
inline constexpr std::size_t LongestSnapshot = 4 << 20;
inline constexpr std::size_t LongestMessage = LongestSnapshot + (64 << 10);
// Whoever plays in no room has only a name and a wish to tell.
inline constexpr std::size_t LongestOfStrangers = 16 << 10;
// Whoever says nothing for that long is gone.
inline constexpr std::chrono::seconds Patience{10};

// Never goes back. Tests bring their own, the same for both ends.
using Clock = std::function<std::chrono::nanoseconds()>;

// The way to the other end, for a client or for a server.
class Line {
public:
    virtual ~Line() = default;

    // Messages arrive in order, as long as the connection lasts.
    virtual void Send(std::span<const std::uint8_t> message) = 0;
    // Datagrams may get lost, overtake each other, or arrive twice.
    virtual void SendDatagram(std::span<const std::uint8_t> datagram) = 0;
    virtual void Close() = 0;
    // Of the other end. A longer message ends the connection before it has come.
    virtual void SetLongestMessage(std::size_t) {}
};

// What arrives at a client, from within ClientLine::Poll.
class LineListener {
public:
    virtual ~LineListener() = default;

    virtual void OnMessage(std::span<const std::uint8_t> message) = 0;
    virtual void OnDatagram(std::span<const std::uint8_t> datagram) = 0;
    // The last call. An attempt to connect that fails ends like this, too.
    virtual void OnLost(std::string_view reason) = 0;
};

class ClientLine : public Line {
public:
    virtual void Poll(LineListener& listener) = 0;
};

// Where clients find servers: SocketNetwork, or LocalRooms inside the process.
class Network {
public:
    virtual ~Network() = default;

    // Begins to connect. What is sent at once goes out as soon as it can. Null when there is no such place.
    virtual std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) = 0;
    // A clock that never goes back.
    virtual std::chrono::nanoseconds Now() const = 0;
};

}  // namespace Varnis::Rooms
