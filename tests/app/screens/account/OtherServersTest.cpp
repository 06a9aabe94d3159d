#include <asio/co_spawn.hpp>
#include <asio/detached.hpp>
#include <asio/packaged_task.hpp>
#include <asio/post.hpp>
#include <future>

#include "client/modules/LoginModule.h"
#include "client/modules/MailModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/core/log/LoggerFactory.h"
#include "framework/net/TcpListener.h"
#include "framework/uikit/lists/List.h"
#include "gate/client/GateClientManager.h"
#include "gate/server/Connection.h"
#include "protocol/codec/Serializer.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

using namespace Gate::Data::Protocol;
using namespace Kavra::Data::Info;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::Net::TcpListener;
namespace Wire = Varnis::Wire;

// A gate and a game server that others have written. They know the protocol and nothing of this client, and
// let in nobody but Ann, with the password "secret".
class OtherServers {
public:
    OtherServers() {
        role_->uuid = "ann's role";
        role_->name = "Ann";
        role_->Avatar = MakeRef<Kavra::Data::Info::AvatarInfo>();
    }
    ~OtherServers() {
        context_.stop();
        thread_.join();
    }

    // What else they answer, on a thread of their own. Null for nothing.
    std::function<Ref<Varnis::Protocol::Response>(const Ref<Varnis::Object>& request)> Knows =
        [](const auto&) { return nullptr; };

    std::string GateAddress() const { return "127.0.0.1:" + std::to_string(gate_.Place().port()); }
    void PushRole() {
        auto push = MakeRef<Kavra::Data::Info::ServerRoleInfoNotify>();
        push->role = role_;
        Run([&] { inGame_->Push(push); });
    }
    void Cut() {
        Run([&] { inGame_->Close(); });
    }

private:
    using Greet = void (OtherServers::*)(Gate::Server::Connection&, const Ref<Varnis::Object>& user);

    TcpListener::Serve Serve(Greet greet) {
        return [this, greet](asio::ip::tcp::socket socket) {
            const auto connection =
                std::make_shared<Gate::Server::Connection>(std::move(socket), codec_, complaints_, faults_);
            connection->OnHandshake = [this, greet,
                                       &connection = *connection](const Ref<Varnis::Object>& user) {
                (this->*greet)(connection, user);
            };
            asio::co_spawn(context_, connection->Serve(), asio::detached);
        };
    }

    void GreetAtGate(Gate::Server::Connection& connection, const Ref<Varnis::Object>& user) {
        const auto request = user.Cast<ClientEnterGateRequest>();
        auto answer = MakeRef<ClientEnterGateResponse>();
        if (request->c2s_account == "Ann" && request->c2s_token == "5ebe2294ecd0e0f08eab7690d2a6ee69") {
            answer->s2c_accountUUID = "ann's account";
            answer->s2c_connectHost = "0.0.0.0";
            answer->s2c_connectPort = game_.Place().port();
            answer->s2c_connectToken = "of the gate";
            answer->s2c_lastLoginToken = "of the last login";
        } else {
            answer->s2c_code = answer->CODE_NO_ACCOUNT;
        }
        connection.Acknowledge(answer);
    }

    void GreetInGame(Gate::Server::Connection& connection, const Ref<Varnis::Object>& user) {
        const auto request = user.Cast<ClientEnterServerRequest>();
        auto answer = MakeRef<ClientEnterServerResponse>();
        if (request->c2s_account == "ann's account" && request->c2s_gate_token == "of the gate" &&
            request->c2s_login_token == "of the last login") {
            inGame_ = connection.shared_from_this();
            connection.OnMessage = [this](Wire::RecvMessage& message) { Answer(message); };
        } else {
            answer->s2c_code = answer->CODE_ERROR;
        }
        connection.Acknowledge(answer);
    }

    void Answer(Wire::RecvMessage& message) {
        const Ref<Varnis::Object> request = message.ReadBody();
        if (request.As<ClientGetRolesRequest>() != nullptr) {
            auto roles = MakeRef<ClientGetRolesResponse>();
            roles->s2c_roles = MakeRef<Varnis::ArrayList<Ref<Gate::Data::RoleSnap>>>();
            roles->s2c_roles->Add(role_->ToSnap());
            inGame_->Respond(message.MsgSendID, roles);
        } else if (request.As<ClientEnterGameRequest>() != nullptr) {
            inGame_->Respond(message.MsgSendID, MakeRef<ClientEnterGameResponse>());
        } else if (const auto answer = Knows(request)) {
            inGame_->Respond(message.MsgSendID, answer);
        }
    }

    void Run(const std::function<void()>& action) {
        asio::post(context_, std::packaged_task<void()>(action)).get();
    }

    const Ref<Kavra::Data::Info::QuenRoleInfo> role_ = MakeRef<Kavra::Data::Info::QuenRoleInfo>();
    const Ref<const Varnis::IO::IExternalizableFactory> codec_ = MakeRef<Kavra::Gen::Client::Serializer>();
    Gate::Server::Complaints complaints_{Varnis::Log::LoggerFactory::GetLogger("OtherServers")};
    const Gate::Server::Faults faults_;
    asio::io_context context_{1};
    std::shared_ptr<Gate::Server::Connection> inGame_;
    TcpListener gate_{context_, "127.0.0.1", 0, Serve(&OtherServers::GreetAtGate)};
    TcpListener game_{context_, "127.0.0.1", 0, Serve(&OtherServers::GreetInGame)};
    std::thread thread_{[this] { context_.run(); }};
};

