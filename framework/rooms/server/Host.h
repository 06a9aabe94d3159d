#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"
#include "framework/net/Strangers.h"
#include "framework/rooms/server/Room.h"

namespace Varnis::Rooms {

// Who wants to enter which room, and the token that proves it.
struct Entry {
    std::string Room;
    std::string Nickname;
    std::string Token;
};
// What the owner of a server answers about a player who may enter.
struct Admission {
    std::int32_t Id = 0;   // identifies the player in the match; the same id gets the same place again
    bool LooksOn = false;  // only watches, and does not belong to the match
    bool Opens = false;    // creates the room if it does not exist yet, also for a client that wants to join
};

struct HostSettings {
    // Asked about every player who wants to enter a room. Calls `answer` at once or later, with an empty
    // value to refuse; for a RoomServer, on any thread. Without an Owner, each player is the one that the
    // nickname names.
    std::function<void(const Entry& entry, std::function<void(std::optional<Admission>)> answer)> Owner;
    // Asked for a referee as soon as somebody waits for a match in a room; null if there is no match to play.
    // Answers as Owner does. Without this, the first player decides what is played, nobody checks what
    // players say about themselves, and only players can come late, who still have a frame.
    std::function<void(const std::string& room, std::function<void(std::shared_ptr<Referee>)> answer)>
        FindReferee = nullptr;
    // The versions of the game and of its data that every player needs, as in StartData. 0 stands for the
    // version of the player who begins the match.
    std::uint64_t Schema = 0;
    std::uint64_t Data = 0;
};

// A server of rooms without its network: RoomServer and LocalRooms give it connections and time. Rooms are
// found by their names. A room ends when the last client has left it. If players were cut off from its match,
// it stays for them, and they have over a minute to come back.
//
// A client that exceeds a limit, or sends something that cannot be read, loses its connection. The others do
// not notice.
class Host {
public:
    explicit Host(HostSettings settings);
    ~Host();

    // Adds a client that has connected, from the network that Net::NetworkOf tells. The host holds the guest
    // until the connection is lost or closed.
    std::shared_ptr<Guest> Enter(std::unique_ptr<Line> line, const std::string& network = {});
    void OnMessage(Guest& guest, std::span<const std::uint8_t> message);
    void OnDatagram(Guest& guest, std::span<const std::uint8_t> datagram);
    void OnLost(Guest& guest);

    // Sets the time of what arrives next. It must never go back.
    void SetTime(std::chrono::nanoseconds now) noexcept;
    // Sends the ticks that are complete. Call this after passing on what has arrived.
    void Deliver();
    // Handles players who are late or silent. Call this every few milliseconds.
    void Update();

    std::size_t RoomCount() const noexcept { return rooms_.size(); }
    std::size_t GuestCount() const noexcept { return guests_.size(); }

private:
    void CountMessage(Guest& guest, ToServer kind) const;
    void Handle(Guest& guest, ToServer kind, Lockstep::BitStream& stream);
    void HandleMatch(Guest& guest, ToServer kind, Lockstep::BitStream& stream);
    // Returns an empty text if the client may join.
    std::string_view WhyNotInMatch(const Guest& guest, const Lockstep::StartData& start) const;
    void AskOwner(Guest& guest, const RoomRequest& request, bool creates);
    void Admit(Guest& guest, const RoomRequest& request, bool creates,
               const std::optional<Admission>& admission);
    void EnterRoom(Guest& guest, std::shared_ptr<Room> room);
    // With an Owner, a player waits for one room at most, over his newest connection.
    void EndWaits(const Guest& guest);
    void LeaveRoom(Guest& guest);
    void SetProperty(Guest& guest, PropertyChange change);
    void Refuse(Guest& guest, RoomError error);
    void List(const std::shared_ptr<Room>& room);
    // Closes the connections of all guests that have a Fault.
    void Sweep();

    const HostSettings settings_;
    const Ref<Log::Logger> log_;
    std::chrono::nanoseconds clock_{0};
    std::chrono::nanoseconds now_{0};  // without the time for which this process was stopped
    std::chrono::nanoseconds lastLook_{0};
    std::chrono::nanoseconds forAllSince_{0};  // when Room::ForAll began anew
    std::vector<std::shared_ptr<Guest>> guests_;
    Net::Strangers<Guest> strangers_;  // guests who have not been in a room yet
    std::map<std::string, std::shared_ptr<Room>, std::less<>> rooms_;
    std::vector<std::shared_ptr<Room>> listed_;
    Inputs inputs_;
    Inputs before_;
};

}  // namespace Varnis::Rooms
