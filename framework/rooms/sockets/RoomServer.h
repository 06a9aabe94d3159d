#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/rooms/server/Host.h"

namespace Varnis::Rooms {

// A server of rooms, on a thread of its own from the constructor to the destructor, which cuts all
// connections. Clients find it by SocketNetwork. Any thread may call it.
class RoomServer {
public:
    struct Settings {
        // Only this machine reaches the usual one.
        std::string Address = "127.0.0.1";
        // 0 takes any that is free.
        std::uint16_t Port = 0;
        HostSettings Host = {};
        // See SocketNetwork.
        int Speed = 1;
        // In the place of the machine's, for times that do not pass evenly. Speed is the most that it makes.
        Rooms::Clock Clock = nullptr;
    };

    // Takes connections when it returns. A port that is taken raises SocketException.
    RoomServer() : RoomServer(Settings()) {}
    explicit RoomServer(Settings settings);
    ~RoomServer();

    std::uint16_t Port() const noexcept;
    std::size_t RoomCount() const;
    std::size_t GuestCount() const;

private:
    class Service;
    const std::shared_ptr<Service> service_;
};

}  // namespace Varnis::Rooms
