#include <gtest/gtest.h>
#include <map>
#include <random>

#include "framework/rooms/server/TickDelivery.h"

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

// Each seed is a history of a line. Three times, each way loses some, most or all datagrams for some seconds,
// or is late, and one is good again before the other. The match may stand still meanwhile: then no later tick
// tells that the last ones got lost.
TEST(TickDelivery, BringsAllSoonAfterAnyTrouble) {
    struct Answer {
        int Received = 0;
        Arrivals Arrived;
    };
    for (unsigned seed = 0; seed < 40; ++seed) {
        std::mt19937 random(seed);
        const auto any = [&](int from, int to) {
            return from + static_cast<int>(random() % static_cast<unsigned>(to - from + 1));
        };
        TickDelivery delivery;
        Way<TickDelivery::Datagram> down;
        Way<Answer> up;
        Answer client;
        std::set<int> ticks;  // that the client has
        std::size_t sent = 0;
        bool standsStill = false;
        int now = 10, newest = 0;
        const auto pass = [&](int time) {
            for (const int end = now + time; now < end; now += 10) {
                if (now % 30 == 0 && !standsStill) delivery.Add(++newest);
                for (const Answer& answer : up.TakeDue(now))
                    delivery.OnAnswer(answer.Received, answer.Arrived, milliseconds(now));
                for (const auto& datagram :
                     delivery.Next(milliseconds(now), milliseconds(30), sent,
                                   [](int, bool isFirst) { return isFirst ? 300 : 100; }))
                    down.Send(datagram, now, random);
                for (const auto& datagram : down.TakeDue(now)) {
                    for (int tick = datagram.First; tick <= datagram.Last; ++tick) ticks.insert(tick);
                    while (ticks.contains(client.Received + 1)) ++client.Received;
                    client.Arrived.Add(datagram.Number);
                }
                if (now % 50 == 0) up.Send(client, now, random);
            }
        };
        const Quality good{0, any(5, 60)};
        const auto bad = [&] {
            return Quality{std::clamp(any(-50, 150), 0, 100), good.Delay + std::max(any(-600, 400), 0)};
        };
        down.Now = up.Now = good;
        for (int trouble = 0; trouble < 3; ++trouble) {
            standsStill = false;
            pass(any(500, 3000));
            down.Now = bad();
            up.Now = bad();
            pass(any(0, 3000));
            standsStill = any(0, 1) != 0;
            pass(any(300, 3000));
            (any(0, 1) != 0 ? down.Now : up.Now) = good;
            pass(any(0, 900));
            down.Now = up.Now = good;
            const int last = newest;
            pass(1500);
            ASSERT_GE(client.Received, last) << "seed " << seed << ", trouble " << trouble;
        }
    }
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
