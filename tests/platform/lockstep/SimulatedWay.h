#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <random>

#include "platform/lockstep/run/Transport.h"

namespace Lockstep::Testing {

using Milliseconds = std::chrono::milliseconds;

// How a connection treats datagrams, in each direction. Times are simulated.
struct WayQuality {
    Milliseconds Delay{0};
    Milliseconds Jitter{0};  // each delay is up to this much shorter or longer
    int LostPercent = 0;
};

// The network between a client and its room. Every datagram repeats all messages that have not arrived, so
// the messages of a lost datagram come with the next one.
class SimulatedWay : public Transport, private TransportListener {
public:
    SimulatedWay(std::unique_ptr<Transport> room, WayQuality quality, unsigned seed)
        : room_(std::move(room)), quality_(quality), random_(seed) {}

    // Lets a millisecond pass, and delivers what the client has sent.
    void Step() {
        ++now_;
        up_.Deliver(now_);
        const std::size_t before = down_.Messages.size();
        room_->Poll(*this);
        if (down_.Messages.size() != before) Send(down_);
    }
    // While true, all new datagrams are lost.
    bool IsCut = false;
    // Called for each tick as it arrives.
    std::function<void(const ConfirmedTick&)> Heard = [](const ConfirmedTick&) {};

    void Join(std::string_view client, int players, const StartData& start) override {
        Post([this, client = std::string(client), players, start] { room_->Join(client, players, start); });
    }
    void SendInputs(int tick, std::span<const PlayerInput> inputs) override {
        Post([this, tick, inputs = std::vector(inputs.begin(), inputs.end())] {
            room_->SendInputs(tick, inputs);
        });
    }
    void SendPlayerData(const PlayerData& data) override {
        Post([this, data] { room_->SendPlayerData(data); });
    }
    void SendCommand(const PlayerCommand& command) override {
        Post([this, command] { room_->SendCommand(command); });
    }
    void Leave() override { room_->Leave(); }
    void Poll(TransportListener& listener) override {
        listener_ = &listener;
        down_.Deliver(now_);
    }

private:
    struct Direction {
        std::deque<std::function<void()>> Messages;  // those that have not arrived yet
        std::size_t Arrived = 0;
        struct Datagram {
            int Time;
            std::size_t Last;  // the number of the last message in it
        };
        std::vector<Datagram> Datagrams;

        void Deliver(int now) {
            std::size_t last = Arrived;
            std::erase_if(Datagrams, [&](const Datagram& datagram) {
                if (datagram.Time > now) return false;
                last = std::max(last, datagram.Last);
                return true;
            });
            for (; Arrived < last; ++Arrived) {
                const std::function<void()> message = std::move(Messages.front());
                Messages.pop_front();
                message();
            }
        }
    };

    void Post(std::function<void()> message) {
        up_.Messages.push_back(std::move(message));
        Send(up_);
    }
    void Send(Direction& direction) {
        const int jitter = static_cast<int>(quality_.Jitter.count());
        const int delay = static_cast<int>(quality_.Delay.count()) - jitter +
                          static_cast<int>(random_() % (2 * static_cast<unsigned>(jitter) + 1));
        if (static_cast<int>(random_() % 100) < quality_.LostPercent || IsCut) return;
        direction.Datagrams.push_back({now_ + delay, direction.Arrived + direction.Messages.size()});
    }

    void OnStarted(std::uint32_t players, const StartData& start) override {
        down_.Messages.push_back([this, players, start] { listener_->OnStarted(players, start); });
    }
    void OnTick(const ConfirmedTick& tick) override {
        down_.Messages.push_back([this, tick] {
            Heard(tick);
            listener_->OnTick(tick);
        });
    }
    void OnClosed(std::string_view reason) override {
        down_.Messages.push_back([this, reason = std::string(reason)] { listener_->OnClosed(reason); });
    }

    const std::unique_ptr<Transport> room_;
    const WayQuality quality_;
    std::mt19937 random_;
    int now_ = 0;
    Direction up_, down_;
    TransportListener* listener_ = nullptr;
};

}  // namespace Lockstep::Testing
