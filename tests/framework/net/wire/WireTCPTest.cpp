#include <condition_variable>
#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <thread>

#include "framework/core/util/Format.h"
#include "framework/net/wire/WireClient.h"
#include "tests/framework/net/wire/Game.h"
#include "tests/framework/net/wire/ManualClock.h"
#include "tests/framework/net/wire/TestServer.h"

namespace {

// What all look-ups of this program ask. It knows one name, which is this machine's.
class NameServer {
public:
    static constexpr std::string_view Name = "ann.example";

    void SetSilent(bool isSilent) {
        const std::scoped_lock lock(lock_);
        isSilent_ = isSilent;
        changed_.notify_all();
    }
    bool Knows(std::string_view name) {
        std::unique_lock lock(lock_);
        // Nobody waits for ever.
        return changed_.wait_for(lock, std::chrono::seconds(10), [&] { return !isSilent_; }) && name == Name;
    }

private:
    std::mutex lock_;
    std::condition_variable changed_;
    bool isSilent_ = false;
};
NameServer nameServer;

}  // namespace

// Takes the place of the system's function.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) {
    static const auto look = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    return nameServer.Knows(name) ? look("127.0.0.1", service, hints, found) : EAI_NONAME;
}

namespace Varnis::WireClient {

using namespace Samples::Game;
using Wire::PackageType;

namespace {

using namespace std::chrono_literals;

// A client that notes its events.
struct Player {
    explicit Player(TestServer& server) : Port(server.Port()) {
        Client.NetError.Add([this](const std::exception_ptr&) { ++Errors; });
        Client.OnConnected.Add(
            [this](const Wire::SystemHandshakeAck&, const Ref<Object>&) { Notes.push_back("connected"); });
        Client.OnDisconnected.Add([this](CloseReason reason, const Text& text) {
            Notes.push_back(Format("{0}: {1}", reason, text));
        });
        Client.Listen<ChatNotify>([this](const Ref<ChatNotify>& push) { Notes.push_back(push->text.Str()); });
    }

    void Connect(std::int32_t timeout = 15000) {
        EXPECT_TRUE(Client.Connect("127.0.0.1", Port, timeout, Join()));
    }

    // Runs frames until the condition holds.
    template <class Condition>
    bool Until(Condition condition) {
        const auto end = std::chrono::steady_clock::now() + 20s;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            Client.Update();
            std::this_thread::sleep_for(100us);
        }
        return true;
    }
    // Waits for `count` notes, runs some more frames, and returns all notes.
    std::vector<std::string> Heard(std::size_t count) {
        Until([&] { return Notes.size() >= count; });
        for (int i = 0; i < 10; ++i) {
            std::this_thread::sleep_for(100us);
            Client.Update();
        }
        return std::exchange(Notes, {});
    }

    void Request() {
        Client.Request(Join(), [this](const WireException* error, const Ref<Object>& response) {
            Notes.push_back(error != nullptr ? error->Message()
                                             : Format("room {0}", response.Cast<JoinResponse>()->room));
        });
    }

    const std::int32_t Port;
    std::vector<std::string> Notes;
    std::atomic<int> Errors{0};
    WireClient Client{GameCodec::Shared()};
};

using Notes = std::vector<std::string>;

}  // namespace

// These run under the thread sanitizer, too.
class WireTCPThreads : public ::testing::Test {
protected:
    // Connects a player and completes the handshake.
    std::unique_ptr<TestPeer> Enter(Player& player, std::int32_t heartbeat = 0) {
        player.Connect();
        std::unique_ptr<TestPeer> peer = server.Accept();
        EXPECT_EQ(peer->Read()->PkgType, PackageType::PKG_HANDSHAKE);
        peer->Acknowledge(nullptr, heartbeat);
        EXPECT_EQ(player.Heard(1), Notes{"connected"});
        return peer;
    }

    // Expects that the client can connect and get an answer, whatever has happened before.
    void ExpectPlays(Player& player) {
        const std::unique_ptr<TestPeer> peer = Enter(player);
        player.Request();
        peer->Respond(peer->Read()->MsgSendID, Joined(7));
        EXPECT_EQ(player.Heard(1), Notes{"room 7"});
        player.Client.Disconnect();
        EXPECT_EQ(player.Heard(1), Notes{"ClientClose: the socket already disconnected!"});
    }

