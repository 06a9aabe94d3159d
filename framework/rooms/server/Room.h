#pragma once

#include <chrono>
#include <functional>
#include <map>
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
    Room(std::string name, int maxPlayers, Rooms::Properties properties, std::chrono::nanoseconds now)
        : Name(std::move(name)), MaxPlayers(maxPlayers), Shared(std::move(properties)), time_(now) {}

    const std::string Name;
    const int MaxPlayers;
    Properties Shared;
    std::vector<Guest*> Members;
    // How many bytes all others have received of each player lately, by Guest::Id. This and Sent count on
    // when he comes over another connection.
    std::map<std::string, std::size_t> ForAll;
    // How many bytes of ticks each player was sent lately.
    std::map<std::string, std::size_t> Sent;

    int PlayerCount() const noexcept;
    int TicksPerSecond() const noexcept { return ticksPerSecond_; }
    // Sends a message to all members but `except`.
    template <class Content>
    void Tell(ToClient kind, Content content, const Guest* except = nullptr) {
        for (Guest* const member : Members)
            if (member != except) member->Send(kind, content);
    }

    // Called when somebody waits for a match; answer with TakeReferee. Without this function, the match
    // begins as the first player wants it.
    std::function<void()> CallReferee;
    // The referee's match begins when all who belong to it are there, or a few seconds later. Null means that
    // there is none to play.
    void TakeReferee(std::shared_ptr<Rooms::Referee> referee);
    // Also true while all players are cut off, and may still come back.
    bool HasMatch() const noexcept { return relay_.HasMatch(); }
    void JoinMatch(Guest& guest, std::uint8_t number, Rooms::JoinMatch join);
    // Unless the client has left by itself before, the player counts as cut off and may come back.
    void LeaveMatch(Guest& guest);
    // See Referee::Correct.
    bool Correct(const Guest& guest, Lockstep::PlayerData& data) const {
        return !referee_ || referee_->Correct(guest.Id, data);
    }

    // Brings the clock of the match to `now`.
    void Advance(std::chrono::nanoseconds now);
    // Keeps a confirmed tick for all clients that have not received it.
    void Keep(const Lockstep::ConfirmedTick& tick);
    // Sends what is new to each client in the match.
    void Deliver(std::chrono::nanoseconds now);

    bool IsListed = false;  // whether the host will call Deliver

private:
    struct KeptTick {
        int Number = 0;
        std::vector<std::uint8_t> Whole;      // for the first tick in a datagram
        std::vector<std::uint8_t> Following;  // for a tick that follows the one before it
        std::vector<std::uint8_t> Content;    // what goes in a message of its own
    };

    const KeptTick& At(int tick) const { return ticks_[static_cast<std::size_t>(tick - ticks_[0].Number)]; }
    // The members who wait for the match to take part. Those who only watch do not begin one.
    std::vector<Guest*> Waiting() const;
    // Begins the match when all players are there, or have had enough time to come.
    void BeginInTime();
    void BeginMatch();
    void Enter(Guest& guest, const Rooms::JoinMatch& join);
    void SendTicks(Guest& guest, const TickDelivery::Datagram& ticks);

    std::chrono::nanoseconds time_;
    std::chrono::nanoseconds waitsSince_{0};  // since then, the match waits for those who are missing
    Lockstep::Relay relay_;
    std::shared_ptr<Rooms::Referee> referee_;
    std::shared_ptr<Rooms::Referee> nextReferee_;  // of a match that has not begun
    bool callsReferee_ = false;
    Lockstep::RecycledQueue<KeptTick> ticks_;
    int ticksPerSecond_ = 30;
    Inputs before_;
    Lockstep::BitStream stream_;
    std::vector<std::uint8_t> datagram_;
};

}  // namespace Varnis::Rooms
