#include <array>
#include <asio/io_context.hpp>
#include <asio/ip/tcp.hpp>
#include <asio/write.hpp>
#include <chrono>
#include <gtest/gtest.h>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "framework/core/CoreAssembly.h"
#include "framework/core/util/MD5.h"
#include "framework/io/IOAssembly.h"
#include "framework/net/wire/SendMessage.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/client/GateClientManager.h"
#include "gate/server/LocalServer.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/messages/MessagesAssembly.h"

namespace Gate::Client {
namespace {

using namespace Varnis;
using Server::LocalServer;

// Follows what happens to a client, in its order.
class Recorder : public GateClientModule {
public:
    explicit Recorder(GateClient& client) : GateClientModule(client) {
        GameSession.Listen<PlayerDynamicNotify>([this](const Ref<PlayerDynamicNotify>& push) {
            Add("push " + std::string((*push->s2c_data)[0]->value));
        });
        client.OnGateQueueUpdated.Add(
            [this](const auto& notify) { Add("queue " + std::to_string(notify->QueueIndex)); });
        client.OnGateEntered.Add(
            [this](const auto& answer) { Add("gate " + std::to_string(answer->s2c_code)); });
        client.OnGameConnected.Add([this](auto&, const auto&) { Add("connected"); });
        client.OnGameEntered.Add([this](auto&, const auto&) { Add("OnGameEntered"); });
        client.OnGameDisconnected.Add([this](auto&, CloseReason reason) {
            Add("OnGameDisconnected " + std::to_string(static_cast<int>(reason)));
        });
    }

    void OnEnterGame() override { Add("OnEnterGame"); }
    void OnGameClientDisconnected() override { Add("OnGameClientDisconnected"); }

    std::string Take() { return std::exchange(events_, ""); }
    bool Has(std::string_view event) const { return events_.find(event) != std::string::npos; }

private:
    void Add(const std::string& event) { events_ += event + "; "; }

    std::string events_;
};

class TestClient : public GateClient {
public:
    Ref<Recorder> Events;

protected:
    void OnInitModules() override { Events = AddModule(MakeRef<Recorder>(*this)); }
};

class Manager : public GateClientManager {
public:
    Ref<GateClient> CreateGateClient() override { return GateClient::Create<TestClient>(); }
};

class GateClientThreads : public testing::Test {
protected:
    static void SetUpTestSuite() {
        for (const Assembly* assembly :
             {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
        GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
        GateClientConfig::ServerListUrl = "data/serverlist.xml";
        GateClientConfig::LanguageRootDir = "data/templates/templates_lua/lang";
    }

    GateClientThreads() { client_->ConnectTimeOut = 10'000; }

    // Frames, until it is so.
    template <class Condition>
    void Wait(Condition condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) throw TimeoutException();
            client_->Update(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    template <class T>
    T Result(Task<T> task) {
        Wait([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    std::int32_t Login(const char* account = "ann", const char* token = "secret") {
        return Result(client_->ConnectGateAndServerAsync(server_->Info(), account, token))->s2c_code;
    }
    template <class RSP>
    Ref<RSP> Ask(const Ref<Object>& request) {
        return Result(client_->GameSession().RequestAsync<RSP>(request));
    }
    // With a new role, or the one that the account has.
    void EnterGame() {
        auto create = MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = "Ann";
        create->c2s_template_id = 1;
        Ask<ClientCreateRoleResponse>(create);
        const auto roles = Ask<ClientGetRolesResponse>(MakeRef<ClientGetRolesRequest>())->s2c_roles;
        auto enter = MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = (*roles)[0]->uuid;
        EXPECT_EQ(Ask<ClientEnterGameResponse>(enter)->s2c_code, 200);
    }

    Manager manager_;
    std::optional<LocalServer> server_{std::in_place};
    Ref<TestClient> client_ = manager_.CreateGateClient().Cast<TestClient>();
    Recorder& events_ = *client_->Events;
};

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

    // The session's own token is enough now.
    EXPECT_EQ(Result(client_->ConnectServerAsync())->s2c_code, 200);
    EnterGame();
    EXPECT_EQ(events_.Take(), "connected; OnEnterGame; OnGameEntered; ");
    EXPECT_FALSE(client_->IsGameDisconnected());
}

TEST_F(GateClientThreads, TheQueueLeadsToTheGame) {
    server_->Change([](LocalServer::Rules& rules) {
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
    EXPECT_EQ(Login(), 200);
    EXPECT_EQ(Login("ann", "other"), 501);
    for (const std::int32_t code : {404, 503, 504}) {
        server_->Change([&](LocalServer::Rules& rules) { rules.GateCode = code; });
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

// Each end comes once, and the next login works.
TEST_F(GateClientThreads, FaultsOfTheServersEndInAnAnswer) {
    const auto change = [&](auto apply) { server_->Change(apply); };
    change([](LocalServer::Rules& rules) { rules.RefusesConnections = true; });
    EXPECT_EQ(Login(), 500);
    change([](LocalServer::Rules& rules) {
        rules.RefusesConnections = false;
        rules.Faults.NoAnswers = true;
    });
    client_->ConnectTimeOut = 100;
    EXPECT_EQ(Login(), 500);
    client_->ConnectTimeOut = 10'000;
    change([](LocalServer::Rules& rules) { rules.Faults = {.AnswerDelayMS = 30}; });
    EXPECT_EQ(Login(), 200);
    EnterGame();

    // A request that waits when the connection is cut.
    int ends = 0;
    change([](LocalServer::Rules& rules) { rules.Faults = {.NoAnswers = true}; });
    client_->GameSession().Request(MakeRef<ClientGetRolesRequest>(),
                                   [&](const auto* error, const auto&) { ends += error != nullptr; });
    events_.Take();
    server_->Cut();
    Wait([&] { return events_.Has("OnGameDisconnected"); });
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(events_.Take(), "OnGameClientDisconnected; OnGameDisconnected 2; ");

    // The server comes back with its players.
    std::shared_ptr<Server::Players> players;
    LocalServer::Settings settings;
    server_.emplace(settings);
    EXPECT_EQ(Login(), 200);
    settings.GatePort = server_->GatePort();
    settings.GamePort = server_->GamePort();
    server_.reset();
    Wait([&] { return !client_->GameSession().IsConnected(); });
    server_.emplace(settings);
    EXPECT_EQ(Result(client_->ConnectServerAsync())->s2c_code, 200);
}

// The server must not remember a player of a connection that is gone.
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
    EXPECT_THROW(manager_.Passport->SignPassportData(request), ArgumentNullException);
    request->c2s_token = "secret";
    EXPECT_EQ(manager_.Passport->SignPassportData(request)->c2s_token,
              CMD5::CalculateMD5(std::string_view("secret")));
    GateClientConfig::ClientCodecClass = "No.Such";
    EXPECT_ANY_THROW(Manager());
    GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
    EXPECT_EQ(&GateClientManager::Instance(), &manager_);
}

}  // namespace
}  // namespace Gate::Client
