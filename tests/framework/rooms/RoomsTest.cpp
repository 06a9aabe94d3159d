#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/read.hpp>
#include <asio/write.hpp>
#include <thread>

#include "framework/net/BadWay.h"
#include "framework/rooms/server/LocalRooms.h"
#include "framework/rooms/sockets/RoomServer.h"
#include "framework/rooms/sockets/SocketNetwork.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/rooms/Judge.h"
#include "tests/framework/rooms/RoomPlayer.h"

namespace Varnis::Rooms::Testing {
namespace {

using namespace std::chrono_literals;
using Lockstep::RunMode;
using Lockstep::Testing::MatchState;

constexpr auto Tick = Lockstep::TickLength(30);

// Two clients meet in a room and play three rounds. In the second round, one of them disconnects. It returns
// after the tick `returnsAfter`, together with a spectator. `step` lets time pass and returns how much.
void PlayMatch(Network& network, std::uint16_t port, int returnsAfter,
               const std::function<std::chrono::nanoseconds()>& step) {
    Ledger ledger;
    RoomPlayer ann(network, "ann", ledger), bob(network, "bob", ledger), eve(network, "eve", ledger);
    const auto until = [&](const char* what, const std::function<bool()>& isDone) {
        for (int i = 0; i < 200000 && !isDone(); ++i) {
            const std::chrono::nanoseconds elapsed = step();
            for (RoomPlayer* const player : {&ann, &bob, &eve}) player->Update(elapsed);
        }
        ASSERT_TRUE(isDone()) << what << " " << ann.Tick() << " " << bob.Tick();
    };
    ASSERT_TRUE(ann.Connect(port, [&] { ann.Client.CreateRoom("17"); }));
    ASSERT_TRUE(bob.Connect(port, [&] { bob.Client.JoinRoom("17"); }));
    until("the room", [&] { return ann.IsInRoomWith(2) && bob.IsInRoomWith(2); });
    ann.Start();
    until("the start", [&] { return ann.Tick() > 20; });
    bob.Start();
    for (int round = 0; round < 3; ++round) {
        until("the round", [&] {
            return ann.Game && bob.Game && ann.Verified().Global->State == MatchState::None &&
                   bob.Verified().Global->State == MatchState::None;
        });
        ann.Play(round);
        bob.Play(round);
        until("the run", [&] { return ann.Verified().Global->State == MatchState::Running; });
        const int begin = ann.Tick();
        if (round == 1) {
            bob.Client.Disconnect();
            until("the end", [&] { return !bob.Ends.empty() && !bob.Runs.Default(); });
            ASSERT_TRUE(bob.Client.Reconnect());
            eve.Connect(port, [&] { eve.Client.JoinRoom("17", true); });
            until("the return", [&] { return bob.IsInRoomWith(2) && eve.IsInRoomWith(2); });
            until("the time", [&] { return ann.Tick() > returnsAfter; });
            bob.Start(RunMode::Multiplayer, round);
            eve.Start(RunMode::Spectating);
            const int asked = ann.Tick();
            until("the match", [&] { return bob.Game && eve.Game; });
            // This can only be checked if the test controls the time.
            if (returnsAfter > 0) EXPECT_LT(ann.Tick(), asked + 30);
            EXPECT_EQ(bob.Game->LocalPlayers(), std::vector{1}) << "who comes back plays on";
        }
        until("the next one", [&] { return ann.Tick() > begin + 110 && bob.Tick() > begin + 110; });
    }
    until("the last ticks", [&] { return eve.Tick() >= ann.Tick() - 30; });
    EXPECT_EQ(ann.Verified().TryGetSingleton<Lockstep::Testing::Match>()->Rounds, 2);
    EXPECT_EQ(bob.Starts, 2);
    EXPECT_EQ(eve.Starts, 1);
    EXPECT_GT(ledger.Compared, 300);
    EXPECT_EQ(ann.Lines, std::vector<std::string>{});
    EXPECT_EQ(ann.Ends, std::vector<std::string>{});
}

TEST(Rooms, ClientsInsideTheProcessPlayTheSameMatch) {
    LocalRooms rooms(Judge::ForAll());
    PlayMatch(rooms, 1, 310, [&] {
        rooms.Advance(Tick);
        return Tick;
    });
    EXPECT_EQ(rooms.Server().RoomCount(), 0u) << "nothing stays of a room";
}

// Uses real sockets and threads. Time passes three times as fast; at a higher speed, a busy machine would
// seem silent.
TEST(RoomServerThreads, ClientsPlayTheSameMatch) {
    constexpr int Speed = 3;
    RoomServer server({.Host = Judge::ForAll(), .Speed = Speed});
    SocketNetwork network(Speed);
    std::chrono::nanoseconds last = network.Now();
    PlayMatch(network, server.Port(), 0, [&] {
        std::this_thread::sleep_for(1ms);
        const std::chrono::nanoseconds now = network.Now();
        return now - std::exchange(last, now);
    });
    while (server.RoomCount() != 0) std::this_thread::sleep_for(1ms);
}

TEST(RoomServerThreads, AShortCutIsBridged) {
    RoomServer server({.Speed = 3});
    SocketNetwork network(3);
    Net::BadWay way(server.Port(), {.Delay = 5ms, .Jitter = 5ms, .Lost = 2});
    Ledger ledger;
    RoomPlayer ann(network, "ann", ledger), bob(network, "bob", ledger);
    std::chrono::nanoseconds last = network.Now();
    const auto until = [&](const std::function<bool()>& isDone) {
        while (!isDone()) {
            std::this_thread::sleep_for(1ms);
            const std::chrono::nanoseconds now = network.Now(), elapsed = now - std::exchange(last, now);
            for (RoomPlayer* const player : {&ann, &bob}) player->Update(elapsed);
        }
    };
    ann.Connect(server.Port(), [&] { ann.Client.CreateRoom("17"); });
    bob.Connect(way.Port(), [&] { bob.Client.JoinRoom("17"); });
    until([&] { return ann.IsInRoomWith(2) && bob.IsInRoomWith(2); });
    ann.Start();
    bob.Start();
    until([&] { return ann.Tick() > 10 && bob.Tick() > 10; });
    way.Cut(true);
    const int cut = ann.Tick();
    until([&] { return ann.Tick() > cut + 30; });
    EXPECT_LE(bob.Tick(), cut + 10) << "what was on its way when the cable was pulled";
    way.Cut(false);
    until([&] { return bob.Tick() > cut + 60; });
    EXPECT_EQ(bob.Starts, 1);
    EXPECT_EQ(bob.Ends, std::vector<std::string>{});
}

// A long message takes memory even if it never ends, so the server closes the connection.
TEST(RoomServerThreads, StrangersCannotBeginALongMessage) {
    RoomServer server;
    asio::io_context context;
    asio::ip::tcp::socket stranger(context);
    stranger.connect({asio::ip::address_v4::loopback(), server.Port()});
    const std::uint32_t length = LongestOfClient + 1;
    asio::write(stranger, asio::buffer(&length, sizeof length));
    std::vector<std::uint8_t> heard;
    asio::error_code error;
    asio::read(stranger, asio::dynamic_buffer(heard), error);
    EXPECT_EQ(error, asio::error::eof);
}

// A network whose clients greet the server with a later version.
class LaterClients final : public Network {
public:
    std::unique_ptr<ClientLine> Open(const std::string& host, std::uint16_t port) override {
        return std::make_unique<LaterLine>(SocketNetwork::Instance().Open(host, port));
    }
    std::chrono::nanoseconds Now() const override { return SocketNetwork::Instance().Now(); }

private:
    class LaterLine final : public ClientLine {
    public:
        explicit LaterLine(std::unique_ptr<ClientLine> line) : line_(std::move(line)) {}

