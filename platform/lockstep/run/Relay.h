#pragma once

#include <chrono>
#include <memory>

#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// A room inside the process: all clients that connect to it play one match. A tick is confirmed as soon as
// everybody who plays has sent inputs for it, and otherwise when its time is up, without those who are late.
// Nobody waits for whoever has been late for longer. When nobody is there, the match stands still.
//
// Whoever is cut off can come back for ten seconds after the last one, and goes on from the frame that he
// had. Until then the match is not over. It is when the last one leaves.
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

    // Whether somebody is in a match, or may come back to it.
    bool HasMatch() const noexcept { return hasMatch_; }

private:
    class Connection;
    struct Client;
    // Of somebody who plays, has left, or may come back.
    struct Place {
        std::string Id;
        std::uint32_t Players = 0;
        bool IsCutOff = false;
    };

    void Join(Client& client, std::string_view id, int players, const StartData& start);
    void Leave(Client& client, bool isCutOff);
    void Close(Client& client, std::string reason);
    void BeginMatch(const StartData& start);
    // When nobody is left who may go on with it.
    void EndMatch();
    // Whether all ticks behind this one are still known.
    bool HasAllSince(int tick) const noexcept;
    // When this tick is due.
    std::chrono::nanoseconds TimeOf(int tick) const noexcept;
    bool IsWaitedFor(const Client& client) const noexcept;
    bool IsAnybodyThere() const noexcept;
    bool IsPlayed() const noexcept;
    // Inputs for this tick have come. What all have sent during a silence counts at once.
    void CatchUp(int tick);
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
    bool hasMatch_ = false;
    std::chrono::nanoseconds stoodStill_{0};  // since somebody was there
    std::chrono::nanoseconds deserted_{0};    // since somebody played
    RecycledQueue<ConfirmedTick> newest_;     // for those who come late, or back
    std::vector<Place> places_;
    std::uint32_t connected_ = 0;
    std::uint32_t disconnected_ = 0;
    std::vector<PlayerData> data_;
    std::vector<PlayerCommand> commands_;
    ConfirmedTick tick_;
};

}  // namespace Lockstep
