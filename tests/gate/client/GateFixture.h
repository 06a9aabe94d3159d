#pragma once

#include <chrono>
#include <gtest/gtest.h>
#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "framework/core/CoreAssembly.h"
#include "framework/io/IOAssembly.h"
#include "framework/reflect/ReflectionUtil.h"
#include "gate/client/KeyPassport.h"
#include "gate/server/LobbyServer.h"
#include "protocol/codec/CodecAssembly.h"
#include "protocol/messages/MessagesAssembly.h"
#include "tests/framework/core/threading/StepUntil.h"
#include "tests/framework/net/wire/TestServer.h"

namespace Gate::Client {

using Server::LobbyServer;

// Writes down the events of a client, in their order.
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
    // If not 0, the client connects to this port, not to the one that the gate names.
    std::uint16_t GamePort = 0;

    using GateClient::ConnectServer;
    void ConnectServer(const Ref<ClientEnterGateResponse>& gate, ServerCallback callback,
                       OnFailure onFailure = OnFailure::Silent) override {
        if (GamePort != 0) gate->s2c_connectPort = GamePort;
        GateClient::ConnectServer(gate, std::move(callback), onFailure);
    }

protected:
    void OnInitModules() override {
        GateClient::OnInitModules();
        Events = AddModule(Varnis::MakeRef<Recorder>(*this));
    }
};

class Manager : public GateClientManager {
public:
    Ref<GateClient> CreateGateClient() override { return GateClient::Create<TestClient>(); }
};

// A client, and a server on this machine.
class GateFixture : public testing::Test {
protected:
    static void SetUpTestSuite() {
        for (const Varnis::Assembly* assembly : {&Varnis::CoreAssembly(), &Varnis::IO::IOAssembly(),
                                                 &Kavra::MessagesAssembly(), &Kavra::CodecAssembly()})
            Varnis::ReflectionUtil::RegistAssembly(*assembly);
        GateClientConfig::ClientCodecClass = "Kavra.Gen.Client.Serializer";
        GateClientConfig::ServerListUrl = "data/serverlist.xml";
        GateClientConfig::LanguageRootDir = "data/templates/templates_lua/lang";
        GateClientConfig::MakePassport = &KeyPassport::Make;  // as the game does
    }

    GateFixture() { client_->ConnectTimeOut = 10'000; }

    virtual void Frame() { client_->Update(1); }
    // Runs frames until the condition is true.
    template <class Condition>
    void Wait(Condition condition) {
        Varnis::StepUntil(condition, [&] { Frame(); });
    }
    template <class T>
    T Result(Varnis::Task<T> task) {
        Wait([&] { return task.IsCompleted(); });
        return task.GetResult();
    }
    std::int32_t Login(const char* account = "ann", const char* token = "secret") {
        return Result(client_->ConnectGateAndServerAsync(server_->Info(), account, token))->s2c_code;
    }
    template <class RSP>
    Ref<RSP> Ask(const Ref<Varnis::Object>& request) {
        return Ask<RSP>(*client_, request);
    }
    template <class RSP>
    Ref<RSP> Ask(TestClient& client, const Ref<Varnis::Object>& request) {
        return Result(client.GameSession().RequestAsync<RSP>(request));
    }
    // Enters the game with the account's first role. Creates one if there is none.
    void EnterGame() { EnterGame(*client_, "Ann"); }
    void EnterGame(TestClient& client, const char* name) {
        auto create = Varnis::MakeRef<ClientCreateRoleRequest>();
        create->c2s_name = name;
        create->c2s_template_id = 1;
        Ask<ClientCreateRoleResponse>(client, create);
        const auto roles =
            Ask<ClientGetRolesResponse>(client, Varnis::MakeRef<ClientGetRolesRequest>())->s2c_roles;
        auto enter = Varnis::MakeRef<ClientEnterGameRequest>();
        enter->c2s_roleUUID = (*roles)[0]->uuid;
        EXPECT_EQ(Ask<ClientEnterGameResponse>(client, enter)->s2c_code, 200);
    }

    // StartServer brings the server back on the same ports, with the same players.
    void StopServer() {
        settings_.GatePort = server_->GatePort();
        settings_.GamePort = server_->GamePort();
        server_.reset();
        for (const std::uint16_t port : {settings_.GatePort, settings_.GamePort}) closed_.emplace_back(port);
    }
    void StartServer() {
        closed_.clear();
        server_.emplace(settings_);
    }

    Manager manager_;
    // The clock of a client may stand still in a test, so it sends no heartbeat. The server must not close
    // such a connection.
    LobbyServer::Settings settings_{.Silence = std::chrono::hours(1)};
    std::optional<LobbyServer> server_{std::in_place, settings_};
    Ref<TestClient> client_ = manager_.CreateGateClient().Cast<TestClient>();
    Recorder& events_ = *client_->Events;

private:
    std::list<Varnis::WireClient::ClosedServer> closed_;
};

}  // namespace Gate::Client
