#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/rooms/server/Guest.h"
#include "framework/rooms/server/Referee.h"
#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Relay.h"

namespace Varnis::Rooms {

// A room with its members and the match that they play.
class Room {
public:
    // `expected` players belong to the match.
    Room(std::string name, int maxPlayers, int expected, Rooms::Properties properties,
         std::chrono::nanoseconds now)
        : Name(std::move(name)),
          MaxPlayers(maxPlayers),
          Shared(std::move(properties)),
          expected_(expected),
          time_(now) {}

    const std::string Name;
    const int MaxPlayers;
    Properties Shared;
    std::vector<Guest*> Members;

    int PlayerCount() const noexcept;
    int TicksPerSecond() const noexcept { return ticksPerSecond_; }
    // Tells everybody but `except`.
    template <class Content>
    void Tell(ToClient kind, Content content, const Guest* except = nullptr) {
        for (Guest* const member : Members)
            if (member != except) member->Send(kind, content);
    }

    // See Relay.
    void HearOfAstray(std::function<void(std::string_view id)> call) { relay_.OnAstray = std::move(call); }
    // Called when a match can begin, which it does by BeginMatch. Without this, it begins with what the first
    // player wants.
    std::function<void()> CallReferee;
    // For those who wait. Null when there is nothing to be played.
    void BeginMatch(std::shared_ptr<Rooms::Referee> referee);
    // Also while all who play it are cut off, and may come back.
    bool HasMatch() const noexcept { return relay_.HasMatch(); }
    void JoinMatch(Guest& guest, std::uint8_t number, const Rooms::JoinMatch& join);
    // He is cut off, unless he has left by himself.
    void LeaveMatch(Guest& guest);
    // See Referee::Correct.
    bool Correct(const Guest& guest, Lockstep::PlayerData& data) const {
        return !referee_ || referee_->Correct(guest.Id, data);
    }

    // Brings the clock of the match to `now`.
    void Advance(std::chrono::nanoseconds now);
    // Keeps a confirmed tick for all who have not received it.
    void Keep(const Lockstep::ConfirmedTick& tick);
    // Sends what is new.
    void Deliver(std::chrono::nanoseconds now);

    bool IsListed = false;  // among those that have something to deliver

private:
    struct KeptTick {
        int Number = 0;
        std::vector<std::uint8_t> Whole;      // for the first one in a datagram
        std::vector<std::uint8_t> Following;  // for one behind the tick before
        std::vector<std::uint8_t> Content;    // what goes apart
    };

    const KeptTick& At(int tick) const { return ticks_[static_cast<std::size_t>(tick - ticks_[0].Number)]; }
    // When all players are there, or have had their time to come.
    void BeginInTime();
    void Enter(Guest& guest, const Rooms::JoinMatch& join);
    void SendTicks(Guest& guest, std::chrono::nanoseconds now);
    // As many as fit from `first` on.
    int SendFrom(Guest& guest, int first);

    const int expected_;
    std::chrono::nanoseconds time_;
    std::chrono::nanoseconds firstCame_{0};  // of those who wait for the match
    Lockstep::Relay relay_;
    std::shared_ptr<Rooms::Referee> referee_;
    bool callsReferee_ = false;
    Lockstep::RecycledQueue<KeptTick> ticks_;
    int ticksPerSecond_ = 30;
    Inputs before_;
    Lockstep::BitStream stream_;
    std::vector<std::uint8_t> datagram_;
};

}  // namespace Varnis::Rooms
