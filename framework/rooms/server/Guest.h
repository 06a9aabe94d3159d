#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/rooms/server/TickDelivery.h"
#include "framework/rooms/wire/Line.h"
#include "framework/rooms/wire/Messages.h"
#include "framework/rooms/wire/Ticks.h"

namespace Varnis::Rooms {

class Room;

// A client as the server knows it.
class Guest final : public Lockstep::TransportListener, public std::enable_shared_from_this<Guest> {
public:
    Guest(std::unique_ptr<Rooms::Line> line, std::chrono::nanoseconds now)
        : Line(std::move(line)), LastWord(now), SecondBegan(now) {}

    template <class Content>
    void Send(ToClient kind, Content&& content) {
        if (IsGone) return;
        Lockstep::BitStream stream;
        Line->Send(WriteMessage(stream, kind, content));
    }
    template <class Content>
    void SendOfMatch(ToClient kind, Content content) {
        Send(kind, OfMatch<Content>{Match, std::move(content)});
    }
    bool IsInMatch() const noexcept { return Transport != nullptr; }
    bool Owns(int player) const noexcept { return player < Lockstep::MaxPlayers && Players >> player & 1; }

    const std::unique_ptr<Rooms::Line> Line;
    std::chrono::nanoseconds LastWord;
    bool IsGone = false;
    std::string Fault;  // why the server will close the connection; empty if it will not
    bool HasSaidHello = false;
    // These count for a second, from SecondBegan on.
    std::chrono::nanoseconds SecondBegan;
    int MessagesInSecond = 0;
    int WritesInSecond = 0;  // of properties
    std::string Nickname;
    std::string Token;

    // Counts the requests, so that a late answer to an older one is ignored.
    int Request = 0;
    std::string WaitsFor;  // a room that does not exist yet
    std::chrono::nanoseconds WaitsUntil{0};

    // In a room:
    std::shared_ptr<Rooms::Room> Room;
    std::string Id;  // identifies this player in the room and in the match
    bool LooksOn = false;

    // Set while the player waits for the match to begin.
    std::optional<JoinMatch> Early;

    // In the match of the room:
    std::unique_ptr<Lockstep::Transport> Transport;
    std::uint8_t Match = 0;
    std::uint32_t Players = 0;
    bool HasStarted = false;
    std::string ClosedBecause;
    TickDelivery Delivery;
    int Heard = 0;                              // the inputs of the client are known up to this tick
    std::vector<std::uint8_t> WaitingCommands;  // how many, by player
    Lockstep::InputArrival Arrival;

private:
    // Called by the match, for this client.
    void OnStarted(std::uint32_t players, const Lockstep::StartData& start) override;
    void OnTick(const Lockstep::ConfirmedTick& tick) override;
    void OnClosed(std::string_view reason) override { ClosedBecause = reason; }
};

}  // namespace Varnis::Rooms
