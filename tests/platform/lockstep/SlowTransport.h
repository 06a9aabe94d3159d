#pragma once

#include <random>

#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep::Testing {

// Passes everything on at once but the confirmed ticks: these come late, and several at a time.
class SlowTransport : public Transport, private TransportListener {
public:
    SlowTransport(std::unique_ptr<Transport> transport, unsigned seed)
        : inner_(std::move(transport)), random_(seed) {}

    void Join(std::string_view client, int players, const StartData& start) override {
        inner_->Join(client, players, start);
    }
    void SendInputs(int tick, std::span<const PlayerInput> inputs) override {
        inner_->SendInputs(tick, inputs);
    }
    void SendPlayerData(const PlayerData& data) override { inner_->SendPlayerData(data); }
    void SendCommand(const PlayerCommand& command) override { inner_->SendCommand(command); }
    void Leave() override { inner_->Leave(); }
    void Poll(TransportListener& listener) override {
        listener_ = &listener;
        inner_->Poll(*this);
        if (random_() % 8 != 0) return;
        for (; !ticks_.IsEmpty(); ticks_.Pop()) listener.OnTick(ticks_.Front());
    }

private:
    void OnStarted(std::uint32_t players, const StartData& start) override {
        listener_->OnStarted(players, start);
    }
    void OnTick(const ConfirmedTick& tick) override { ticks_.Push() = tick; }
    void OnClosed(std::string_view reason) override { listener_->OnClosed(reason); }

    std::unique_ptr<Transport> inner_;
    TransportListener* listener_ = nullptr;
    std::mt19937 random_;
    RecycledQueue<ConfirmedTick> ticks_;
};

}  // namespace Lockstep::Testing
