#pragma once

#include <memory>
#include <optional>
#include <string_view>

#include "framework/rooms/wire/Messages.h"
#include "platform/lockstep/run/Relay.h"

namespace Varnis::Rooms {

// Knows what is true in one match, whatever its players claim. The room calls it, on the thread of the
// server.
class Referee {
public:
    virtual ~Referee() = default;

    // What all clients begin with.
    virtual const Lockstep::StartData& Start() const = 0;
    // How many people belong to the match, which waits for them before it begins.
    virtual int PeopleCount() const = 0;
    // Whether this player is one of them. All others only watch.
    virtual bool Knows(std::string_view player) const = 0;
    // Corrects what the client of this player says about the player and the next round. False if the other
    // clients must not get it at all.
    virtual bool Correct(std::string_view player, Lockstep::PlayerData& data) = 0;
    // Called once for each tick, in order, before any client gets the tick.
    virtual void OnTick(const Lockstep::ConfirmedTick& tick) = 0;
    // See Relay::FindSnapshot. The bytes are packed by PackSnapshot.
    virtual std::shared_ptr<const Lockstep::Relay::Snapshot> FindSnapshot() = 0;
    // The newest checksum, once, by which clients notice that they compute another match.
    virtual std::optional<FrameChecksum> TakeChecksum() = 0;
};

}  // namespace Varnis::Rooms
