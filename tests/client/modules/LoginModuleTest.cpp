#include "client/modules/LoginModule.h"
#include "framework/core/util/MD5.h"
#include "gate/client/KeyPassport.h"
#include "tests/client/modules/ClientFixture.h"

using namespace Varnis;

namespace Kavra::Client {
namespace {

class LoginModuleThreads : public ClientFixture {
protected:
    // As the game does.
    static void SetUpTestSuite() {
        ClientFixture::SetUpTestSuite();
        Config::MakePassport = &Gate::Client::KeyPassport::Make;
    }
    static void TearDownTestSuite() { Config::MakePassport = nullptr; }
    ~LoginModuleThreads() override { client_->Dispose(); }

    bool Connect() {
        const Task<bool> isIn = client_->LoginModule->Connect();
        Wait(*client_, [&] { return isIn.IsCompleted(); });
        return isIn.GetResult();
    }
    std::int32_t Code() const { return client_->LoginModule->response->s2c_code; }

    KavraClientManager manager_{"en"};
    Ref<KavraClient> client_ = manager_.CreateClient();
};

TEST_F(LoginModuleThreads, TellsWhetherThePlayerIsIn) {
    Modules::LoginModule& login = *client_->LoginModule;
    login.ServerID = "7";
    EXPECT_FALSE(Connect());
    EXPECT_EQ(login.response, nullptr);

    login.ServerID = "1";
    EXPECT_TRUE(Connect());
    const auto answer = login.response;
    login.ServerID = "7";
    EXPECT_FALSE(Connect()) << "the answer is that of the login before";
    EXPECT_EQ(login.response, answer);
    login.ServerID = "1";

    server_.Change([](LobbyServer::Rules& rules) { rules.GateCode = 503; });
    EXPECT_FALSE(Connect());
    EXPECT_EQ(Code(), 503);
    server_.Change([](LobbyServer::Rules& rules) { rules = {.RefusesConnections = true}; });
    EXPECT_FALSE(Connect());
    EXPECT_EQ(Code(), 500);
}

TEST_F(LoginModuleThreads, WaitsInTheQueue) {
    server_.Change([](LobbyServer::Rules& rules) {
        rules.QueueLength = 2;
        rules.QueueStepMS = 10;
    });
    EXPECT_TRUE(Connect());
    EXPECT_TRUE(client_->GameSession().IsConnected());

    server_.Change([](LobbyServer::Rules& rules) {
        rules.QueueLength = 2;
        rules.QueueStepMS = 100'000;
    });
    client_->OnGateQueueUpdated.Add([](const auto&) { ADD_FAILURE() << "nobody moves"; });
    const Task<bool> isIn = client_->LoginModule->Connect();
    Wait(*client_, [&] { return client_->GateSession().IsHandshake(); });
    client_->Disconnect();
    Wait(*client_, [&] { return isIn.IsCompleted(); });
    EXPECT_FALSE(isIn.GetResult());
    EXPECT_FALSE(client_->GameSession().IsConnected());
}

TEST_F(LoginModuleThreads, PlayersComeBackAfterALossAndAfterALogOut) {
    EXPECT_TRUE(Connect());
    bool isLost = false;
    client_->OnGameDisconnected.Add([&](auto&, auto) { isLost = true; });
    server_.Cut();
    Wait(*client_, [&] { return isLost; });
    EXPECT_TRUE(Connect());

    client_->LoginModule->AccountID = "ann";
    const Task<bool> cutOff = client_->LoginModule->Connect();
    // The gate has let the player in. This listener leaves the game server time to do the same.
    while (!client_->GateSession().IsHandshake()) std::this_thread::yield();
    client_->OnGateEntered.Add(
        [](const auto&) { std::this_thread::sleep_for(std::chrono::milliseconds(50)); });
    client_->Dispose();
    client_->Update(1);
    EXPECT_FALSE(cutOff.GetResult());
    const KavraClientManager next("en");
    client_ = next.CreateClient();
    EXPECT_EQ(client_->LoginModule->AccountID, "demo482");
    EXPECT_TRUE(Connect());
    client_->Dispose();
}

TEST_F(LoginModuleThreads, NoTokenStandsInALog) {
    RecordedLog::Take();
    const std::string secret = "open sesame";
    client_->LoginModule->Token = secret;
    EXPECT_TRUE(Connect());
    const std::string session(client_->LoginModule->response->s2c_session_token);
    client_->LoginModule->Token = "another";
    EXPECT_FALSE(Connect());
    server_.Cut();
    client_->Update(1);

    const std::vector<std::string> log = RecordedLog::Take();
    EXPECT_GT(log.size(), 6u);
    for (const std::string& token : {secret, CMD5::CalculateMD5(secret), session}) {
        ASSERT_NE(token, "");
        for (const std::string& entry : log) EXPECT_EQ(entry.find(token), std::string::npos) << entry;
    }
    server_.WithPlayers([&](Gate::Server::Players& players) {
        EXPECT_TRUE(players.GetOrAdd("demo482").TokenDigest.View().starts_with("key "));
    });
}

}  // namespace
}  // namespace Kavra::Client
