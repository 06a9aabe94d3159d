#include "client/modules/BagModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/StoreModule.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/PerRole.h"
#include "protocol/messages/gate/GateMessages.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Gate::Data::Protocol;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

class CheatsThreads : public LobbyFixture {
protected:
    template <class RSP>
    std::int32_t Ask(KavraClient& client, const Ref<Object>& request) {
        return Result(client.GameSession().RequestAsync<RSP>(request))->s2c_code;
    }

    KavraClient& ann_ = Join("ann");
};

// Players still get what they have paid for, and days go on.
TEST_F(CheatsThreads, AFailedServiceHarmsNoOther) {
    int days = 0;
    server_.WithPlayers([&](Gate::Server::Players& players) {
        auto& lobby = players.Lobby();
        lobby.On<Gate::Server::GoodsSpent>().Add([](auto&, const auto&) { throw Exception("broken"); });
        lobby.On<Gate::Server::DayBegan>().Add([](auto&, const auto&) { throw Exception("broken"); });
        lobby.On<Gate::Server::DayBegan>().Add([&](auto&, const auto&) { ++days; });
        lobby.Clock.After(TimeSpan::FromHours(1), [] { throw Exception("broken"); });
    });
    Give(ann_, 2, 480);
    EXPECT_TRUE(Result(ann_.StoreModule->RequestBuyShop(100004, 1)).IsSuccess());
    EXPECT_EQ(ann_.BagModule->GetItemAmountByTemplateID(100004), 1);
    server_.Advance(TimeSpan::FromDays(2));
    EXPECT_EQ(days, 2);
}

// A client can send what no service expects as often as it likes.
TEST_F(CheatsThreads, NobodyFillsTheLog) {
    RecordedLog::Take();
    for (int i = 0; i < 100; ++i) {
        const auto broken = MakeRef<Kavra::Data::Proto::CLGetRaceInfoReq>();
        EXPECT_EQ(Ask<Kavra::Data::Proto::CLGetRaceInfoRsp>(ann_, broken), 500);
    }
    std::vector<std::string> lines = RecordedLog::Take();
    std::erase_if(lines, [](const std::string& line) { return line.find("CLGetRaceInfoReq") == line.npos; });
    ASSERT_EQ(lines.size(), 11u);
    EXPECT_NE(lines.back().find(", 100 times by now"), std::string::npos) << lines.back();

    // Without an account, he sends messages that are too long by another number each time.
    asio::io_context context;
    for (std::uint8_t i = 0; i < 100; ++i) {
        asio::ip::tcp::socket stranger(context);
        stranger.connect({asio::ip::address_v4::loopback(), i % 2 ? server_.GatePort() : server_.GamePort()});
        std::array<std::uint8_t, 25> nonsense{4, i, 0, 255};
        asio::error_code isThrownOut;
        stranger.send(asio::buffer(nonsense));
        stranger.receive(asio::buffer(nonsense), 0, isThrownOut);
        EXPECT_TRUE(isThrownOut);
    }
    lines = RecordedLog::Take();
    std::erase_if(lines, [](const std::string& line) { return line.find("cannot be read") == line.npos; });
    ASSERT_EQ(lines.size(), 11u);
    EXPECT_NE(lines.back().find(", 100 times by now"), std::string::npos) << lines.back();
}

// Answers can be far longer than the requests for them.
TEST_F(CheatsThreads, NoListIsEndless) {
    const auto ask = [&](int count) {
        const auto request = MakeRef<Kavra::Data::Proto::CLGetRaceInfoReq>();
        request->RoleId = MakeRef<Array<Text>>(count);
        return Ask<Kavra::Data::Proto::CLGetRaceInfoRsp>(ann_, request);
    };
    EXPECT_EQ(ask(2000), 200);
    EXPECT_THROW(ask(2001), std::exception);
}

