#include <algorithm>
#include <array>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <string>
#include <thread>

#include "framework/core/util/MD5.h"
#include "framework/net/wire/SendMessage.h"
#include "gate/server/Services.h"
#include "protocol/messages/gate/GateZones.schema.h"
#include "protocol/messages/gate/Passport.h"
#include "tests/framework/net/wire/FakeTransport.h"
#include "tests/gate/client/GateFixture.h"

namespace Gate::Client {
namespace {

using namespace Varnis;

class GateClientThreads : public GateFixture {};

TEST_F(GateClientThreads, APlayerEntersTheGameAndComesBackAfterAKick) {
    EXPECT_EQ(client_->AccountName(), "");
    EXPECT_EQ(Login(), 200);
    EXPECT_EQ(events_.Take(), "gate 200; connected; ");
    EXPECT_EQ(client_->AccountName(), "ann");
    EnterGame();
    EXPECT_EQ(events_.Take(), "OnEnterGame; OnGameEntered; ");
    EXPECT_EQ(client_->RoleName(), "Ann");

    auto push = MakeRef<PlayerDynamicNotify>();
    push->s2c_data = MakeRef<ArrayList<Ref<Data::PropertyStruct>>>();
    push->s2c_data->Add(MakeRef<Data::PropertyStruct>("gold", "7", true));
    server_->Push(push);
    server_->Kick("Maintenance");
    Wait([&] { return events_.Has("OnGameDisconnected"); });
    EXPECT_TRUE(client_->IsGameDisconnected());
    EXPECT_EQ(events_.Take(), "push 7; OnGameClientDisconnected; OnGameDisconnected 3; ");

    EXPECT_EQ(Login(), 200);
    EnterGame();
    EXPECT_EQ(events_.Take(), "gate 200; connected; OnEnterGame; OnGameEntered; ");
    EXPECT_FALSE(client_->IsGameDisconnected());

    // Others on the network may know the token of this session and the last answer, too.
    EXPECT_EQ(Result(client_->ConnectServerAsync())->s2c_code, 500);
}

TEST_F(GateClientThreads, TheQueueLeadsToTheGame) {
    server_->Change([](LobbyServer::Rules& rules) {
        rules.QueueLength = 2;
        rules.QueueStepMS = 10;
    });
    const auto answer = Result(client_->ConnectGateAndServerAsync(server_->Info(), "ann", "secret"));
    EXPECT_EQ(answer->s2c_code, 201);
    EXPECT_EQ(answer->InnerResponse.As<ClientEnterGateResponse>()->s2c_queueCount, 2);
    Wait([&] { return events_.Has("gate 200"); });
    EXPECT_EQ(events_.Take(), "queue 1; queue 0; gate 200; ");
    EXPECT_EQ(Result(client_->ConnectServerAsync())->s2c_code, 200);
}

TEST_F(GateClientThreads, RefusalsEndTheLogin) {
    EXPECT_EQ(Result(client_->ConnectServerAsync())->s2c_msg, "not enter gate");
    EXPECT_EQ(Login("", "secret"), 502);
    EXPECT_EQ(Result(client_->ConnectGateAsync(server_->Info(), "", "secret"))->s2c_msg,
              "先写下账号，不要太长！");
    EXPECT_EQ(Login(), 200);
    EXPECT_EQ(Login("ann", "other"), 501);
    for (const std::int32_t code : {404, 503, 504}) {
        server_->Change([&](LobbyServer::Rules& rules) { rules.GateCode = code; });
        EXPECT_EQ(Login(), code);
    }
    auto nowhere = MakeRef<Data::ServerInfo>();
    nowhere->address = "no port";
    EXPECT_EQ(Result(client_->ConnectGateAndServerAsync(nowhere, "ann", "secret"))->s2c_code, 500);
    bool isCalled = false;
    client_->ConnectGate(nowhere, "ann", "secret", [&](const auto& answer) { isCalled = answer == nullptr; });
    EXPECT_TRUE(isCalled);

    auto forged = MakeRef<ClientEnterGateResponse>();
    server_->WithPlayers(
        [&](Server::Players& players) { forged->s2c_accountUUID = players.GetOrAdd("ann").Uuid; });
    forged->s2c_connectHost = "127.0.0.1";
    forged->s2c_connectPort = server_->GamePort();
    forged->s2c_connectToken = "";
    std::int32_t code = 0;
    const Ref<TestClient> thief = manager_.CreateGateClient().Cast<TestClient>();
    thief->ConnectServer(forged, [&](const auto& answer) { code = answer->s2c_code; });
    Wait([&] { return thief->Update(1), code != 0; });
    EXPECT_EQ(code, 500);
    thief->Dispose();
}

// The name of a server can lead to several addresses.
TEST_F(GateClientThreads, TheGameServerIsWhereTheGateHasAnswered) {
    using Varnis::WireClient::FakeTransport;
    const Varnis::WireClient::FakeTransports transports;
    const Ref<GateClient> client = manager_.CreateGateClient();
    const auto gate = client->GateSession().Adapter().Cast<FakeTransport>();
    const auto game = client->GameSession().Adapter().Cast<FakeTransport>();
    gate->Address = "192.0.2.7";
    const auto info = MakeRef<Data::ServerInfo>();
    info->address = "party.example:19001";
    client->ConnectGateAndServer(info, "ann", "secret", [](const auto&) {});
    auto answer = MakeRef<ClientEnterGateResponse>();
    answer->s2c_connectHost = "0.0.0.0";
    answer->s2c_connectPort = 19002;
    answer->s2c_lastLoginToken = "question";
    gate->Accept(answer);
    client->Update(1);
    EXPECT_EQ(game->Host, "192.0.2.7");
    const auto signature = Data::Passport::Read(game->User.Cast<ClientEnterServerRequest>()->c2s_login_token);
    ASSERT_TRUE(signature);
    EXPECT_EQ(signature->Places, "192.0.2.7:19002");
    EXPECT_TRUE(signature->Answers("question"));
    client->Dispose();
}

// After too many wrong passwords, even the right one has to wait. Other accounts do not.
TEST_F(GateClientThreads, WhoGuessesPasswordsIsToldToWait) {
    EXPECT_EQ(Login(), 200);
    const auto answer = [&](const char* token) {
        return Result(client_->ConnectGateAndServerAsync(server_->Info(), "ann", token))->s2c_msg;
    };
    for (int i = 0; i < 9; ++i) EXPECT_EQ(answer("other"), "账户或密码错误！");
    EXPECT_EQ(answer("other"), "试了太多次，先歇一会儿吧！");
    EXPECT_EQ(Login(), 501);
    EXPECT_EQ(Login("bob"), 200);
}

TEST_F(GateClientThreads, FaultsOfTheServersEndInAnAnswer) {
    const auto change = [&](auto apply) { server_->Change(apply); };
    change([](LobbyServer::Rules& rules) { rules.RefusesConnections = true; });
    EXPECT_EQ(Login(), 500);
    change([](LobbyServer::Rules& rules) {
        rules.RefusesConnections = false;
        rules.Faults.NoAnswers = true;
    });
    client_->ConnectTimeOut = 100;
    EXPECT_EQ(Login(), 500);
    client_->ConnectTimeOut = 10'000;
    change([](LobbyServer::Rules& rules) { rules.Faults = {.AnswerDelayMS = 30}; });
    EXPECT_EQ(Login(), 200);
    EnterGame();
}

// Services from other libraries can handle messages to which clients expect no answer.
TEST_F(GateClientThreads, ServicesFromOutsideHearPlayersInTheGame) {
    settings_.AddServices = [](Server::Services& services) {
        services.Hear([](Server::Player& player, const Ref<ClientBattleAction>& action) {
            if (action->c2s_battleAction == nullptr) throw Exception("Nothing was done.");
            auto event = MakeRef<ClientBattleEvent>();
            event->s2c_battleEvent = action->c2s_battleAction;
            player.Push(event);
        });
    };
    server_.emplace(settings_);
    std::string heard;
    client_->GameSession().Listen<ClientBattleEvent>([&](const Ref<ClientBattleEvent>& event) {
        heard += std::to_string(event->s2c_battleEvent->Count()) + "; ";
    });
    const auto act = [&](int length) {
        auto action = MakeRef<ClientBattleAction>();
        if (length > 0) action->c2s_battleAction = MakeRef<Array<std::uint8_t>>(length);
        client_->GameSession().Notify(action);
    };
    EXPECT_EQ(Login(), 200);
    act(1);
    EnterGame();
    act(2);
    act(0);
    act(3);
    Wait([&] { return heard.ends_with("3; "); });
    EXPECT_EQ(heard, "2; 3; ");
}

// Somebody can send hundreds of messages at once, or have them wait behind one that is answered later.
TEST_F(GateClientThreads, OthersHaveTheirTurnBetweenTwoMessages) {
    std::string order;  // "work" for each message, and "turn" for what else the server has to do
    std::atomic<bool> haveAllCome{false};
    settings_.AddServices = [&](Server::Services& services) {
        services.Hear([&](Server::Player& player, const Ref<ClientBattleAction>&) {
            while (!haveAllCome) std::this_thread::yield();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            order += "work ";
            player.Lobby().Post([&] { order += "turn "; });
        });
        services.HandleAfter(
            [&](const auto& goOn) { services.Lobby.Clock.After(TimeSpan::FromMilliseconds(100), goOn); },
            [](Server::PlayerSession&, const ClientPing& ping, ClientPong& pong) { pong.time = ping.time; });
    };
    server_.emplace(settings_);
    EXPECT_EQ(Login(), 200);
    EnterGame();
    for (const bool isBehind : {false, true}) {
        haveAllCome = isBehind;
        if (isBehind)
            static_cast<void>(client_->GameSession().RequestAsync<ClientPong>(MakeRef<ClientPing>()));
        for (int i = 0; i < 4; ++i) client_->GameSession().Notify(MakeRef<ClientBattleAction>());
        haveAllCome = true;
        std::string heard;
        Wait([&] {
            server_->WithPlayers([&](auto&) { heard = order; });
            return std::ranges::count(heard, 't') == 4;
        });
        EXPECT_TRUE(heard.starts_with(isBehind ? "work work turn work " : "work turn work turn work "))
            << heard;
        server_->WithPlayers([&](auto&) { order.clear(); });
    }
}

// Somebody who closes the game does not wait for a server that stands still. But the server has better things
// to do than to listen for long to one who is not there.
TEST_F(GateClientThreads, WhoHasGoneIsHeardForAWhile) {
    std::atomic<bool> isGone{false};
    std::atomic<int> heard{0};
    settings_.AddServices = [&](Server::Services& services) {
        services.Handle([&](Server::PlayerSession&, const ClientPing&, ClientPong&) {
            while (!isGone) std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ++heard;
        });
    };
    settings_.Silence = std::chrono::seconds(5);
    server_.emplace(settings_);
    constexpr int kFew = 5, kMany = 5000;  // many take 20 seconds
    for (const int said : {kFew, kMany}) {
        isGone = false;
        heard = 0;
        EXPECT_EQ(Login(), 200);
        EnterGame();
        for (int i = 0; i < said; ++i)
            static_cast<void>(client_->GameSession().RequestAsync<ClientPong>(MakeRef<ClientPing>()));
        client_->Disconnect();
        isGone = true;
        Wait([&] {
            bool isInGame = false;
            server_->WithPlayers(
                [&](const Server::Players& players) { isInGame = players.All().front()->IsInGame(); });
            return !isInGame;
        });
        if (said == kFew)
            EXPECT_EQ(heard, kFew);
        else
            EXPECT_LT(heard, kMany / 2);
    }
}

// If a connection could log in twice, the server might remember a player whose connection is gone.
TEST_F(GateClientThreads, AConnectionEntersTheGameOnce) {
    asio::io_context context;
    asio::ip::tcp::socket socket(context);
    socket.connect({asio::ip::make_address("127.0.0.1"), server_->GamePort()});
    Wire::SendMessage handshake(manager_.ClientCodec);
    std::array<char, 1000> answer;
    asio::error_code end;
    for (int times = 0; times < 2; ++times) {
        auto request = MakeRef<ClientEnterServerRequest>();
        server_->WithPlayers([&](Server::Players& players) {
            Server::Account& account = players.GetOrAdd("ann");
            account.GateToken = "gate";
            request->c2s_account = account.Uuid;
        });
        request->c2s_gate_token = "gate";
        Wire::SystemHandshake content;
        content.user = request;
        handshake.InitWithSystemMessage(content);
        asio::write(socket, asio::buffer(handshake.Package().data(), handshake.Package().size()));
        EXPECT_EQ(socket.read_some(asio::buffer(answer), end) > 0, times == 0);
    }
    socket.close();
    EXPECT_EQ(Login(), 200);
}

TEST_F(GateClientThreads, ModulesAndTasksFrameTheUpdate) {
    std::string order;
    struct Teller : GateClientModule {
        Teller(GateClient& client, std::string& order) : GateClientModule(client), Order(order) {}
        void BeginUpdate(std::int32_t) override { Order += "begin "; }
        void Update(std::int32_t) override { Order += "end "; }
        void Disposing() override { Order += "gone "; }
        std::string& Order;
    };
    const auto teller = client_->AddModule(MakeRef<Teller>(*client_, order));
    EXPECT_THROW(client_->AddModule(teller), Exception);
    client_->AddTimeDelayMS(5, [&](TimeTaskMS&) { order += "timer "; });
    client_->OnError.Add([&](const std::exception_ptr&) { order += "error "; });
    client_->QueueTask([] { throw InvalidOperationException(); });
    client_->QueueTask([&] { order += "task "; });
    client_->Update(5);
    EXPECT_EQ(order, "begin error task timer end ");
    EXPECT_EQ(client_->GetModel<Teller>(), teller);
    EXPECT_EQ(client_->GetModel<Teller>([](Teller&) { return false; }), nullptr);
    client_->RemoveModule(teller);
    EXPECT_EQ(client_->GetModel<Teller>(), nullptr);
    EXPECT_TRUE(order.ends_with("end gone "));
}

TEST_F(GateClientThreads, TheManagerAnswersForWhatItLoaded) {
    EXPECT_EQ(manager_.ServerList->GetServer("1")->name, "Local");
    EXPECT_EQ(manager_.ServerList->GetServer("2"), nullptr);
    EXPECT_EQ(manager_.ServerList->GetAllServers().Count(), 1);
    EXPECT_NE(manager_.Language->GetLanguage("en"), nullptr);
    EXPECT_THROW(manager_.Language->GetLanguage("xx"), Exception);
    auto request = MakeRef<ClientEnterGateRequest>();
    ClientPassportManager passport;
    EXPECT_THROW(passport.SignPassportData(request), ArgumentNullException);
    request->c2s_token = "secret";
    EXPECT_EQ(passport.SignPassportData(request)->c2s_token, CMD5::CalculateMD5(std::string_view("secret")));
    GateClientConfig::ClientCodecClass = "No.Such";
    EXPECT_ANY_THROW(Manager());
    GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
    EXPECT_EQ(&GateClientManager::Instance(), &manager_);
}

}  // namespace
}  // namespace Gate::Client
