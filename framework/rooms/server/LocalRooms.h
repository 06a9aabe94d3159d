#pragma once

#include <deque>
#include <memory>

#include "framework/rooms/server/Host.h"
#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

// Rooms inside the process, where time only passes in Advance and nothing gets lost:
//
//     LocalRooms rooms;
//     RoomClient ann(rooms), bob(rooms);
//     // In each frame, before those of the clients:
//     rooms.Advance(std::chrono::milliseconds(33));
class LocalRooms final : public Network {
public:
    explicit LocalRooms(HostSettings settings = {}) : host_(std::move(settings)) {}

    void Advance(std::chrono::nanoseconds elapsed);
    const Host& Server() const noexcept { return host_; }

    // Connects to these rooms, whatever the host and the port are.
    std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override;
    std::chrono::nanoseconds Now() const override { return now_; }

private:
    class ServerEnd;
    class ClientEnd;

    Host host_;
    std::chrono::nanoseconds now_{0};
};

}  // namespace Varnis::Rooms