    TestServer server{GameCodec::Shared()};
};

TEST_F(WireTCPThreads, SessionFromBeginningToEnd) {
    Player player(server);
    Ref<Object> token;
    player.Client.Connect("127.0.0.1", player.Port, 15000, Join("key"),
                          [&](const Ref<Object>& given) { token = given; });
    const auto peer = server.Accept();
    const auto handshake = peer->Read()->ReadBodySystemMessage().Cast<Wire::SystemHandshake>();
    EXPECT_EQ(handshake->user.Cast<JoinRequest>()->token, "key");
    EXPECT_EQ(player.Client.TotalSentBytes(), std::ssize(peer->Package(*handshake)));
    EXPECT_TRUE(player.Client.IsConnected());
    EXPECT_FALSE(player.Client.IsHandshake());
    peer->Acknowledge(Joined(3));
    EXPECT_TRUE(player.Until([&] { return token != nullptr; }));
    EXPECT_EQ(player.Heard(1), Notes{"connected"});
    EXPECT_EQ(token.Cast<JoinResponse>()->room, 3);
    EXPECT_TRUE(player.Client.IsHandshake());
    EXPECT_EQ(player.Client.ServerAddress(), "127.0.0.1");

    const std::int64_t sent = player.Client.TotalSentBytes(), received = player.Client.TotalRecvBytes();
    player.Request();
    player.Request();
    const std::uint32_t first = peer->Read()->MsgSendID, second = peer->Read()->MsgSendID;
    peer->Respond(second, Joined(2));
    peer->Push(Say("hello"));
    peer->Respond(first, Joined(1));
    EXPECT_EQ(player.Heard(3), (Notes{"room 2", "hello", "room 1"}));
    EXPECT_EQ(player.Client.TotalSentBytes() - sent, 2 * (13 + 2 + 2 * 6));
    EXPECT_EQ(player.Client.TotalRecvBytes() - received,
              2 * std::ssize(peer->Package(Wire::MessageType::MSG_RESPONSE_S2C, 1, Joined(1))) +
                  std::ssize(peer->Package(Wire::MessageType::MSG_NOTIFY, 0, Say("hello"))));
}

TEST_F(WireTCPThreads, PackagesComeInAnyPieces) {
    Player player(server);
    const auto peer = Enter(player);
    std::vector<std::uint8_t> bytes = peer->Package(Wire::MessageType::MSG_NOTIFY, 0, Say("a"));
    bytes.insert(bytes.end(), {0x07, 0, 0, 0});
    for (const std::uint8_t byte : bytes) peer->Write({&byte, 1});
    std::vector<std::uint8_t> many;
    for (int i = 0; i < 3; ++i) many.insert(many.end(), bytes.begin(), bytes.end());
    peer->Write(many);
    EXPECT_EQ(player.Heard(4), (Notes{"a", "a", "a", "a"}));

    // Much more than fits into any buffer.
    const std::string text(30000, 'x');
    for (int i = 0; i < 100; ++i) peer->Push(Say(text.c_str()));
    EXPECT_EQ(player.Heard(100), Notes(100, text));
}

