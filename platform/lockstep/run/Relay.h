#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <vector>

#include "platform/lockstep/run/RecycledQueue.h"
#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// A room inside the process: all clients that connect to it play one match. A tick is confirmed as soon as
// all playing clients have sent inputs for it. Otherwise it is confirmed 100 milliseconds after its time,
// without the inputs that are late. A client that has been late for longer is not waited for. When all are,
// the match stands still.
//
// A client that is cut off can come back, and goes on from the frame that it had. The match ends when the
// last player leaves and nobody waits for a frame of the owner, or when nobody has played for over a minute.
//
// The relay believes the name that a client gives, so whoever lets others connect checks their names first. A
// client with a known name gets the same players again, and replaces the older connection of that name.
class Relay {
public:
    Relay();
    ~Relay();
    Relay(const Relay&) = delete;
    Relay& operator=(const Relay&) = delete;

    // Makes the connection of one client. It must not outlive the relay.
    std::unique_ptr<Transport> Connect();

    // Lets time pass. Without this call, a tick is confirmed as soon as all inputs are there, which is right
    // for a single client. After the first call, ticks keep to this clock.
    void Update(std::chrono::nanoseconds elapsed);

    // Whether there is a match. There still is one while nobody plays but somebody may come back.
    bool HasMatch() const noexcept { return hasMatch_; }

    // A recent frame of the match.
    struct Snapshot {
        int Tick = 0;
        std::vector<std::uint8_t> Bytes;
    };
    // For an owner who computes the match himself. Asked as long as a client waits that comes late; null
    // means that there is none yet. Without this, only those can come late who still have a frame.
    std::function<std::shared_ptr<const Snapshot>()> FindSnapshot;

private:
    class Connection;
    struct Client;
    // A client that plays, has left, or may come back.
    struct Place {
        std::string Id;
        std::uint32_t Players = 0;
        bool IsCutOff = false;
    };

    void Join(Client& client, std::string_view id, int players, const StartData& start);
    void Leave(Client& client, bool isCutOff);
    void Close(Client& client, std::string reason);
    void BeginMatch(const StartData& start);
    // Called when nobody is left who may go on with the match.
    void EndMatch();
    // Whether all ticks after `tick` are still kept.
    bool HasAllSince(int tick) const noexcept;
    // Lets a client go on from the frame of its Start, with all ticks since then.
    void GoOn(Client& client);
    // When the tick is due, counted from the start of the match.
    std::chrono::nanoseconds TimeOf(int tick) const noexcept;
    bool IsWaitedFor(const Client& client) const noexcept;
    bool IsAnybodyThere() const noexcept;
    bool IsPlayed() const noexcept;
    // Called when inputs for `tick` arrive. After a standstill, moves the time on to that tick, but by no
    // more than the match stood still.
    void CatchUp(int tick);
    void ConfirmWhatIsComplete();
    void Confirm();
    // Lets those who wait begin, if FindSnapshot has a frame for them.
    void GiveSnapshots();

    std::vector<std::unique_ptr<Client>> clients_;
    StartData start_;
    int next_ = 1;
    std::chrono::nanoseconds time_{0};
    bool hasClock_ = false;
    bool hasMatch_ = false;
    std::chrono::nanoseconds stoodStill_{0};  // how long the match has waited for inputs
    std::chrono::nanoseconds deserted_{0};    // how long nobody has played
    RecycledQueue<ConfirmedTick> newest_;     // for clients that come late, or back
    std::vector<Place> places_;
    std::uint32_t connected_ = 0;
    std::uint32_t disconnected_ = 0;
    std::vector<PlayerData> data_;
    std::vector<PlayerCommand> commands_;
    ConfirmedTick tick_;
};

}  // namespace Lockstep
