#include <fstream>

#include "client/modules/AvatarModule.h"
#include "client/modules/BagModule.h"
#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/GachaModule.h"
#include "client/modules/MailModule.h"
#include "client/modules/RaceModule.h"
#include "client/modules/RankModule.h"
#include "client/modules/StoreModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "tests/client/modules/MatchFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::Table::Data::AvatarPart;

namespace Kavra::Client {
namespace {

class DayInTheLobbyThreads : public MatchFixture {
protected:
    static std::filesystem::path File() {
        static const TempFolder folder;
        return folder / "players.json";
    }
    DayInTheLobbyThreads() : MatchFixture(Settings(File())) {}

    static constexpr std::int32_t kCoins = 2;
    static constexpr std::int32_t kDiamonds = 3;
    static constexpr std::int32_t kHair = 100004;

    static Text IdOf(const KavraClient& client) { return client.CharacterModule->GetRoleId(); }
    static std::int64_t Has(const KavraClient& client, std::int32_t item) {
        return client.BagModule->GetItemAmountByTemplateID(item);
    }

    void MakeFriends(KavraClient& one, KavraClient& other) {
        ASSERT_EQ(Result(one.FriendModule->AddFriend(IdOf(other))), 200);
        const auto applications = Result(other.FriendModule->GetApplyList());
        ASSERT_EQ(applications->Count(), 1);
        ASSERT_EQ(Result(other.FriendModule->AcceptApply(ArrayOf(applications->ToArray()))), 200);
        Until([&] { return one.FriendModule->IsExistFriend(IdOf(other)); });
    }
    // Reports a round, first as the match does and then as the client does.
    void Report(KavraClient& client, std::int32_t rank, bool isThrough) {
        HasPlayed(client, 0, rank, isThrough);
        const auto item = MakeRef<Data::Proto::SeasonRaceItem>();
        item->rank = rank;
        item->isWin = isThrough;
        item->mileage = 400;
        ASSERT_EQ(Result(client.RaceModule->GameAccounts(item, Modules::RaceModule::GamePlayMode::Speed, 0, 0,
                                                         rank, 0, 0, 0, 0, true)),
                  200);
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
    KavraClient& cyd_ = Join("cyd");
};

TEST_F(DayInTheLobbyThreads, ThreePlayersSpendIt) {
    for (KavraClient* const client : {&ann_, &bea_, &cyd_}) Result(client->BagModule->C2S_GetBagInfo());

    // A letter with pocket money, which buys new hair.
    Result(ann_.MailModule->QueryMails(0));
    ASSERT_TRUE(Result(ann_.MailModule->ReadAllMail()));
    ASSERT_EQ(Has(ann_, kCoins), 500);
    ASSERT_TRUE(Result(ann_.StoreModule->C2S_GetPurchaseRestrictions()));
    ASSERT_TRUE(Result(ann_.StoreModule->RequestBuyShop(kHair, 1)).IsSuccess());
    EXPECT_EQ(Has(ann_, kCoins), 20);
    ASSERT_TRUE(Result(ann_.AvatarModule->RequestChangeAvatar(
        ArrayOf({AvatarPart::Hair}), ArrayOf<std::uint32_t>({kHair}), 0, nullptr, nullptr)));
    EXPECT_EQ(
        Result(bea_.CharacterModule->GetOtherPlayerInfo(IdOf(ann_)))->Avatar->avatar->Get(AvatarPart::Hair),
        static_cast<std::uint32_t>(kHair));

    // A draw without a ticket costs diamonds.
    Give(ann_, kDiamonds, 100);
    const auto drawn = Result(ann_.GachaModule->GachaponOnce(1));
    ASSERT_EQ(drawn->Count(), 1);
    EXPECT_EQ(Has(ann_, kDiamonds), 70);

    // Being in the game today is a task.
    const auto done = Result(ann_.TaskModule->GetTaskById(2001));
    ASSERT_EQ((*done)[0]->status, TaskStatus::Claimed);
    EXPECT_NE(Result(ann_.TaskModule->ClaimRewards(ArrayOf<std::int32_t>({2001}))), nullptr);

    MakeFriends(ann_, bea_);
    MakeFriends(bea_, cyd_);

    // A club of three.
    Give(ann_, kCoins, 1000);
    Result(ann_.ClubModule->CreateClubRequest("Ducks", 1, 1, 201, 101, "安徽"));
    ASSERT_NE(ann_.ClubModule->ClubData, nullptr);
    const Text club = ann_.ClubModule->ClubData->uuid;
    for (KavraClient* const client : {&bea_, &cyd_}) {
        Result(client->ClubModule->RequestServerJoinClub(club));
        Until([&] { return client->CharacterModule->RoleInfo->club_uuid == club; });
    }

    // Two of them race as a team, against bots.
    ASSERT_TRUE(Result(ann_.GameTeamModule->CreateGameTeam(Race)));
    ASSERT_TRUE(Result(bea_.GameTeamModule->JoinGameTeam(ann_.GameTeamModule->GameTeam()->Teamid)));
    ASSERT_TRUE(Result(bea_.GameTeamModule->GameTeamPrepare(false)));
    const Heard<EventConstants::OnGameMatchRoomCreateDetsimRoom> asked(ann_);
    const Heard<EventConstants::OnGameMatchRoomStartGame> begins(bea_);
    ASSERT_TRUE(Result(ann_.GameTeamModule->StartGameTeamMatch()));
    ASSERT_TRUE(Result(ann_.GameMatchModule->StartMultipleMatch()));
    Wait(10);
    Until([&] { return MembersOf(bea_) == 32 && asked.Events.size() == 1; });
    ASSERT_TRUE(Result(ann_.GameMatchModule->CreateDetsimRoomSuccess()));
    Until([&] { return begins.Events.size() == 1; });
    const std::int64_t before = ann_.CharacterModule->GetExp();
    server_.Advance(TimeSpan::FromMinutes(1));
    Report(ann_, 20, false);
    Report(bea_, 21, false);
    Until([&] { return ann_.CharacterModule->GetExp() > before; });

    // Players whom others like stand on a board.
    ASSERT_EQ(Result(cyd_.CharacterModule->DoLikeReq(IdOf(ann_))), 200);
    ASSERT_EQ(Result(bea_.RankModule->GetRanking(RankingType::Like)), 200);
    const auto board = bea_.RankModule->RankingList->Get(RankingType::Like);
    ASSERT_EQ(board->Count(), 1);
    EXPECT_EQ((*board)[0]->member->role_id, IdOf(ann_));

    // The day after tomorrow, ann comes back, and all of it is still there.
    bool isBack = false;
    ann_.Disconnect();
    server_.Advance(TimeSpan::FromDays(2));
    ann_.OnGameEntered.Add([&](auto&&...) { isBack = true; });
    Enter(ann_, "ann");
    Until([&] { return isBack; });
    EXPECT_EQ(ann_.CharacterModule->RoleInfo->club_uuid, club);
    EXPECT_EQ(Result(ann_.FriendModule->GetFriendList(true))->Count(), 1);

    // All that the players have done is far below the limit for requests.
    server_.WithPlayers([](Gate::Server::Players& players) {
        for (const char* const name : {"ann", "bea", "cyd"}) {
            const Gate::Server::Account& account = players.GetOrAdd(name);
            for (Gate::Server::Budget budget : {account.Work, account.Heard})
                EXPECT_LT(budget.FreeAt(), Gate::Server::Budget::Clock::now()) << name;
        }
    });

    // What all services keep is read as it was written.
    server_.WithPlayers([](Gate::Server::Players& players) { players.Save(); });
    const auto text = [] {
        std::ifstream file(File());
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    const std::string kept = text();
    Gate::Server::Players again(File());
    EXPECT_EQ(again.All().size(), 3u);
    again.Save();
    EXPECT_EQ(text(), kept);
}

}  // namespace
}  // namespace Kavra::Client