// However a connection ends, its end is reported once, after the errors of its open requests.
TEST_F(WireTCPThreads, EndsAreReportedOnceWithTheirReason) {
    struct Case {
        const char* name;
        std::function<void(Player&, TestPeer&)> end;
        Notes notes;
        int errors;
    };
    const auto write = [](std::vector<std::uint8_t> bytes) {
        return [bytes](Player&, TestPeer& peer) { peer.Write(bytes); };
    };
    const Case cases[] = {
        {"closed", [](Player&, TestPeer& peer) { peer.Close(); }, {"closed", "Disconnect: "}, 0},
        {"inside a package",
         [](Player&, TestPeer& peer) {
             peer.Write(std::vector<std::uint8_t>{0x04, 100, 0, 0, 1, 2, 3});
             peer.Close();
         },
         {"closed", "Disconnect: "},
         0},
        {"broken off",
         [](Player&, TestPeer& peer) { peer.Reset(); },
         {"closed", "Disconnect: Connection reset by peer"},
         1},
        {"kicked",
         [](Player&, TestPeer& peer) {
             // Messages after a kick are not reported.
             Wire::SystemKick kick;
             kick.reason = "double login";
             std::vector<std::uint8_t> bytes = peer.Package(kick);
             const auto push = peer.Package(Wire::MessageType::MSG_NOTIFY, 0, Say("late"));
             bytes.insert(bytes.end(), push.begin(), push.end());
             peer.Write(bytes);
         },
         {"closed", "KickByServer: double login"},
         0},
        {"shorter than its head", write({0x04, 3, 0, 0, 3, 0, 0}), {"closed", "Error: EOF of stream"}, 1},
        {"acknowledgement without a body", write({0x02, 0, 0, 0}), {"closed", "Error: EOF of stream"}, 1},
        {"too much to send",
         [](Player& player, TestPeer&) {
             const auto bytes = std::vector<std::uint8_t>(4194304 - 5);
             player.Client.NotifyBinary(IO::BinaryMessage::CopyFrom(1, bytes));
         },
         {"closed", "Error: PkgLength:4194304 out of limit:4194304 "},
         1},
        {"by the client",
         [](Player& player, TestPeer&) {
             EXPECT_TRUE(player.Client.Disconnect());
             EXPECT_FALSE(player.Client.Disconnect());
         },
         {"closed", "ClientClose: the socket already disconnected!"},
         0},
        {"disposed",
         [](Player& player, TestPeer&) { player.Client.Dispose(); },
         {"closed", "ClientClose: the socket already disconnected!"},
         0},
    };
    for (const Case& expected : cases) {
        SCOPED_TRACE(expected.name);
        Player player(server);
        const auto peer = Enter(player);
        player.Request();
        peer->Read();
        expected.end(player, *peer);
        EXPECT_EQ(player.Heard(2), expected.notes);
        // The error may come after the end, because it comes from the connection's own thread.
        player.Until([&] { return player.Errors >= expected.errors; });
        EXPECT_EQ(player.Errors, expected.errors);
        EXPECT_FALSE(player.Client.IsConnected());
        EXPECT_FALSE(player.Client.Connected());
        if (!player.Client.IsDisposed()) ExpectPlays(player);
    }
}

TEST_F(WireTCPThreads, AttemptsEndBeforeTheAcknowledgement) {
    ManualClock clock;
    Player player(server);
    player.Connect();
    EXPECT_FALSE(player.Client.Connect("127.0.0.1", player.Port, 15000, nullptr));
    {
        const auto peer = server.Accept();
        peer->Read();
    }
    EXPECT_EQ(player.Heard(1), Notes{"Disconnect: "});

    // The server accepts the connection, but never acknowledges it.
    player.Connect();
    const auto silent = server.Accept();
    clock.Advance(15000);
    EXPECT_EQ(player.Heard(0), Notes{});
    clock.Advance(1);
    EXPECT_EQ(player.Heard(1), Notes{"TimeOut: "});
    EXPECT_NE(silent->Read(), nullptr);
    EXPECT_EQ(silent->Read(), nullptr);

    // The client gives up while it is still connecting.
    for (int i = 0; i < 20; ++i) {
        player.Connect();
        if (i % 2 != 0) std::this_thread::sleep_for(50us * i);
        EXPECT_TRUE(player.Client.Disconnect());
    }
    EXPECT_EQ(player.Heard(20), Notes(20, "ClientClose: the socket already disconnected!"));
}

