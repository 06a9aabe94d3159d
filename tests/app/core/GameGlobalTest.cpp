#include <gtest/gtest.h>

#include "app/core/ClientEvents.h"
#include "app/core/QualityManager.h"
#include "app/core/UITag.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "tests/app/core/RunningClient.h"
#include "tests/platform/engine/view/IdlePainter.h"

namespace Quen {
namespace {

using Kavra::Client::EventConstants;

class GameGlobalTest : public RunningClient {
protected:
    struct Ears : Varnis::ListenerOwner {
        void OnLost() { ++Lost; }
        void OnKicked() { ++Kicks; }
        void OnBack() { ++Back; }
        void OnRole(const Varnis::Ref<Kavra::Data::Info::ServerRoleInfoNotify>&) { ++Roles; }

        int Lost = 0;
        int Kicks = 0;
        int Back = 0;
        int Roles = 0;
        ClientFollower Client;
    };

    GameGlobalTest() {
        ears.Client.Register<&Ears::OnLost>(EventConstants::OnGameDisconnected, &ears);
        ears.Client.Register<&Ears::OnKicked>(EventConstants::Event_ErrorMessage, &ears);
        ears.Client.Register<&Ears::OnBack>(EventConstants::OnReconnectSuccess, &ears);
        ears.Client.Register<&Ears::OnRole>(ClientEvents::Role, &ears);
    }

    using KavraClient = GameGlobal::KavraClient;

    static constexpr const char* Again = "网络已断开，请重连";
    static constexpr const char* GivesUp = "网络异常，即将返回登录界面";