class OtherServersTest : public Evening {
protected:
    // As in a game that joins no lobbies of other players.
    OtherServersTest() {
        auto& manager = Gate::Client::GateClientManager::Instance();
        manager.Passport = std::make_unique<Gate::Client::ClientPassportManager>();
        manager.ServerList->GetServer("1")->address = servers_.GateAddress();
    }
    void LogIn(const std::string& name) {
        player->Find("account_input/content")->SetText(name);
        player->Find("password_input/content")->SetText("secret");
        Tap("btn_login");
    }
    void LetAnnIn() {
        LogIn("Ann");
        Until([] { return GameGlobal::Client()->HasEnteredGame(); });
    }
    void Play() {
        LetAnnIn();
        servers_.PushRole();
        Until([] { return GameGlobal::Client()->LoginModule->IsLogind; });
    }
    void Wait(int seconds) {
        for (int frame = 0; frame < seconds * 60; ++frame) Frame();
    }
    static bool IsRefused() { return IsOpen(UITag::Login) || ShowsTip("The login did not work. Try again?"); }

    OtherServers servers_;
};

TEST_F(OtherServersTest, AnnIsInOnceHerRoleHasCome) {
    LetAnnIn();
    Wait(1);
    EXPECT_FALSE(IsRefused());
    EXPECT_FALSE(GameGlobal::Client()->LoginModule->IsLogind);
    servers_.PushRole();
    Until([] { return GameGlobal::Client()->LoginModule->IsLogind; });
    EXPECT_EQ(GameGlobal::CharacterModule()->GetRoleName(), "Ann");
}

TEST_F(OtherServersTest, ALostConnectionIsNoRefusal) {
    LetAnnIn();
    servers_.Cut();
    Until([&] { return CanTap("onlyConfBtn"); });
    Wait(12);
    EXPECT_FALSE(IsRefused());
}

TEST_F(OtherServersTest, WhoeverIsNotLetInIsToldWhy) {
    LogIn("Bea");
    Until([] { return ShowsTip("There is no such player."); });
    LetAnnIn();
    Until([] { return ShowsTip("The login did not work. Try again?"); });  // since no role comes
}

TEST_F(OtherServersTest, ARankingMayOnlySayWhoItIs) {
    servers_.Knows = [](const Ref<Varnis::Object>& request) -> Ref<Varnis::Protocol::Response> {
        if (request.As<CL_GetFriendListReq>() != nullptr) {
            const auto bea = MakeRef<FriendInfo>();
            bea->RoleId = "bea's role";
            auto friends = MakeRef<CL_GetFriendListRsp>();
            friends->FriendList = MakeRef<Varnis::ArrayList<Ref<FriendInfo>>>();
            friends->FriendList->Add(bea);
            return friends;
        }
        if (request.As<CLGetRankingReq>() != nullptr) {
            const auto row = MakeRef<RankPersonInfo>();
            row->member = MakeRef<RankPersonItem>();
            row->member->role_id = "bea's role";
            auto ranking = MakeRef<CLGetRankingRsp>();
            ranking->Members = Varnis::ArrayOf({row});
            return ranking;
        }
        if (request.As<ClientGetMultiplayerSnapRequest>() == nullptr) return nullptr;
        const auto bea = MakeRef<QuenRoleSnap>();
        bea->uuid = "bea's role";
        bea->name = "Bea";
        auto snaps = MakeRef<ClientGetMultiplayerSnapResponse>();
        snaps->s2c_array = Varnis::ArrayOf({bea});
        return snaps;
    };
    Play();
    UIManager::Instance().OpenUI(UITag::RankingList);
    Until([] {
        const auto& board = UIManager::Instance().GetUI(UITag::RankingList)->View();
        const auto row = board->Child<Kui::List>("segment/playerList")->RowAt(0);
        return row && row->Child("playerNameTxt")->Text() == "Bea" &&
               row->Controller("showFriend")->Selected() == 0;  // since she is one
    });
}

TEST_F(OtherServersTest, LettersMayComeInSmallerPages) {
    static constexpr std::int32_t kLetters = 35, kPage = 10;
    servers_.Knows = [](const Ref<Varnis::Object>& request) -> Ref<Varnis::Protocol::Response> {
        if (request.As<QueryTotalMailsRequest>() != nullptr) {
            auto total = MakeRef<QueryTotalMailsResponse>();
            total->total = total->unread_total = kLetters;
            return total;
        }
        const auto wish = request.As<QueryMailsRequest>();
        if (wish == nullptr) return nullptr;
        std::vector<Ref<Gate::Data::MailData>> letters;
        for (std::int32_t i = wish->offset; i < std::min(wish->offset + kPage, kLetters); ++i) {
            letters.push_back(MakeRef<Gate::Data::MailData>());
            letters.back()->uuid = std::to_string(i);
            letters.back()->content = MakeRef<MessageDataEx>();
        }
        auto page = MakeRef<QueryMailsResponse>();
        page->mails = Varnis::ArrayOf(letters);
        return page;
    };
    Play();
    const auto mails = GameGlobal::Client()->MailModule;
    const auto first = mails->QueryMails(0);
    Until([&] { return first.IsCompleted(); });
    const auto all = mails->QueryUnread();
    Until([&] { return all.IsCompleted(); });
    EXPECT_EQ(mails->Mails->Count(), kLetters);
}

}  // namespace
}  // namespace Quen
