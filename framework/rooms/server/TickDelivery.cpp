#include "framework/rooms/server/TickDelivery.h"

#include <algorithm>
#include <utility>

#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms {

using std::chrono::nanoseconds;

namespace {

// In a race, nobody notices a delay that is shorter. So no datagram counts as lost earlier, and a line is
// full only when they wait before it for longer.
constexpr std::chrono::milliseconds kNoticed{100};
// Answers that take so much longer at once come over another way, as when a phone has changed its network.
// Before a full line, they get slower little by little. For a line that varies or is long, it has to be more.
constexpr std::chrono::milliseconds kDetour{75};
// A client that was silent for so long was cut off, and all that is overdue got lost.
constexpr std::chrono::milliseconds kSilence{200};
// A client that has had no new tick for so long gets the oldest one again and again, without waiting for an
// answer. Otherwise, after some more of these seconds, it would have to leave the match.
constexpr std::chrono::seconds kStuck{3};
// A line that loses more than this share is full, too. Bad ones lose less.
constexpr double kMuchLost = 0.25;
// What got lost comes late when it is sent again. So each datagram repeats the tick before its own for ten
// seconds after a loss, and two where many are lost or a round trip takes long.
constexpr double kSomeLost = 0.001, kManyLost = 0.02;
// Whoever lacks more ticks catches up, and no datagram repeats any.
constexpr std::size_t kFewTicks = 3;
// How long it is remembered what a line bears, and that it was full. It would soon be full again if datagrams
// repeated ticks.
constexpr std::chrono::seconds kRemembered{10};
constexpr std::chrono::seconds kFullRemembered{60};
// So many datagrams may be under way over any line.
constexpr int kLeastOnWay = 4;
// Datagrams go out one by one, or four at once after a pause. Otherwise a client that joins again and again
// could fill the server's line.
constexpr std::chrono::milliseconds kBetweenSends{2};
// How many datagrams a client may lose more than reach it, as in two long cuts. One that loses more gets the
// next one when the last has arrived, or after a pause. Otherwise it could have the same ticks sent all the
// time.
constexpr int kMostLost = 600;
// lost_ grows no further. Otherwise, whoever had a bad line for minutes would still be behind long after it
// is good again.
constexpr int kMostDebt = kMostLost + 30;
// In bytes of ticks. Who comes back to a race of 32 after the longest cut needs as many. Whoever gets more
// within ten seconds gets one datagram in each tick. Otherwise a client could join with an old frame all the
// time.
constexpr std::size_t kMostSent = 600 << 10;

}  // namespace

void TickDelivery::Begin(int tick) {
    newest_ = received_ = tick;
    lost_ += static_cast<int>(onWay_.size());  // joining once more counts as a loss, too
    onWay_.clear();
    waiting_.clear();
    lastAnswer_ = lastNews_ = nanoseconds(0);
}

void TickDelivery::Add(int tick) {
    newest_ = tick;
    waiting_.push_back(tick);
}

void TickDelivery::OnAnswer(int received, const Arrivals& arrivals, nanoseconds now) {
    const bool wasCutOff = now - std::exchange(lastAnswer_, now) > kSilence;
    const nanoseconds overdue = std::max<nanoseconds>(roundTrip_ + 4 * spread_, kNoticed);
    if (received > received_) lastNews_ = now;
    received_ = std::max(received_, received);
    const bool isStuck = IsStuck(now, kStuck);
    // When a match stands still since all that was sent last got lost, no later datagram ever arrives.
    const bool isLast = wasCutOff || (!onWay_.empty() && now - onWay_.back().Time >= overdue);
    Datagram newest;
    const std::size_t waiting = waiting_.size();
    std::erase_if(onWay_, [&](const Datagram& sent) {
        if (arrivals.Has(sent.Number)) {
            newest = sent;
            ++arrived_;
            lost_ = std::max(lost_ - 1, 0);
            lostShare_ -= lostShare_ / 256;
            return true;
        }
        // Others have brought its ticks, and this answer does not tell whether it got lost.
        if (sent.Last <= received_ && !arrivals.Knows(sent.Number)) return true;
        const bool isUrgent = isStuck && sent.First <= received_ + 1 && now - sent.Time >= kNoticed;
        if (!isUrgent && (now - sent.Time < overdue || (sent.Number > arrivals.Newest && !isLast)))
            return false;
        for (int tick = sent.First; tick <= sent.Last; ++tick) waiting_.push_back(tick);
        ++lost_;
        if (!wasCutOff) lostShare_ += (1 - lostShare_) / 256;
        return true;
    });
    lost_ = std::min(lost_, kMostDebt);
    if (waiting_.size() != waiting) {
        std::ranges::sort(waiting_);
        waiting_.erase(std::ranges::unique(waiting_).begin(), waiting_.end());
    }
    std::erase_if(waiting_, [&](int tick) { return tick <= received_; });
    // An answer that was held up tells nothing about the line.
    if (newest.Number != 0 && !wasCutOff) Measure(newest, now);
}

