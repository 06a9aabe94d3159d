#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "framework/rooms/server/Host.h"

namespace Varnis::Rooms {

// A server of rooms, on a thread of its own from the constructor to the destructor, which closes all
// connections. Clients connect to it through SocketNetwork. Any thread may call it.
class RoomServer {
public:
    struct Settings {
        // The default can only be reached from this machine.
        std::string Address = "127.0.0.1";
        // 0 takes any free port.
        std::uint16_t Port = 0;
        HostSettings Host = {};
        // How many times as fast as real time the clock runs, see SocketNetwork.
        int Speed = 1;
        // Replaces the clock of the machine, for tests in which time does not pass evenly. `Speed` must be
        // its highest speed.
        Rooms::Clock Clock = nullptr;
    };

    // Takes connections once it returns. Raises SocketException if the port is in use.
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
