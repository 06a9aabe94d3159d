#include <gtest/gtest.h>
#include <map>
#include <random>

#include "framework/rooms/server/TickDelivery.h"
#include "framework/rooms/wire/Line.h"

namespace Varnis::Rooms::Testing {
namespace {

using std::chrono::milliseconds;

struct Quality {
    int LostPercent = 0;
    int Delay = 0;
};

// One direction of a line, on simulated time. All times are in milliseconds.
template <class Packet>
struct Way {
    Quality Now;
    std::multimap<int, Packet> Packets;  // by the time at which they arrive

    void Send(const Packet& packet, int now, std::mt19937& random) {
        if (static_cast<int>(random() % 100) >= Now.LostPercent)
            Packets.emplace(now + Now.Delay + static_cast<int>(random() % 10), packet);
    }
    std::vector<Packet> TakeDue(int now) {
        std::vector<Packet> due;
        for (; !Packets.empty() && Packets.begin()->first <= now; Packets.erase(Packets.begin()))
            due.push_back(Packets.begin()->second);
        return due;
    }
};

struct Answer {
    int Received = 0;
    Arrivals Arrived;
};

// A match that goes on at the server, and a client that gets its ticks.
class Match {
public:
    explicit Match(unsigned seed) : Random(seed) {}

    void Pass(int time) {
        for (const int end = now_ + time; now_ < end; now_ += 10) {
            if (now_ % 30 == 0 && !StandsStill) delivery_.Add(++Newest);
            for (const Answer& answer : Up.TakeDue(now_))
                delivery_.OnAnswer(answer.Received, answer.Arrived, milliseconds(now_));
            for (const auto& datagram : delivery_.Next(milliseconds(now_), milliseconds(30), sent_,
                                                       [](int, bool isFirst) { return isFirst ? 300 : 100; }))
                Down.Send(datagram, now_, Random);
            for (const auto& datagram : Down.TakeDue(now_)) {
                for (int tick = datagram.First; tick <= datagram.Last; ++tick) ticks_.insert(tick);
                for (; ticks_.contains(client_.Received + 1); lastNews_ = now_) ++client_.Received;
                client_.Arrived.Add(datagram.Number);
            }
            Pauses += now_ - lastNews_ == 200;
            IsOut |= delivery_.IsStuck(milliseconds(now_), Patience);
            if (now_ % 50 == 0) Up.Send(client_, now_, Random);
        }
    }
    int Received() const { return client_.Received; }

    std::mt19937 Random;
    Way<TickDelivery::Datagram> Down;
    Way<Answer> Up;
    bool StandsStill = false;
    int Newest = 0;
    int Pauses = 0;      // how often the client had no new tick for 200 ms
    bool IsOut = false;  // had to leave

private:
    TickDelivery delivery_;
    Answer client_;
    std::set<int> ticks_;  // that the client has
    std::size_t sent_ = 0;
    int now_ = 10;
    int lastNews_ = 0;
};

// Each seed is a history of a line. Three times, each way loses some, most or all datagrams for some seconds,
// or is late, and one is good again before the other. The match may stand still meanwhile: then no later tick
// tells that the last ones got lost.
TEST(TickDelivery, BringsAllSoonAfterAnyTrouble) {
    for (unsigned seed = 0; seed < 40; ++seed) {
        Match match(seed);
        const auto any = [&](int from, int to) {
            return from + static_cast<int>(match.Random() % static_cast<unsigned>(to - from + 1));
        };
        const Quality good{0, any(5, 60)};
        const auto bad = [&] {
            return Quality{std::clamp(any(-50, 150), 0, 100), good.Delay + std::max(any(-600, 400), 0)};
        };
        match.Down.Now = match.Up.Now = good;
        for (int trouble = 0; trouble < 3; ++trouble) {
            match.StandsStill = false;
            match.Pass(any(500, 3000));
            match.Down.Now = bad();
            match.Up.Now = bad();
            match.Pass(any(0, 3000));
            match.StandsStill = any(0, 1) != 0;
            match.Pass(any(300, 3000));
            (any(0, 1) != 0 ? match.Down.Now : match.Up.Now) = good;
            match.Pass(any(0, 900));
            match.Down.Now = match.Up.Now = good;
            const int last = match.Newest;
            match.Pass(1500);
            ASSERT_GE(match.Received(), last) << "seed " << seed << ", trouble " << trouble;
        }
    }
}

TEST(TickDelivery, LetsNobodyLeaveBecauseOfTenBadSeconds) {
    for (unsigned seed = 0; seed < 60; ++seed) {
        Match match(seed);
        match.Down.Now = match.Up.Now = {0, seed % 2 == 0 ? 20 : 150};
        match.Pass(3'000);
        match.Down.Now.LostPercent = 85;
        match.Pass(10'000);
        match.Down.Now.LostPercent = 0;
        match.Pass(2'000);
        EXPECT_FALSE(match.IsOut) << "seed " << seed;
    }
}

TEST(TickDelivery, ForgetsMinutesOfABadLine) {
    Match match(1);
    match.Down.Now = {80, 100};
    match.Up.Now = {0, 100};
    match.Pass(180'000);
    match.Down.Now.LostPercent = 0;
    match.Pass(20'000);
    EXPECT_LT(match.Newest - match.Received(), 10);
}

// Who is far away and loses some datagrams needs each tick more than once. A line that counts as full gets it
// only once.
TEST(TickDelivery, TakesNoBadLineForAFullOne) {
    const struct {
        const char* Name;
        Quality First, Then;
    } cases[] = {
        {"loses many", {12, 100}, {12, 100}},
        {"becomes longer", {3, 20}, {3, 100}},
        {"becomes much longer", {3, 20}, {3, 150}},
        {"becomes very long", {3, 20}, {3, 300}},
    };
    for (const auto& [name, first, then] : cases) {
        Match match(1);
        match.Down.Now = match.Up.Now = first;
        match.Pass(5'000);
        match.Down.Now = match.Up.Now = then;
        match.Pass(60'000);
        EXPECT_LT(match.Pauses, 10) << name;
    }
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
