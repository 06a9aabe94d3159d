#pragma once

#include <array>
#include <chrono>
#include <map>
#include <memory>
#include <string>

#include "framework/rooms/client/ServerLink.h"
#include "framework/rooms/wire/Ticks.h"
#include "platform/lockstep/run/RecycledQueue.h"

namespace Varnis::Rooms {

// Carries the match of a room, for a single run. Made by RoomClient::Match.
//
// Each datagram repeats the inputs that the server does not have yet, and names the datagrams with ticks that
// have arrived, so that the server sends only lost ones again.
class MatchTransport final : public Lockstep::Transport {
public:
    explicit MatchTransport(std::shared_ptr<ServerLink> link) : link_(std::move(link)) {}
    ~MatchTransport() override { Leave(); }

    void Join(std::string_view client, int players, const Lockstep::StartData& start) override;
    void SendInputs(int tick, std::span<const Lockstep::PlayerInput> inputs) override;
    void SendPlayerData(const Lockstep::PlayerData& data) override;
    void SendCommand(const Lockstep::PlayerCommand& command) override;
    void Leave() override;
    void Poll(Lockstep::TransportListener& listener) override;

    // Called by the connection:
    void OnMessage(ToClient kind, std::span<const std::uint8_t> message);
    void OnDatagram(std::span<const std::uint8_t> datagram);
    void End(std::string_view reason);
    // Tells the server which ticks have arrived, if no inputs were sent lately. Datagrams with inputs tell
    // it, too.
    void Acknowledge();

private:
    // In ticks: as many as the server keeps. What belongs to a later one would be lost, since it is sent only
    // once.
    static constexpr int kKept = Lockstep::SecondsKept * Lockstep::MostTicksPerSecond;

    struct SentInputs {
        int Tick = 0;
        Inputs Of;
    };
    struct ReceivedTick {
        Lockstep::ConfirmedTick Tick;
        bool WantsContent = false;
    };

    bool IsActive() const { return link_ && link_->Match == this; }
    template <class Content>
    void Send(ToServer kind, Content content) {
        if (IsActive()) link_->Send(kind, OfMatch<Content>{number_, std::move(content)});
    }
    void SendDatagram();
    ReceivedTick& At(int tick) { return ticks_[static_cast<std::size_t>(tick) % kKept]; }
    bool Has(int tick) { return At(tick).Tick.Number == tick; }
    void TakeTick(const Lockstep::ConfirmedTick& tick, TickRest rest);

    std::shared_ptr<ServerLink> link_;
    std::uint8_t number_ = 0;
    std::string reason_;

    std::unique_ptr<MatchStarted> start_;  // until the run has been told
    bool hasStarted_ = false;
    std::vector<ReceivedTick> ticks_;
    std::map<int, std::vector<std::uint8_t>> contents_;  // that arrived before their ticks
    int next_ = 0;                                       // the next tick for the run
    int received_ = 0;                                   // all ticks up to this one have arrived
    Arrivals arrivals_;
    Lockstep::InputArrival arrival_;  // news for the run
    int lastArrival_ = 0;
    std::vector<Lockstep::ClientChecksum> checksums_;

    Lockstep::RecycledQueue<SentInputs> unheard_;
    int lastTick_ = 0;  // the last one for which inputs were sent
    std::chrono::nanoseconds lastDatagram_{0};
    Lockstep::BitStream stream_;
    Lockstep::ConfirmedTick read_;
    Inputs before_;
};

}  // namespace Varnis::Rooms