// Frames go on while the look-up of a name hangs. Whatever ends the attempt meanwhile, nothing of it is heard
// later.
TEST_F(WireTCPThreads, NamesAreLookedUpBesideTheFrames) {
    ManualClock clock;
    Player player(server);
    const auto connect = [&](std::string_view name) {
        return player.Client.Connect(std::string(name), player.Port, 15000, Join());
    };
    nameServer.SetSilent(true);
    EXPECT_TRUE(connect(NameServer::Name));
    EXPECT_FALSE(connect(NameServer::Name));
    EXPECT_EQ(player.Heard(0), Notes{});
    clock.Advance(15001);
    EXPECT_EQ(player.Heard(1), Notes{"TimeOut: "});
    EXPECT_TRUE(connect(NameServer::Name));
    EXPECT_TRUE(player.Client.Disconnect());
    EXPECT_EQ(player.Heard(1), Notes{"ClientClose: the socket already disconnected!"});
    Player(server).Client.Connect(std::string(NameServer::Name), player.Port, 15000, Join());
    ExpectPlays(player);  // an address needs no look-up

    EXPECT_TRUE(connect(NameServer::Name));
    nameServer.SetSilent(false);
    const auto peer = server.Accept();
    peer->Acknowledge();
    EXPECT_EQ(player.Heard(1), Notes{"connected"});
    player.Client.Disconnect();
    player.Heard(1);
    EXPECT_TRUE(connect("nobody.example"));
    EXPECT_EQ(player.Heard(1), Notes{"Error: Host not found (authoritative)"});
}

TEST_F(WireTCPThreads, ServersCanRestart) {
    auto other = std::make_unique<TestServer>(GameCodec::Shared());
    const auto port = static_cast<std::uint16_t>(other->Port());
    Player player(*other);
    for (int i = 0; i < 2; ++i) {
        player.Connect();
        auto peer = other->Accept();
        peer->Read();
        peer->Acknowledge();
        EXPECT_EQ(player.Heard(1), Notes{"connected"});
        peer = nullptr;
        other = nullptr;
        auto closed = std::make_optional<ClosedServer>(port);
        EXPECT_EQ(player.Heard(1), Notes{"Disconnect: "});

        player.Connect();
        EXPECT_EQ(player.Heard(1), Notes{"Error: Connection refused"});
        closed.reset();
        other = std::make_unique<TestServer>(GameCodec::Shared(), port);
    }
}

