#include <functional>
#include <limits>
#include <list>
#include <random>
#include <vector>

#include "framework/core/util/Format.h"
#include "framework/net/BadWay.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "tests/framework/net/wire/ManualClock.h"
#include "tests/framework/net/wire/TestServer.h"
#include "tests/gate/client/GateFixture.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using Net::BadWay;
using Varnis::WireClient::FullServer;
using Varnis::WireClient::TestPeer;
using Varnis::WireClient::WireException;
using End = BadWay::End;
using Bytes = std::vector<std::uint8_t>;

const std::string kClientClose = "ClientClose: the socket already disconnected!; ";

// Faults between the login and the game. Whatever goes wrong, a connection ends once, and so does each
// request that waits for it. Other players notice nothing, and the next login works.
class GateFaultsThreads : public GateFixture {
protected:
    GateFaultsThreads() {
        // Longer than the time after which a silent connection ends.
        client_->ConnectTimeOut = 60'000;
        client_->GamePort = toGame_.Port();
        NoteEnds(client_->GateSession(), "gate", gateEnds_);
        NoteEnds(client_->GameSession(), "game", gameEnds_);
        client_->OnError.Add([this](const std::exception_ptr&) { ++errors_; });
        EXPECT_EQ(Result(other_->ConnectGateAndServerAsync(server_->Info(), "bob", "secret"))->s2c_code, 200);
        EnterGame(*other_, "Bob");
        other_->Events->Take();
    }

    void Frame() override {
        GateFixture::Frame();
        other_->Update(1);
    }

    // Logs in. Both connections lead through a BadWay.
    std::int32_t Login() { return Login(toGate_.Port()); }
    std::int32_t Login(std::uint16_t gate) {
        const auto info = MakeRef<Data::ServerInfo>();
        info->address = "127.0.0.1:" + std::to_string(gate);
        return Result(client_->ConnectGateAndServerAsync(info, "ann", "secret"))->s2c_code;
    }

    // Expects that the player's connections have ended like this since the last call. Those to the gate come
    // first.
    void ExpectEnds(const std::string& ends) {
        Wait([&] { return gateEnds_.size() + gameEnds_.size() >= ends.size(); });
        EXPECT_EQ(TakeEnds(), ends);
    }
    std::string TakeEnds() {
        for (int i = 0; i < 3; ++i) Frame();
        return std::exchange(gateEnds_, "") + std::exchange(gameEnds_, "");
    }

    void ExpectOthersPlay() {
        EXPECT_NE(Result(other_->GameSession().RequestAsync<ClientPong>(MakeRef<ClientPing>())), nullptr);
        EXPECT_EQ(other_->Events->Take(), "");
    }
    // The answer to the ping shows that the first heartbeats are through. The clock stands still, so no more
    // follow.
    void Enter() {
        EXPECT_EQ(Login(), 200);
        EXPECT_NE(Ask<ClientPong>(MakeRef<ClientPing>()), nullptr);
    }
    // Logs an account in to the game server, without a role.
    void LogIn(TestPeer& peer, const std::string& name) {
        auto request = MakeRef<ClientEnterServerRequest>();
        server_->WithPlayers([&](Server::Players& players) {
            Server::Account& account = players.GetOrAdd(name);
            request->c2s_account = account.Uuid;
            request->c2s_gate_token = account.GateToken = "gate";
        });
        peer.Socket.connect({asio::ip::address_v4::loopback(), server_->GamePort()});
        Wire::SystemHandshake handshake;
        handshake.user = request;
        peer.Write(peer.Package(handshake));
        EXPECT_EQ(peer.Read()->PkgType, Wire::PackageType::PKG_HANDSHAKE_ACK);
    }
    void ExpectAllPlay() {
        Enter();
        ExpectOthersPlay();
        client_->Disconnect();
        ExpectEnds("gate " + kClientClose + "game " + kClientClose);
        events_.Take();
        errors_ = 0;
    }

    ManualClock clock_;
    BadWay toGate_{server_->GatePort()};
    BadWay toGame_{server_->GamePort()};
    const Ref<TestClient> other_ = manager_.CreateGateClient().Cast<TestClient>();
    int errors_ = 0;

private:
    static void NoteEnds(WireClient& session, const char* name, std::string& ends) {
        session.OnDisconnected.Add([name, &ends](CloseReason reason, const Text& text) {
            ends += Format("{0} {1}: {2}; ", name, reason, text);
        });
    }

