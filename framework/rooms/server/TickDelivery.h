#pragma once

#include <chrono>
#include <cstddef>
#include <functional>
#include <span>
#include <vector>

#include "framework/rooms/wire/Ticks.h"

namespace Varnis::Rooms {

// Decides when the next datagram goes to a client in a match, and which ticks it brings, so that the client
// soon has all of them over any line. Each datagram has a number, and each answer names those that have
// arrived. This tells
//
// - how long answers take (the round trip time);
// - what got lost: a datagram that is overdue when a later one has arrived, or when the last one sent is
//   overdue, too. Only its ticks are sent again (retransmission). Who has had no new tick for seconds gets
//   the oldest one up to ten times a second;
// - how many datagrams the line has borne lately. So many may be under way, and some more, to find out
//   whether it bears them (the congestion window).
class TickDelivery {
public:
    struct Datagram {
        int Number = 0;
        int First = 0;  // its ticks
        int Last = 0;
        int Arrived = 0;  // how many had arrived when it was sent
        std::chrono::nanoseconds Time{0};
    };
    // Tells how many bytes a tick takes in a datagram. The first one counts with the datagram's head.
    using Size = std::function<std::size_t(int tick, bool isFirst)>;

    // The client has the match up to this tick, and needs all that are added from now on.
    void Begin(int tick);
    void Add(int tick);
    // The client has all ticks up to `received`.
    void OnAnswer(int received, const Arrivals& arrivals, std::chrono::nanoseconds now);
    // Returns the datagrams that have to go out now. `sent` counts what the player was sent lately, in bytes.
    std::span<const Datagram> Next(std::chrono::nanoseconds now, std::chrono::nanoseconds tickLength,
                                   std::size_t& sent, const Size& sizeOf);

    int Newest() const noexcept { return newest_; }
    // The client has all ticks up to this one.
    int Received() const noexcept { return received_; }
    // Whether the client has lacked ticks for longer than `time`, and got none.
    bool IsStuck(std::chrono::nanoseconds now, std::chrono::nanoseconds time) const noexcept {
        return received_ < newest_ && lastNews_ != std::chrono::nanoseconds(0) && now - lastNews_ > time;
    }

private:
    // Learns from the newest datagram that has arrived what the line is like.
    void Measure(const Datagram& arrived, std::chrono::nanoseconds now);
    // Adds a datagram with the ticks from `first` on that wait, as many as fit. Returns its size.
    std::size_t Fill(int first, std::chrono::nanoseconds now, const Size& sizeOf);

    int newest_ = 0;
    int received_ = 0;
    std::vector<int> waiting_;  // the ticks that have to be sent, in order: new ones, and those that got lost
    std::vector<Datagram> onWay_;
    int lastNumber_ = 0;                      // of the datagrams sent
    int arrived_ = 0;                         // how many datagrams
    int lost_ = 0;                            // how many more were lost than have arrived since
    double lostShare_ = 0;                    // of the last few hundred datagrams
    std::chrono::nanoseconds lastAnswer_{0};  // 0 until the client has the match
    // When the client last had a new tick, or all of them. 0 until the first call of Next.
    std::chrono::nanoseconds lastNews_{0};
    // These begin with the values of a usual line.
    std::chrono::nanoseconds lastTrip_ = std::chrono::milliseconds(200);   // how long the last answer took
    std::chrono::nanoseconds roundTrip_ = std::chrono::milliseconds(200);  // how long answers take lately
    std::chrono::nanoseconds spread_ = std::chrono::milliseconds(50);      // by how much they differ
    // The best of the last seconds. It is measured anew from bestUntil_ on.
    std::chrono::nanoseconds shortest_ = std::chrono::milliseconds(200);
    int perSecond_ = 30;  // how many datagrams arrived
    std::chrono::nanoseconds bestUntil_{0};
    std::chrono::nanoseconds fullUntil_{0};  // until then, the line counts as full
    std::chrono::nanoseconds nextFrom_{0};   // when the next datagram may go out
};

}  // namespace Varnis::Rooms
