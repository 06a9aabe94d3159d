#pragma once

#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

// Servers of rooms on other machines. A server has one port, for messages and for datagrams. No call waits.
class SocketNetwork final : public Network {
public:
    // Tests let the time of a whole match pass faster, with the same factor at both ends.
    explicit SocketNetwork(int speed = 1)
        : SocketNetwork([speed] { return std::chrono::steady_clock::now().time_since_epoch() * speed; }) {}
    explicit SocketNetwork(Clock clock) : clock_(std::move(clock)) {}
    static SocketNetwork& Instance();

    std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override;
    std::chrono::nanoseconds Now() const override { return clock_(); }

private:
    const Clock clock_;
};

}  // namespace Varnis::Rooms
