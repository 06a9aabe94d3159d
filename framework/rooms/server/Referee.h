#pragma once

#include <string_view>

#include "platform/lockstep/run/Transport.h"

namespace Varnis::Rooms {

// Knows what is true of one match, whatever its players say. Its room calls it, on the thread of the rooms.
class Referee {
public:
    virtual ~Referee() = default;

    // What everybody begins with.
    virtual const Lockstep::StartData& Start() const = 0;
    // Puts right what the client of this player says about him and about the next round. False for what the
    // others need not hear at all.
    virtual bool Correct(std::string_view player, Lockstep::PlayerData& data) = 0;
    // Each tick once and in order, before any client gets it.
    virtual void OnTick(const Lockstep::ConfirmedTick& tick) = 0;
};

}  // namespace Varnis::Rooms