        void Send(std::span<const std::uint8_t> message) override {
            std::vector<std::uint8_t> changed(message.begin(), message.end());
            if (static_cast<ToServer>(changed[0]) == ToServer::Hello) ++changed[1];
            line_->Send(changed);
        }
        void SendDatagram(std::span<const std::uint8_t> datagram) override { line_->SendDatagram(datagram); }
        void Close() override { line_->Close(); }
        void Poll(LineListener& listener) override { line_->Poll(listener); }

    private:
        const std::unique_ptr<ClientLine> line_;
    };
};

TEST(Rooms, AClientOfAnotherVersionHearsWhyItCannotStay) {
    RoomServer server;
    LaterClients network;
    Ledger ledger;
    RoomPlayer ann(network, "ann", ledger);
    ann.Connect(server.Port(), [] { FAIL() << "it was let in"; });
    StepUntil([&] { return !ann.Ends.empty(); }, [&] { ann.Update(Tick); });
    EXPECT_EQ(ann.Errors, std::vector{RoomError::OtherVersion});
}

// Clients can use any address of the server's machine. Its answers may come from another address.
TEST(Rooms, AServerCanHaveAllAddresses) {
    RoomServer server({.Address = "0.0.0.0"});
    Ledger ledger;
    RoomPlayer ann(SocketNetwork::Instance(), "ann", ledger);
    ann.Client.Connect({.Server = "127.0.0.2:" + std::to_string(server.Port())}, "ann",
                       [&] { ann.Client.CreateRoom("17"); });
    StepUntil([&] { return ann.IsInRoomWith(1); }, [&] { ann.Update(Tick); });
    ann.Start();
    StepUntil([&] { return ann.Tick() > 30; }, [&] { ann.Update(1ms); });
}

}  // namespace
}  // namespace Varnis::Rooms::Testing
