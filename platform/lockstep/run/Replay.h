#pragma once

#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// Plays a recorded run in the place of a room: one tick for each that passes here, with the checksum that its
// frame had. Nothing that is sent has any effect.
class ReplayTransport : public Transport {
public:
    // What Runner::Recording gave.
    explicit ReplayTransport(std::shared_ptr<const std::vector<std::uint8_t>> recording);

    void Join(std::string_view, int, const StartData&) override {}
    void SendInputs(int, std::span<const PlayerInput>) override { ++due_; }
    void SendPlayerData(const PlayerData&) override {}
    void SendCommand(const PlayerCommand&) override {}
    void SendChecksum(int, std::uint64_t) override {}
    void SendSnapshot(int, std::span<const std::uint8_t>) override {}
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