void TickDelivery::Measure(const Datagram& arrived, nanoseconds now) {
    const nanoseconds trip = std::max<nanoseconds>(now - arrived.Time, std::chrono::milliseconds(1));
    const bool isDetour = trip > lastTrip_ + std::max<nanoseconds>({4 * spread_, lastTrip_ / 4, kDetour});
    roundTrip_ += (trip - roundTrip_) / 8;
    spread_ += (std::chrono::abs(trip - std::exchange(lastTrip_, trip)) - spread_) / 8;
    const auto perSecond = static_cast<int>((arrived_ - arrived.Arrived) * std::chrono::seconds(1) / trip);
    const bool isOver = now >= bestUntil_;
    if (isOver) bestUntil_ = now + kRemembered;
    shortest_ = isOver || isDetour ? trip : std::min(shortest_, trip);
    perSecond_ = isOver ? perSecond : std::max(perSecond_, perSecond);
    if (roundTrip_ > shortest_ + 4 * spread_ + kNoticed || lostShare_ > kMuchLost)
        fullUntil_ = now + kFullRemembered;
}

std::span<const TickDelivery::Datagram> TickDelivery::Next(nanoseconds now, nanoseconds tickLength,
                                                           std::size_t& sent, const Size& sizeOf) {
    if (received_ == newest_ || lastNews_ == nanoseconds(0)) lastNews_ = now;
    // Over a new connection, no datagram reaches a client before the client has sent one.
    if (lastAnswer_ == nanoseconds(0)) return {};
    const bool isFull = now < fullUntil_;
    // So many datagrams pass the line within one round trip.
    const auto borne = static_cast<int>(perSecond_ * (shortest_ + 4 * spread_) / std::chrono::seconds(1));
    const int most = lost_ > kMostLost ? 1 : std::max(isFull ? borne * 5 / 4 : borne * 2, kLeastOnWay);
    // However many are under way, one goes out in each tick, or ten a second over a full line. Otherwise, if
    // all were lost, nothing would go out until the last of them is overdue.
    const nanoseconds longestPause = isFull ? kNoticed : tickLength;
    const std::size_t before = onWay_.size();
    while (!waiting_.empty() && now >= nextFrom_ &&
           (std::ssize(onWay_) < most || now >= onWay_.back().Time + longestPause)) {
        const int first = waiting_.front();
        int repeated = 0;
        if (!isFull && waiting_.size() <= kFewTicks)
            repeated = shortest_ > kNoticed || lostShare_ > kManyLost ? 2 : lostShare_ > kSomeLost ? 1 : 0;
        std::size_t size = Fill(std::max(first - repeated, received_ + 1), now, sizeOf);
        // There may be room for the repeated ones only.
        if (onWay_.back().Last < first) size = Fill(first, now, sizeOf);
        std::erase_if(waiting_, [&](int tick) { return tick <= onWay_.back().Last; });
        sent += size;
        nextFrom_ = sent > kMostSent ? now + tickLength
                                     : std::max(nextFrom_, now - 3 * kBetweenSends) + kBetweenSends;
    }
    return std::span(onWay_).subspan(before);
}

std::size_t TickDelivery::Fill(int first, nanoseconds now, const Size& sizeOf) {
    int last = first;
    std::size_t size = sizeOf(first, true);
    const auto isWanted = [&](int tick) {
        return tick <= waiting_.front() || std::ranges::binary_search(waiting_, tick);
    };
    while (last - first < 254 && isWanted(last + 1) && size + sizeOf(last + 1, false) <= UsualDatagram)
        size += sizeOf(++last, false);
    onWay_.push_back({++lastNumber_, first, last, arrived_, now});
    return size;
}

}  // namespace Varnis::Rooms
