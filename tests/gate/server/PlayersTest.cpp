#include <gtest/gtest.h>

#include "framework/core/CoreAssembly.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/io/IOAssembly.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Players.h"
#include "protocol/messages/MessagesAssembly.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/framework/core/stream/TempFolder.h"
#include "tests/framework/core/threading/RecordedLog.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Gate::Server {
namespace {

class PlayersTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        for (const Assembly* assembly : {&CoreAssembly(), &IO::IOAssembly(), &Kavra::MessagesAssembly()})
            ReflectionUtil::RegistAssembly(*assembly);
    }

    const TempFolder folder_;
    const std::filesystem::path file_ = folder_ / "players.json";
};

TEST_F(PlayersTest, StayBetweenRuns) {
    Text id;
    {
        Players players(file_);
        Account& account = players.GetOrAdd("ann");
        EXPECT_TRUE(account.Knows("open sesame"));
        account.GateToken = account.SessionToken = "good for one run";
        Player& player = players.AddRole(account, "Ann \"一\"", 1);
        id = player.Id();
        player.Role->exp = 1LL << 60;
        auto stack = MakeRef<ItemSnap>();
        stack->num = 7;
        stack->created_time = DateTime::UtcNow();
        player.Get<Bag>().Map->Get(Bag::Bag_Key_Main)->Put("hat", stack);
        auto mail = MakeRef<Gate::Data::MailData>();
        mail->content = MailAnnexData::Create(nullptr);
        player.Get<MailBox>().Mails->Put("a", mail);
        players.Get<QuenRankInfo>().Like = 3;
        players.Save();
    }
    const std::string text = folder_.Read("players.json");
    for (const char* secret : {"open sesame", "good for one run"}) EXPECT_EQ(text.find(secret), text.npos);

    Players players(file_);
    Account& account = players.GetOrAdd("ann");
    EXPECT_FALSE(account.Knows("another"));
    EXPECT_TRUE(account.Knows("open sesame"));
    ASSERT_NE(players.Find(id), nullptr);
    const Player& player = *players.Find(id);
    EXPECT_EQ(player.Role->name, "Ann \"一\"");
    EXPECT_EQ(player.Role->exp, 1LL << 60);
    EXPECT_EQ(player.Get<Bag>().Map->Get(Bag::Bag_Key_Main)->Get("hat")->num, 7);
    EXPECT_NE(player.Get<MailBox>().Mails->Get("a")->content.As<MailAnnexData>(), nullptr);
    EXPECT_EQ(players.Get<QuenRankInfo>().Like, 3);
    EXPECT_NE(players.AddRole(account, "Bea", 1).Role->digitID, player.Role->digitID);
    EXPECT_EQ(folder_.Names(), "/players.json");
}

TEST_F(PlayersTest, ABrokenFileIsSetAside) {
    const std::string misfit = R"({"Accounts":{"ann":{"Roles":[{"Info":7}]}}})";
    for (const std::string& broken : {std::string("{\"Accounts\":{"), misfit, std::string()}) {
        folder_.Write("players.json", broken);
        RecordedLog::Take();
        Players players(file_);
        EXPECT_TRUE(players.All().empty());
        EXPECT_EQ(RecordedLog::Take().size(), 1u);
        players.AddRole(players.GetOrAdd("ann"), "Ann", 1);
        players.Save();
        EXPECT_EQ(Players(file_).All().size(), 1u);
    }
    EXPECT_EQ(folder_.Names(),
              "/players.json/players.json.broken1/players.json.broken2/players.json.broken3");
    EXPECT_EQ(folder_.Read("players.json.broken2"), misfit);
}

}  // namespace
}  // namespace Gate::Server
