#pragma once

#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// Plays a recorded run in place of a room: each call of SendInputs brings the next recorded tick, with the
// checksum of its frame. What is sent has no effect.
class ReplayTransport : public Transport {
public:
    // Takes the bytes of Runner::Recording.
    explicit ReplayTransport(std::shared_ptr<const std::vector<std::uint8_t>> recording);

    void Join(std::string_view, int, const StartData&) override {}
    void SendInputs(int, std::span<const PlayerInput>) override { ++due_; }
    void SendPlayerData(const PlayerData&) override {}
    void SendCommand(const PlayerCommand&) override {}
    void Leave() override {}

    void Poll(TransportListener& listener) override;

private:
    const std::shared_ptr<const std::vector<std::uint8_t>> recording_;
    BitStream stream_;
    ConfirmedTick tick_;
    int due_ = 0;
    bool hasStarted_ = false;
};

}  // namespace Lockstep