TEST_F(WireTCPThreads, HeartbeatsKeepTheConnection) {
    ManualClock clock;
    Player player(server);
    const auto peer = Enter(player, 500);  // raised to the shortest interval, 1000 ms
    const auto beat = [&] { return peer->Read()->ReadBodySystemMessage().Cast<Wire::SystemHeartbeat>(); };
    const auto first = beat();
    EXPECT_EQ(first->time, CUtils::TickTimeMS());
    clock.Advance(40);
    peer->Write(peer->Package(*first));
    EXPECT_TRUE(player.Until([&] { return player.Client.CurrentPing() == 40; }));

    // Other messages do not count as a sign of life.
    peer->Push(Say("hello"));
    EXPECT_EQ(player.Heard(1), Notes{"hello"});
    // A pause of the game itself does not count as silence of the server.
    for (const int pause : {60'000, 1000, 1000, 1000}) {
        clock.Advance(pause);
        EXPECT_EQ(player.Heard(0), Notes{});
        EXPECT_EQ(beat()->time, CUtils::TickTimeMS());
    }
    clock.Advance(1000);
    EXPECT_EQ(player.Heard(1), Notes{"TimeOut: "});
    EXPECT_EQ(peer->Read(), nullptr);

    // With an interval of 0 there are no heartbeats.
    const auto calm = Enter(player, 0);
    clock.Advance(1000000);
    EXPECT_EQ(player.Heard(0), Notes{});
}

// A peer that does not read must block neither the frames nor other connections.
TEST_F(WireTCPThreads, SendingNeverWaits) {
    ManualClock clock;
    Player player(server), other(server);
    const auto peer = Enter(player, 3000);
    const std::string text(30000, 'x');
    for (int i = 0; i < 300; ++i) player.Client.Notify(Say(text.c_str()));
    ExpectPlays(other);

    for (int i = 0; i < 100; ++i) {
        Ref<Wire::RecvMessage> message = peer->Read();
        if (message->PkgType == PackageType::PKG_HEARTBEAT) message = peer->Read();
        ASSERT_EQ(message->ReadBody().Cast<ChatNotify>()->text, text);
    }
    for (int i = 0; i < 5; ++i) {
        clock.Advance(3000);
        player.Client.Update();
    }
    EXPECT_EQ(player.Heard(1), Notes{"TimeOut: "});
}

TEST_F(WireTCPThreads, WhatWasSentBeforeDisconnectGoesOut) {
    Player player(server);
    for (int i = 0; i < 20; ++i) {
        const auto peer = Enter(player);
        // The client closes without reading this message. That must not abort the connection before the
        // server has read "bye".
        peer->Push(Say("late"));
        player.Client.Notify(Say("bye"));
        player.Client.Disconnect();
        ASSERT_EQ(peer->Read()->ReadBody().Cast<ChatNotify>()->text, "bye");
        EXPECT_EQ(peer->Read(), nullptr);
        player.Heard(1);
    }
}

TEST_F(WireTCPThreads, DisposeWaitsForHooks) {
    Player player(server);
    const auto peer = Enter(player);
    std::atomic<int> state{0};
    player.Client.NetHandleNoListeningPush.Add([&](Wire::RecvMessage&) {
        state = 1;
        std::this_thread::sleep_for(20ms);
        state = 2;
    });
    peer->Push(Joined(1));
    while (state == 0) std::this_thread::yield();
    player.Client.Dispose();
    EXPECT_EQ(state, 2);
}

TEST_F(WireTCPThreads, HooksMayDispose) {
    Player player(server);
    const auto peer = Enter(player);
    std::atomic<bool> isDone{false};
    player.Client.NetHandleNoListeningPush.Add([&](Wire::RecvMessage&) {
        player.Client.Dispose();
        isDone = true;
    });
    peer->Push(Joined(1));
    while (!isDone) std::this_thread::yield();
    EXPECT_EQ(peer->Read(), nullptr);
}

// Old connections must not disturb new ones, at whatever moment they end.
TEST_F(WireTCPThreads, ConnectionsFollowEachOther) {
    Player player(server);
    int ended = 0;
    for (int i = 0; i < 40; ++i) {
        const auto peer = Enter(player);
        player.Request();
        const std::uint32_t id = peer->Read()->MsgSendID;
        // Both ends close at about the same time.
        std::thread closing([&] { i % 3 == 0 ? peer->Close() : peer->Kick("go"); });
        player.Client.Disconnect();
        player.Connect();
        while (!player.Client.IsConnected()) std::this_thread::yield();
        player.Client.Request(Join(), [&](const WireException* error, const Ref<Object>&) {
            EXPECT_STREQ(error->what(), "closed");
            ++ended;
        });
        closing.join();
        const auto next = server.Accept();
        next->Acknowledge();
        next->Respond(id, Joined(1));  // the id of a request in the old session
        const Notes notes = player.Heard(3);
        ASSERT_EQ(notes.size(), 3u) << i;
        EXPECT_EQ(notes[0], "closed");
        EXPECT_EQ(notes[2], "connected");
        EXPECT_EQ(ended, i);
        player.Client.Disconnect();
        player.Heard(1);
        EXPECT_EQ(ended, i + 1);
    }
}

// At whatever moment it is made, a request is answered or ends.
TEST_F(WireTCPThreads, NoRequestIsForgottenWhileAConnectionBegins) {
    Player player(server);
    for (int i = 0; i < 40; ++i) {
        player.Connect();
        std::this_thread::sleep_for(5us * i);
        player.Request();
        const auto peer = server.Accept();
        peer->Read();
        peer->Acknowledge();
        EXPECT_TRUE(player.Until([&] { return player.Client.Connected(); }));
        player.Client.Notify(Say("all"));
        if (const Ref<Wire::RecvMessage> first = peer->Read();
            first->MsgType != Wire::MessageType::MSG_NOTIFY)
            peer->Respond(first->MsgSendID, Joined(7));
        Notes notes = player.Heard(2);
        std::ranges::sort(notes);
        ASSERT_EQ(notes.size(), 2u) << i;
        ASSERT_TRUE(notes[0] == "closed" || notes[1] == "room 7") << notes[0] << " " << notes[1];
        player.Client.Disconnect();
        player.Heard(1);
    }
}

}  // namespace Varnis::WireClient
