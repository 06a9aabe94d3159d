#pragma once

#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

// Servers of rooms on other machines. A server has one port, for messages and for datagrams. No call waits.
class SocketNetwork final : public Network {
public:
    // Tests let the time of a whole match pass faster, with the same factor at both ends.
    explicit SocketNetwork(int speed = 1) : speed_(speed) {}
    static SocketNetwork& Instance();

    std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override;
    std::chrono::nanoseconds Now() const override {
        return std::chrono::steady_clock::now().time_since_epoch() * speed_;
    }

private:
    const int speed_;
};

}  // namespace Varnis::Rooms