    Ears ears;
};

TEST_F(GameGlobalTest, OpensTheLogin) {
    Start();
    // There is no publisher to wait for, so the window opens at once.
    EXPECT_EQ(windows.Opened, std::vector{UITag::ServerList});
    EXPECT_EQ(application.Quality().Level, 3);
}

TEST_F(GameGlobalTest, DrawsAsTheMachineCanUntilThePlayerChooses) {
    using enum Kavra::Data::SettingTypeEnum;
    application.Quality() = Engine::Quality::Of(0);
    Start();
    EXPECT_EQ(application.Quality().Level, 0);
    EXPECT_EQ(application.Loop().FrameRate(), 60);
    // Both are the defaults as well, but now they are the player's choice.
    GameGlobal::LocalDataModule()->SaveSetting({{GraphicsQuality, 2}, {GameFrameRate, 0}});
    QualityManager::Instance().SetRenderScale(-1);
    global->SetGameFrame(-1);
    EXPECT_EQ(application.Quality().Level, 3);
    EXPECT_EQ(application.Loop().FrameRate(), 30);
}

TEST_F(GameGlobalTest, TheFastestHasNoShadowsWithoutAGraphicsCard) {
    struct Software : Engine::IdlePainter {
        Engine::Machine DescribeGraphics() const override { return {.DrawsInSoftware = true}; }
    } software;
    Start();
    QualityManager& quality = QualityManager::Instance();
    quality.SetRenderScale(0);
    EXPECT_EQ(application.Quality().Level, 1);
    application.SetPainter(&software);
    quality.SetRenderScale(2);
    EXPECT_EQ(application.Quality().Level, 3);
    quality.SetRenderScale(0);
    EXPECT_EQ(application.Quality().Level, 0);
    application.SetPainter(nullptr);
}

TEST_F(GameGlobalTest, OneQuestionBringsThePlayerBack) {
    Start();
    LogIn("ann");
    const Varnis::Ref<KavraClient> client = GameGlobal::Client();
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    EXPECT_EQ(ears.Lost, 1);
    EXPECT_EQ(windows.Answer(), Again);
    EXPECT_TRUE(windows.IsLoading);
    Until([&] { return ears.Back == 1; });
    EXPECT_FALSE(windows.IsLoading);
    EXPECT_EQ(GameGlobal::Client(), client);
    EXPECT_TRUE(client->GameSession().IsConnected());
    EXPECT_TRUE(windows.Questions.empty());
    EXPECT_EQ(windows.Opened, std::vector{UITag::ServerList});
}

TEST_F(GameGlobalTest, WhoeverIsKickedHearsThatAndCanComeBack) {
    Start();
    LogIn("ann");
    server_.Kick("The account has entered from somewhere else.");
    Until([&] { return !windows.Questions.empty() && ears.Kicks == 1; });
    EXPECT_EQ(windows.Answer(), Again);
    Until([&] { return ears.Back == 1; });
    EXPECT_EQ(ears.Kicks, 1);
}

// Each failed attempt raises events of its own, some of them later.
TEST_F(GameGlobalTest, TwoFailedAttemptsLeadBackToTheLogin) {
    Start();
    LogIn("ann");
    const Varnis::Ref<KavraClient> client = GameGlobal::Client();
    server_.Change([](auto& rules) { rules.RefusesConnections = true; });
    server_.Cut();
    for (const char* const question : {Again, Again, GivesUp}) {
        Until([&] { return !windows.Questions.empty(); });
        for (int i = 0; i < 20; ++i) Frame();
        ASSERT_EQ(windows.Questions.size(), 1);
        EXPECT_EQ(windows.Answer(), question);
    }
    EXPECT_EQ(ears.Back, 0);
    EXPECT_EQ(GameGlobal::Client(), nullptr);
    Until([&] { return !windows.Opened.empty(); });
    EXPECT_EQ(windows.Opened, std::vector{UITag::ServerList});
    EXPECT_NE(GameGlobal::Client(), client);
    EXPECT_TRUE(client->IsDisposed());
}

// The lobby was closed, and somebody else has opened his at the same place.
TEST_F(GameGlobalTest, WhereNobodyKnowsHisRoleThePlayerBeginsAtTheLogin) {
    Start();
    LogIn("ann");
    const Gate::Server::LobbyServer other(Settings());
    List(other);
    Gate::Client::GateClientManager::Instance().ServerList->GetServer("1")->address = other.Info()->address;
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    EXPECT_EQ(windows.Answer(), Again);
    Until([&] { return !windows.Questions.empty(); });
    EXPECT_EQ(windows.Answer(), "This lobby does not know your racer. Log in again!");
    EXPECT_EQ(ears.Back, 0);
    Until([&] { return !windows.Opened.empty(); });
    EXPECT_EQ(windows.Opened, std::vector{UITag::ServerList});
    LogIn("ann");
}

TEST_F(GameGlobalTest, LostAgainOnTheWayBackIsOneQuestionMore) {
    Start();
    LogIn("ann");
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    windows.Answer();
    Until([] { return GameGlobal::Client()->GameSession().IsHandshake(); });
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    for (int i = 0; i < 20; ++i) Frame();
    ASSERT_EQ(windows.Questions.size(), 1);
    // The client may have been back for a moment.
    const int before = ears.Back;
    EXPECT_EQ(windows.Answer(), Again);
    Until([&] { return ears.Back > before; });
    EXPECT_FALSE(windows.IsLoading);
}

TEST_F(GameGlobalTest, AfterALogOutEverythingBeginsAnew) {
    Start();
    LogIn("ann");
    const int roles = ears.Roles;
    EXPECT_GT(roles, 0);
    const Varnis::Ref<KavraClient> first = GameGlobal::Client();
    SceneManager& lobby = SceneManager::Instance();
    const int serial = Result(lobby.AddPlayer(GameGlobal::CharacterModule()->RoleInfo));
    lobby.Object().SetActive(false);
    global->LogOut();
    Until([&] { return GameGlobal::Client() != first; });
    EXPECT_EQ(lobby.GetPlayer(serial), nullptr);
    EXPECT_FALSE(lobby.RoleAnim());
    EXPECT_TRUE(lobby.Object().IsActive());
    Until([&] { return !windows.Opened.empty(); });
    EXPECT_TRUE(windows.Questions.empty());
    EXPECT_TRUE(first->IsDisposed());
    EXPECT_EQ(GameGlobal::CharacterModule()->RoleInfo, nullptr);
    LogIn("ben");
    EXPECT_GT(ears.Roles, roles);

    // Only the log-out has hidden the end of its connection. This one is told.
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    EXPECT_EQ(ears.Lost, 1);
    // The connection has ended already, so the log-out does not wait for its end.
    global->LogOut();
    EXPECT_EQ(GameGlobal::Client(), nullptr);
    Until([&] { return GameGlobal::Client() != nullptr; });
    ears.Client.Stop();
    GameGlobal::Fire(EventConstants::OnGameDisconnected);
    EXPECT_EQ(ears.Lost, 1);
}

// The player is not asked to make another character.
TEST_F(GameGlobalTest, WhoWasCutOffAtTheLoginEntersWithTheRoleThatHeHas) {
    Join("ann").Disconnect();
    Start();
    GameGlobal::Client()->LoginModule->AccountID = "ann";
    ASSERT_TRUE(Result(GameGlobal::Client()->LoginModule->Connect()));
    server_.Cut();
    Until([&] { return !windows.Questions.empty(); });
    windows.Answer();
    Until([&] { return ears.Back == 1; });
    EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), "ann");
    EXPECT_EQ(windows.Opened, std::vector{UITag::ServerList});
}

// A login that fails shows a message of its own.
TEST_F(GameGlobalTest, AConnectionThatNeverWasIsNotLost) {
    Start();
    server_.Change([](auto& rules) { rules.RefusesConnections = true; });
    EXPECT_FALSE(Result(GameGlobal::Client()->LoginModule->Connect()));
    for (int i = 0; i < 20; ++i) Frame();
    EXPECT_TRUE(windows.Questions.empty());
    EXPECT_EQ(ears.Lost, 0);
}

using GameGlobalThreads = GameGlobalTest;

TEST_F(GameGlobalThreads, FailuresOfOthersReachTheMainThread) {
    Start();
    LogIn("ann");
    windows.IsLoading = true;
    std::thread([] {
        Varnis::ReportTaskFailure(std::make_exception_ptr(Varnis::Exception("Nobody has awaited it")));
    }).join();
    EXPECT_TRUE(windows.IsLoading);
    Until([&] { return !windows.IsLoading; });
    EXPECT_TRUE(windows.Questions.empty());
}

}  // namespace
}  // namespace Quen
