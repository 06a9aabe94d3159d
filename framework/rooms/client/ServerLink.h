#pragma once

#include <chrono>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "framework/rooms/wire/Line.h"
#include "framework/rooms/wire/Messages.h"

namespace Varnis::Rooms {

class MatchTransport;

// A client's end of one connection. The client and its runs share it, since either may be destroyed first.
class ServerLink : private LineListener {
public:
    ServerLink(Network& network, std::unique_ptr<ClientLine> line)
        : network_(network),
          line_(std::move(line)),
          lastWord_(network.Now()),
          lastSent_(lastWord_),
          lastLook_(lastWord_) {}

    // Takes in what has arrived. A run gets its part when it polls, the client in its Service.
    void Receive();
    // Keeps the connection alive, and closes it if the server has been silent for too long.
    void Watch();

    template <class Content>
    void Send(ToServer kind, Content&& content) {
        if (!IsOpen()) return;
        line_->Send(WriteMessage(stream_, kind, content));
        lastSent_ = network_.Now();
    }
    void SendDatagram(std::span<const std::uint8_t> datagram) {
        if (IsOpen()) line_->SendDatagram(datagram);
    }
    void Close(std::string_view reason);

    bool IsOpen() const noexcept { return reason_.empty(); }
    const std::string& LostReason() const noexcept { return reason_; }
    std::chrono::nanoseconds Now() const { return network_.Now(); }

    // Gets the messages and datagrams of a match. Null if there is no run.
    MatchTransport* Match = nullptr;
    std::uint8_t LastMatch = 0;
    // Messages for the client.
    std::deque<std::vector<std::uint8_t>> Inbox;

private:
    void OnMessage(std::span<const std::uint8_t> message) override;
    void OnDatagram(std::span<const std::uint8_t> datagram) override;
    void OnLost(std::string_view reason) override;

    Network& network_;
    std::unique_ptr<ClientLine> line_;
    bool isReceiving_ = false;  // the line is being polled and must not be destroyed
    std::string reason_;
    std::chrono::nanoseconds lastWord_;
    std::chrono::nanoseconds lastSent_;
    std::chrono::nanoseconds lastLook_;
    Lockstep::BitStream stream_;
};

}  // namespace Varnis::Rooms