    std::string gateEnds_, gameEnds_;
};

// Cuts the connection after each byte that the servers send during a login.
TEST_F(GateFaultsThreads, LoginsMayBeCutBehindEveryByte) {
    const auto cutAll = [&](BadWay& way, const std::string& ends, const std::string& events) {
        std::int64_t bytes = 0;
        for (way.Await({.After = bytes}); Login() != 200; way.Await({.After = ++bytes})) {
            SCOPED_TRACE(bytes);
            ExpectEnds(ends);
            EXPECT_EQ(events_.Take(), events);
            EXPECT_EQ(errors_, 0);
            if (HasFailure()) break;
        }
        way.Await({});
        client_->Disconnect();
        // The cut may have hit a heartbeat after the login.
        TakeEnds();
        ExpectAllPlay();
        return bytes;
    };
    EXPECT_GT(cutAll(toGate_, "gate Disconnect: ; ", ""), 100);
    EXPECT_GT(cutAll(toGame_, "gate " + kClientClose + "game Disconnect: ; ",
                     "gate 200; OnGameClientDisconnected; OnGameDisconnected 2; "),
              50);
}

TEST_F(GateFaultsThreads, GamesEndOnceWithAllThatWaits) {
    const struct {
        const char* name;
        BadWay::Fault fault;
        std::string end;
    } cases[] = {
        {"before a package", {.After = 0}, "Disconnect: ; "},
        {"inside a head", {.After = 2}, "Disconnect: ; "},
        {"inside a body", {.After = 7, .Piece = 1}, "Disconnect: ; "},
        // This end may have a text or not. The system reports a reset only once, to whatever the client is
        // doing.
        {"broken off", {.After = 7, .Then = End::Reset}, "Disconnect: "},
        {"another protocol", {.After = 0, .Garbage = "HTTP/1.1 400 Bad Request\r\n\r\n"}, "Disconnect: ; "},
        {"a message without its head",
         {.After = 0, .Garbage = {4, 3, 0, 0, 3, 0, 0}, .Then = End::Silence},
         "Error: EOF of stream; "},
        {"silence", {.After = 0, .Then = End::Silence}, "TimeOut: ; "},
        {"silence inside a package",
         {.After = 0, .Garbage = "\4\377\377\377...", .Then = End::Silence},
         "TimeOut: ; "},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        Enter();
        ExpectEnds("gate " + kClientClose);
        events_.Take();
        const auto setAnswers = [&](bool areOn) {
            server_->Change([&](LobbyServer::Rules& rules) { rules.Faults.NoAnswers = !areOn; });
        };
        setAnswers(false);
        // More than the connection can buffer while nobody reads.
        constexpr int kRequests = 700;
        int ended = 0;
        for (int i = 0; i < kRequests; ++i) {
            auto ping = MakeRef<ClientPing>();
            ping->rawdata = MakeRef<Array<std::uint8_t>>(15'000);
            client_->GameSession().Request(ping, [&](const WireException* error, const Ref<Object>&) {
                EXPECT_STREQ(error->what(), "closed");
                ++ended;
            });
        }
        // The fault hits the next heartbeat.
        toGame_.Await(test.fault);
        setAnswers(true);
        clock_.Advance(3000);
        for (int i = 0; i < 20 && test.end.starts_with("TimeOut"); ++i) {
            ExpectOthersPlay();
            clock_.Advance(1000);
        }
        Wait([&] { return events_.Has("OnGameDisconnected"); });
        const std::string end = TakeEnds();
        EXPECT_TRUE(end.starts_with("game " + test.end)) << end;
        EXPECT_EQ(end.find("; "), end.size() - 2) << end;
        EXPECT_EQ(ended, kRequests);
        EXPECT_TRUE(events_.Take().starts_with("OnGameClientDisconnected; OnGameDisconnected "));
        // An end with a text is also reported as an error.
        const int errors = end.ends_with(": ; ") ? 0 : 1;
        Wait([&] { return errors_ >= errors; });
        EXPECT_EQ(errors_, errors);
        ExpectAllPlay();
    }
}

TEST_F(GateFaultsThreads, SingleBytesMakeNoDifference) {
    toGate_.Await({.Piece = 1});
    toGame_.Await({.Piece = 1});
    EXPECT_EQ(Login(), 200);
    EnterGame();
    EXPECT_EQ(events_.Take(), "gate 200; connected; OnEnterGame; OnGameEntered; ");
}

TEST_F(GateFaultsThreads, QueuesEndWithTheirGate) {
    const auto setQueue = [&](std::int32_t length, std::int32_t stepMS = 500) {
        server_->Change([&](LobbyServer::Rules& rules) {
            rules.QueueLength = length;
            rules.QueueStepMS = stepMS;
        });
    };
    // The connection is cut before the first notice of the queue comes through.
    setQueue(2, 1000);
    EXPECT_EQ(Login(), 201);
    toGate_.Await({.After = 0});
    ExpectEnds("gate Disconnect: ; ");
    EXPECT_EQ(events_.Take(), "");

    // The player logs in again just after the old queue has admitted them.
    setQueue(1);
    std::atomic<bool> isIn{false};
    client_->GateSession().NetHandleBodyImmediately.Add([&](const Ref<Object>&) { isIn = true; });
    EXPECT_EQ(Login(), 201);
    while (!isIn) std::this_thread::yield();
    setQueue(0);
    EXPECT_EQ(Login(), 200);
    EXPECT_EQ(events_.Take(), "queue 0; gate 200; connected; ");
    client_->Disconnect();
    TakeEnds();

    // So many others log in meanwhile that the server forgets a player without a role.
    setQueue(1, 5000);
    EXPECT_EQ(Login(), 201);
    server_->WithPlayers([](Server::Players& players) {
        for (int i = 0; i <= 10'000; ++i) players.GetOrAdd(std::to_string(i));
    });
    ExpectEnds("gate Disconnect: ; ");
    setQueue(0);
    ExpectAllPlay();
}

TEST_F(GateFaultsThreads, PlayersGiveUpWhileTheyConnect) {
    const FullServer full;
    const auto nowhere = MakeRef<Data::ServerInfo>();
    nowhere->address = full.Address();

    client_->ConnectGate(nowhere, "ann", "secret", [](const auto&) { FAIL(); });
    // By then, the client is trying to connect.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    client_->Disconnect();
    ExpectEnds("gate " + kClientClose);
    ExpectAllPlay();

    client_->ConnectTimeOut = 10'000;
    const auto login = client_->ConnectGateAndServerAsync(nowhere, "ann", "secret");
    clock_.Advance(client_->ConnectTimeOut);
    Frame();
    EXPECT_FALSE(login.IsCompleted());
    clock_.Advance(1);
    EXPECT_EQ(Result(login)->s2c_msg, "TimeOut");
    ExpectEnds("gate TimeOut: ; ");
    ExpectAllPlay();
}

TEST_F(GateFaultsThreads, TwoLoginsAtOnceBothEnd) {
    for (int i = 0; i < 10; ++i) {
        const auto first = client_->ConnectGateAndServerAsync(server_->Info(), "ann", "secret");
        if (i % 2 != 0) std::this_thread::sleep_for(std::chrono::milliseconds(2));
        const auto second = client_->ConnectGateAndServerAsync(server_->Info(), "ann", "secret");
        Result(first);
        Result(second);
        // Neither login keeps its connection to the gate.
        Wait([&] { return !client_->GateSession().IsConnected(); });
    }
    client_->Disconnect();
    TakeEnds();
    ExpectAllPlay();
}

TEST_F(GateFaultsThreads, ServersRestartUnderTheirPlayers) {
    // At first, only the game server cannot be reached.
    const std::uint16_t toGame = std::exchange(client_->GamePort, 1);
    EXPECT_EQ(Login(), 500);
    ExpectEnds("gate " + kClientClose + "game Error: Connection refused; ");
    client_->GamePort = toGame;

    Enter();
    ExpectEnds("gate " + kClientClose);
    server_->Change([](LobbyServer::Rules& rules) { rules.Faults.NoAnswers = true; });
    const auto ping = client_->GameSession().RequestAsync(MakeRef<ClientPing>());
    StopServer();
    EXPECT_THROW(Result(ping), WireException);
    Wait([&] { return other_->Events->Has("OnGameDisconnected"); });
    ExpectEnds("game Disconnect: ; ");
    EXPECT_EQ(Login(settings_.GatePort), 500);
    ExpectEnds("gate Error: Connection refused; ");

    StartServer();
    for (const auto& [client, name] : {std::pair(client_, "ann"), {other_, "bob"}}) {
        client->Events->Take();
        const auto login = client->ConnectGateAndServerAsync(server_->Info(), name, "secret");
        EXPECT_EQ(Result(login)->s2c_code, 200);
        EXPECT_EQ(client->Events->Take(), "gate 200; connected; ");
    }
    ExpectOthersPlay();
}

// Messages that anybody could send to the servers.
TEST_F(GateFaultsThreads, ServersBearStrangers) {
    const auto handshake = [](TestPeer& peer, const Ref<Object>& user) {
        Wire::SystemHandshake message;
        message.user = user;
        return peer.Package(message);
    };
    const struct {
        const char* name;
        std::function<Bytes(TestPeer&)> says;
        bool isClosed;
    } cases[] = {
        {"half a package", [](TestPeer&) { return Bytes{1, 100, 0, 0, 1, 2, 3}; }, false},
        {"the longest package",
         [](TestPeer&) {
             return Bytes{4, 255, 255, 255, 0};
         },
         false},
        {"a message without its head", [](TestPeer&) { return Bytes{4, 3, 0, 0, 2, 0, 0}; }, true},
        {"a handshake of nobody", [&](TestPeer& peer) { return handshake(peer, nullptr); }, true},
        {"a handshake of another kind",
         [&](TestPeer& peer) { return handshake(peer, MakeRef<ClientPing>()); }, true},
        {"a request without a handshake",
         [](TestPeer& peer) {
             return peer.Package(Wire::MessageType::MSG_REQUEST_C2S, 1, MakeRef<ClientPing>());
         },
         false},
    };
    asio::io_context context;
    for (const std::uint16_t port : {server_->GatePort(), server_->GamePort()}) {
        for (const auto& test : cases) {
            SCOPED_TRACE(test.name);
            TestPeer peer(context, manager_.ClientCodec);
            peer.Socket.connect({asio::ip::address_v4::loopback(), port});
            for (const std::uint8_t byte : test.says(peer)) peer.Write({&byte, 1});
            if (test.isClosed) EXPECT_EQ(peer.Read(), nullptr);
            ExpectOthersPlay();
        }
        std::mt19937 random(port);
        for (int i = 0; i < 100; ++i) {
            Bytes noise(random() % 200);
            for (std::uint8_t& byte : noise) byte = static_cast<std::uint8_t>(random() % (i % 2 ? 256 : 6));
            TestPeer peer(context, manager_.ClientCodec);
            peer.Socket.connect({asio::ip::address_v4::loopback(), port});
            peer.Write(noise);
        }
        ExpectOthersPlay();
    }
}

TEST_F(GateFaultsThreads, SilentConnectionsMakeRoomForLogins) {
    asio::io_context context;
    std::vector<asio::ip::tcp::socket> silent;
    for (int i = 0; i < 600; ++i)
        silent.emplace_back(context).connect({asio::ip::address_v4::loopback(), server_->GatePort()});
    std::uint8_t byte = 0;
    asio::error_code error;
    silent.front().read_some(asio::buffer(&byte, 1), error);
    EXPECT_EQ(error, asio::error::eof);
    ExpectAllPlay();
}

// So do accounts that anybody can make, as long as none of their roles is in the game.
TEST_F(GateFaultsThreads, LoginsWithoutARoleMakeRoomForOthers) {
    asio::io_context context;
    std::list<TestPeer> idle;
    for (int i = 0; i < 600; ++i)
        LogIn(idle.emplace_back(context, manager_.ClientCodec), "idler" + std::to_string(i));
    EXPECT_EQ(idle.front().Read(), nullptr);
    ExpectAllPlay();
}

// His player has entered from somewhere else.
TEST_F(GateFaultsThreads, WhoeverIsSentAwayCannotStay) {
    StopServer();
    settings_.Silence = std::chrono::milliseconds(500);
    StartServer();
    asio::io_context context;
    TestPeer former(context, manager_.ClientCodec), next(context, manager_.ClientCodec);
    LogIn(former, "ann");
    LogIn(next, "ann");
    const Bytes word = former.Package(Wire::SystemHeartbeat());
    asio::error_code isOver;
    for (int i = 0; i < 2000 && !isOver; ++i) {
        asio::write(former.Socket, asio::buffer(word), isOver);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    EXPECT_TRUE(isOver);
}

// Whoever is far away needs some time for his first word. Meanwhile hundreds come from somewhere else, and
// leave at once or stay.
TEST_F(GateFaultsThreads, ACrowdPushesOutNobodyElse) {
    asio::io_context context;
    const asio::ip::tcp::endpoint gate(asio::ip::address_v4::loopback(), server_->GatePort());
    Wire::SystemHandshake handshake;
    handshake.user = MakeRef<ClientEnterGateRequest>();
    const auto expectAnswer = [&](TestPeer& peer) {
        peer.Write(peer.Package(handshake));
        const auto answer = peer.Read();
        ASSERT_NE(answer, nullptr);
        EXPECT_EQ(answer->PkgType, Wire::PackageType::PKG_HANDSHAKE_ACK);
    };
    for (const bool stays : {false, true}) {
        SCOPED_TRACE(stays);
        TestPeer slow(context, manager_.ClientCodec);
        slow.Socket.connect(gate);
        std::vector<asio::ip::tcp::socket> crowd;
        for (int i = 0; i < 1100; ++i) {
            asio::ip::tcp::socket socket(context, gate.protocol());
            socket.bind({asio::ip::make_address_v4("127.0.0.2"), 0});
            socket.connect(gate);
            if (stays) crowd.push_back(std::move(socket));
        }
        // By now the gate has taken all who came before.
        TestPeer last(context, manager_.ClientCodec);
        last.Socket.connect(gate);
        expectAnswer(last);
        expectAnswer(slow);
    }
}

// The limit also counts for clients that have logged in, or have begun a message.
TEST_F(GateFaultsThreads, ServersGiveUpWhoeverSaysNothing) {
    StopServer();
    settings_.Silence = std::chrono::milliseconds(500);
    StartServer();
    asio::io_context context;
    auto login = MakeRef<ClientEnterGateRequest>();
    login->c2s_account = "ann";
    Wire::SystemHandshake handshake;
    handshake.user = login;
    const std::uint8_t begun[] = {4, 100, 0, 0, 1, 2, 3};
    for (const std::size_t said : {std::size_t{0}, sizeof begun}) {
        TestPeer peer(context, manager_.ClientCodec);
        peer.Socket.connect({asio::ip::address_v4::loopback(), server_->GatePort()});
        peer.Write(peer.Package(handshake));
        EXPECT_EQ(peer.Read()->PkgType, Wire::PackageType::PKG_HANDSHAKE_ACK);
        peer.Write({begun, said});
        EXPECT_EQ(peer.Read(), nullptr);
    }
}

TEST_F(GateFaultsThreads, ServersGiveUpWhoeverDoesNotRead) {
    asio::io_context context;
    TestPeer peer(context, manager_.ClientCodec);
    LogIn(peer, "ann");

    constexpr int kPushes = 300;
    int heard = 0;
    other_->GameSession().Listen<ClientBattleEvent>([&](const Ref<ClientBattleEvent>&) { ++heard; });
    auto push = MakeRef<ClientBattleEvent>();
    push->s2c_battleEvent = MakeRef<Array<std::uint8_t>>(100'000);
    for (int i = 1; i <= kPushes; ++i) {
        server_->Push(push);
        Wait([&] { return heard == i; });
    }
    int read = 0;
    while (peer.Read() != nullptr) ++read;
    EXPECT_LT(read, kPushes);
}

// Answers count by their length, also without a role in the game, and when he comes back over another
// connection.
TEST_F(GateFaultsThreads, WhoeverAsksForMuchWaitsForIt) {
    const auto ask = [&](int times, std::int32_t bytes) {
        auto ping = MakeRef<ClientPing>();
        ping->rawdata = MakeRef<Array<std::uint8_t>>(bytes);
        for (int i = 0; i < times; ++i) EXPECT_NE(Ask<ClientPong>(ping), nullptr);
        client_->Disconnect();
    };
    const auto begun = std::chrono::steady_clock::now();
    Enter();
    ask(55, 15'000);
    Enter();
    EnterGame();
    ask(8, 100'000);
    EXPECT_GE(std::chrono::steady_clock::now() - begun, std::chrono::seconds(2));

    Server::Budget::Clock::time_point free;
    server_->WithPlayers([&](Server::Players& players) { free = players.GetOrAdd("ann").Packages.FreeAt(); });
    Enter();
    EXPECT_GE(Server::Budget::Clock::now(), free);
    ExpectOthersPlay();
}

// Even when nobody can read it to its end.
TEST_F(GateFaultsThreads, WhoeverSendsMuchPaysForTheWorkToReadIt) {
    asio::io_context context;
    TestPeer peer(context, manager_.ClientCodec);
    LogIn(peer, "ann");
    const auto hasPaid = [&] {
        bool isWhole = true;
        server_->WithPlayers(
            [&](Server::Players& players) { isWhole = players.GetOrAdd("ann").Work.IsWhole(); });
        return !isWhole;
    };
    // What he has used does not come back here.
    server_->WithPlayers([](Server::Players& players) {
        players.GetOrAdd("ann").Work = Server::Budget(1, std::numeric_limits<double>::min());
    });
    EXPECT_FALSE(hasPaid());
    Bytes request = peer.Package(Wire::MessageType::MSG_REQUEST_C2S, 1, MakeRef<ClientCreateRoleRequest>());
    request.back() ^= 0xFF;
    peer.Write(request);
    EXPECT_EQ(peer.Read(), nullptr);
    EXPECT_TRUE(hasPaid());
}

// Any listener may dispose its client.
TEST_F(GateFaultsThreads, ClientsMayBeDisposedByAnyListener) {
    using Dispose = std::function<void()>;
    const struct {
        const char* name;
        std::function<void(GateClient&, Dispose)> listen;
    } cases[] = {
        {"OnGateEntered", [](auto& client, auto end) { client.OnGateEntered.Add([=](auto&) { end(); }); }},
        {"OnGameConnected",
         [](auto& client, auto end) { client.OnGameConnected.Add([=](auto&, auto&) { end(); }); }},
        {"OnGameEntered",
         [](auto& client, auto end) { client.OnGameEntered.Add([=](auto&, auto&) { end(); }); }},
        {"OnGameDisconnected",
         [](auto& client, auto end) { client.OnGameDisconnected.Add([=](auto&, auto) { end(); }); }},
        {"OnRequestEnd",
         [](auto& client, auto end) {
             client.GameSession().OnRequestEnd.Add([=](auto&, auto*, auto&, auto&) { end(); });
         }},
        {"a task", [](auto& client, auto end) { client.QueueTask(end); }},
        {"a timer", [](auto& client, auto end) { client.AddTimeDelayMS(3, [=](TimeTaskMS&) { end(); }); }},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        client_ = manager_.CreateGateClient().Cast<TestClient>();
        test.listen(*client_, [client = client_.Get()] { client->Dispose(); });
        const auto login = client_->ConnectGateAndServerAsync(server_->Info(), "ann", "secret");
        Wait([&] { return login.IsCompleted(); });
        try {
            if (!client_->IsDisposed()) EnterGame();
        } catch (const WireException&) {
            // The client was disposed between two requests.
        }
        if (!client_->IsDisposed()) server_->Kick("the end");
        Wait([&] { return client_->IsDisposed(); });
        Frame();
    }
}

TEST_F(GateFaultsThreads, ClientsMayGoAtAnyTime) {
    for (int frames = 0; frames < 60; ++frames) {
        const Ref<TestClient> client = manager_.CreateGateClient().Cast<TestClient>();
        const auto login = client->ConnectGateAndServerAsync(server_->Info(), "ann", "secret");
        for (int i = 0; i < frames; ++i) {
            client->Update(1);
            std::this_thread::sleep_for(std::chrono::microseconds(20));
        }
        // The other clients are freed without Dispose.
        if (frames % 3 == 0) continue;
        client->Dispose();
        EXPECT_TRUE(login.IsCompleted()) << frames;
    }
    ExpectOthersPlay();
}

}  // namespace
}  // namespace Gate::Client
