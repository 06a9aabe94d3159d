#pragma once

#include <chrono>
#include <memory>

#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// A room inside the process: all clients that connect to it play one match. A tick is confirmed as soon as
// everybody who plays has sent inputs for it, and otherwise when its time is up, without those who are late.
class Relay {
public:
    Relay();
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    // One for each client. It must not outlive the relay.
    std::unique_ptr<Transport> Connect();

    // Lets time pass for those who are late. A match of a single client needs none.
    void Update(std::chrono::nanoseconds elapsed);

private:
    class Connection;
    struct Client;

    void Join(Client& client, std::string_view id, int players, const StartData& start);
    void Leave(Client& client);
    void ConfirmWhatIsComplete();
    void Confirm();
    // Who plays, in turn; null when nobody does.
    const Client* NextPlaying(const Client* last) const noexcept;

    std::vector<std::unique_ptr<Client>> clients_;
    StartData start_;
    int next_ = 1;
    std::chrono::nanoseconds time_{0};
    std::vector<std::pair<std::string, std::uint32_t>> players_;  // also of those who left and may come back
    std::uint32_t connected_ = 0;
    std::uint32_t disconnected_ = 0;
    std::vector<PlayerData> data_;
    std::vector<PlayerCommand> commands_;
    ConfirmedTick tick_;
};

}  // namespace Lockstep
