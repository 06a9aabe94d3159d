#pragma once

#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

// Connects to servers of rooms on other machines. A server has one port, for both messages and datagrams. No
// call blocks.
class SocketNetwork final : public Network {
public:
    // `speed` tells how many times as fast as real time the clock runs. Tests use it to shorten a match, with
    // the same value at both ends.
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
