#pragma once

#include <chrono>
#include <memory>

#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// A room inside the process: all clients that connect to it play one match. A tick is confirmed as soon as
// everybody who plays has sent inputs for it, and otherwise when its time is up, without those who are late.
// Nobody waits for whoever has been late for longer.
//
// A client is who it says, so whoever lets others in checks their names first. Under the same name one gets
// the same players again, and takes the place of the connection that had them.
class Relay {
public:
    Relay();
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    // One for each client. It must not outlive the relay.
    std::unique_ptr<Transport> Connect();

    // Lets time pass. A match of a single client needs none; in all others the ticks keep to this clock.
    void Update(std::chrono::nanoseconds elapsed);

private:
    class Connection;
    struct Client;

    void Join(Client& client, std::string_view id, int players, const StartData& start);
    void Leave(Client& client);
    void Close(Client& client, std::string reason);
    void BeginMatch(const StartData& start);
    // When this tick is due.
    std::chrono::nanoseconds TimeOf(int tick) const noexcept;
    bool IsWaitedFor(const Client& client) const noexcept;
    void ConfirmWhatIsComplete();
    void Confirm();
    void AskForSnapshots();
    // Lets a client begin that waits for a snapshot, once it is there and the others have said what they
    // think of that tick.
    void BeginFromSnapshot(Client& client);
    bool IsPatient(const Client& client) const noexcept;
    // Who plays, in turn; null when nobody does.
    const Client* NextPlaying(const Client* last) const noexcept;

    std::vector<std::unique_ptr<Client>> clients_;
    StartData start_;
    int next_ = 1;
    std::chrono::nanoseconds time_{0};
    bool hasClock_ = false;
    std::vector<ConfirmedTick> first_;  // all ticks so far, while a newcomer gets them
    std::vector<std::pair<std::string, std::uint32_t>> players_;  // also of those who left and may come back
    std::uint32_t connected_ = 0;
    std::uint32_t disconnected_ = 0;
    std::vector<PlayerData> data_;
    std::vector<PlayerCommand> commands_;
    ConfirmedTick tick_;
};

}  // namespace Lockstep
