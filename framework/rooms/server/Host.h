#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/log/Logger.h"
#include "framework/rooms/server/Room.h"

namespace Varnis::Rooms {

// Who wants to enter a room, and what proves it.
struct Entry {
    std::string Room;
    std::string Nickname;
    std::string Token;
};
// Whom the owner of a server lets in.
struct Admission {
    std::int32_t Id = 0;   // by which the match knows this player, and gives the same place again
    bool LooksOn = false;  // does not belong to the match
    // So many belong to it. It begins when they are there, and soon in any case.
    int Players = 1;
    bool Opens = false;  // makes the room that is not there, whoever was to do so
};

struct HostSettings {
    // Asked about everybody who enters a room. It answers at once or later, with nothing to refuse; through a
    // RoomServer from any thread. Without an owner, everybody is who the nickname says.
    std::function<void(const Entry& entry, std::function<void(std::optional<Admission>)> answer)> Owner;
    // Asked for the referee of each match that is about to begin in a room; null when there is none to be
    // played. It answers as Owner does. Without this, whoever comes first says what is played.
    std::function<void(const std::string& room, std::function<void(std::shared_ptr<Referee>)> answer)>
        FindReferee = nullptr;
    // Hears who computes another match than most others in his room, through a RoomServer on its thread.
    std::function<void(const std::string& room, std::int32_t id)> OnAstray = nullptr;
    // The version of the game and of its data that all have to have who play here, as StartData names them.
    // 0 for those of whoever begins a match.
    std::uint64_t Schema = 0;
    std::uint64_t Data = 0;
};

// A server of rooms without its network: RoomServer and LocalRooms give it lines and time. Rooms are found by
// their names. When the last client has left one, nothing of it stays. It waits for those who were cut off
// from their match: they have ten seconds to come back.
//
// Whoever goes beyond a limit, or sends what cannot be read, loses the connection, and nobody else notices.
class Host {
public:
    explicit Host(HostSettings settings);
    ~Host();

    // A client has connected. The guest belongs to whoever keeps its line, and to the host until it is gone.
    std::shared_ptr<Guest> Enter(std::unique_ptr<Line> line);
    void OnMessage(Guest& guest, std::span<const std::uint8_t> message);
    void OnDatagram(Guest& guest, std::span<const std::uint8_t> datagram);
    void OnLost(Guest& guest);

    // The time of what arrives next. Never goes back.
    void SetTime(std::chrono::nanoseconds now) noexcept;
    // Sends the ticks that are complete. Call it behind what has arrived.
    void Deliver();
    // Lets time pass for those who are late or silent. Call it every few milliseconds.
    void Update();

    std::size_t RoomCount() const noexcept { return rooms_.size(); }
    std::size_t GuestCount() const noexcept { return guests_.size(); }

private:
    void CountMessage(Guest& guest, ToServer kind) const;
    void Handle(Guest& guest, ToServer kind, Lockstep::BitStream& stream);
    void HandleMatch(Guest& guest, ToServer kind, Lockstep::BitStream& stream);
    // Empty for whoever may join.
    std::string_view WhyNotInMatch(const Guest& guest, const Lockstep::StartData& start) const;
    void AskOwner(Guest& guest, const RoomRequest& request, bool creates);
    void Admit(Guest& guest, const RoomRequest& request, bool creates,
               const std::optional<Admission>& admission);
    void EnterRoom(Guest& guest, std::shared_ptr<Room> room);
    void LeaveRoom(Guest& guest);
    void SetProperty(Guest& guest, PropertyChange change);
    void Refuse(Guest& guest, RoomError error);
    void List(const std::shared_ptr<Room>& room);
    // Ends the connections of those with a fault.
    void Sweep();

    const HostSettings settings_;
    const Ref<Log::Logger> log_;
    std::chrono::nanoseconds clock_{0};
    std::chrono::nanoseconds now_{0};  // without what this process has slept
    std::chrono::nanoseconds lastLook_{0};
    std::vector<std::shared_ptr<Guest>> guests_;
    std::deque<std::weak_ptr<Guest>> newest_;  // the last that have come
    std::map<std::string, std::shared_ptr<Room>, std::less<>> rooms_;
    std::vector<std::shared_ptr<Room>> listed_;
    Inputs inputs_;
    Inputs before_;
};

}  // namespace Varnis::Rooms