TEST_F(CheatsThreads, RolesThatEndLeaveNothingToOthers) {
    KavraClient& bea = Join("bea");
    const auto mails = [&] {
        int count = 0;
        WithPlayer(
            ann_, [&](auto& player) { count = player.template Get<Gate::Server::MailBox>().Mails->Count(); });
        return count;
    };
    const int before = mails();
    ASSERT_EQ(Result(bea.FriendModule->AddFriend(ann_.CharacterModule->GetRoleId())), 200);
    ASSERT_EQ(mails(), before + 1);
    const auto remembered = [&](const auto& action) {
        server_.WithPlayers([&](Gate::Server::Players& players) {
            action(players.Lobby().Get<Gate::Server::PerRole<int>>());
        });
    };
    remembered([&](auto& all) { all[bea.CharacterModule->GetRoleId()] = 1; });
    auto end = MakeRef<ClientDeleteRoleRequest>();
    end->c2s_role_uuid = ann_.CharacterModule->GetRoleId();
    EXPECT_NE(Ask<ClientDeleteRoleResponse>(bea, end), 200) << "somebody else's";
    end->c2s_role_uuid = bea.CharacterModule->GetRoleId();
    EXPECT_NE(Ask<ClientDeleteRoleResponse>(bea, end), 200) << "it is in the game";
    ASSERT_EQ(Ask<ClientExitGameResponse>(bea, MakeRef<ClientExitGameRequest>()), 200);
    ASSERT_EQ(Ask<ClientDeleteRoleResponse>(bea, end), 200);
    EXPECT_EQ(mails(), before);
    remembered([](const auto& all) { EXPECT_TRUE(all.empty()); });

    auto begin = MakeRef<ClientCreateRoleRequest>();
    for (const char* const name : {"", " \t", "Bartholomew"}) {
        begin->c2s_name = name;
        EXPECT_EQ(Ask<ClientCreateRoleResponse>(bea, begin),
                  ClientCreateRoleResponse::CODE_CREATE_ROLE_INVAILD)
            << name;
    }
    // Nor does one account keep newcomers of its network out, by roles that it begins and ends.
    int begun = 0;
    for (; begun < 70; ++begun) {
        begin->c2s_name = "Bea" + std::to_string(begun);
        const auto answer = Result(bea.GameSession().RequestAsync<ClientCreateRoleResponse>(begin));
        if (answer->s2c_code != 200) break;
        end->c2s_role_uuid = answer->s2c_role->uuid;
        ASSERT_EQ(Ask<ClientDeleteRoleResponse>(bea, end), 200);
    }
    EXPECT_LT(begun, 10);
    Join("cyd");
}

TEST_F(CheatsThreads, WhoMissedTheAnswerEntersAgain) {
    auto create = MakeRef<ClientCreateRoleRequest>();
    create->c2s_name = "Anna";
    ASSERT_EQ(Ask<ClientCreateRoleResponse>(ann_, create), 200);
    auto enter = MakeRef<ClientEnterGameRequest>();
    enter->c2s_roleUUID = ann_.CharacterModule->GetRoleId();
    EXPECT_EQ(Ask<ClientEnterGameResponse>(ann_, enter), 200);
    EXPECT_TRUE(Result(ann_.StoreModule->C2S_GetPurchaseRestrictions())) << "she is in the game";
    server_.WithPlayers(
        [&](Gate::Server::Players& players) { enter->c2s_roleUUID = players.All().back()->Id(); });
    EXPECT_EQ(Ask<ClientEnterGameResponse>(ann_, enter), ClientEnterGameResponse::CODE_LOGIC_ALREADY_LOGIN);
}

// When a server pushes nonsense, the client stays, and so does its next answer.
TEST_F(CheatsThreads, EmptyPushesHarmNoClient) {
    int kinds = 0;
    for (const TypeInfo* const type : MessagesAssembly().Types()) {
        if (type->Id() == 0 || !TypeOf<Varnis::Protocol::Notify>().IsAssignableFrom(*type)) continue;
        server_.Push(type->CreateToRead().As<Ref<Object>>());
        ++kinds;
    }
    EXPECT_GT(kinds, 30);
    EXPECT_TRUE(Result(ann_.StoreModule->C2S_GetPurchaseRestrictions()));
    for (int frame = 0; frame < 5; ++frame) ann_.Update(1);
    EXPECT_TRUE(ann_.GameSession().IsConnected());
}

}  // namespace
}  // namespace Kavra::Client
