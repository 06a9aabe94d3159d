#include <set>
#include <tuple>

#include "client/modules/BagModule.h"
#include "client/modules/FriendModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Friends.h"
#include "gate/server/Mails.h"
#include "gate/server/News.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::FriendModule;

TEST(FriendModuleTest, SortsWhoIsThereByScore) {
    const auto list = MakeRef<FriendModule::FriendList>();
    const std::tuple<const char*, PlayerState, std::int32_t> friends[] = {
        {"away, good", PlayerState::Offline, 99},
        {"10", PlayerState::Empty, 10},
        {"30", PlayerState::Team, 30},
        {"10 too", PlayerState::Gameing, 10},
        {"away", PlayerState::Offline, 100},
    };
    for (const auto& [name, state, score] : friends) {
        const auto info = MakeRef<FriendInfo>();
        info->RoleId = name;
        info->State = state;
        info->SegmentScore = score;
        list->Add(info);
    }
    std::string order;
    const auto sorted = FriendModule::GetSortedList(list);
    for (const auto& info : *sorted) order += std::string(info->RoleId) + "; ";
    EXPECT_EQ(order, "30; 10 too; 10; away, good; away; ");
    EXPECT_EQ((*list)[0]->RoleId, "away, good") << "the given list stays as it was";
    EXPECT_THROW(FriendModule::GetSortedList(nullptr), NullReferenceException);
}

class FriendModuleThreads : public LobbyFixture {
protected:
    static FriendModule& Friends(const KavraClient& client) { return *client.FriendModule; }
    static Text Id(const KavraClient& client) { return client.CharacterModule->GetRoleId(); }

    std::int32_t Ask(const KavraClient& from, const KavraClient& to) {
        return Result(Friends(from).AddFriend(Id(to)));
    }
    Ref<Array<Ref<FriendModule::Mail>>> Applications(const KavraClient& client) {
        return ArrayOf(Result(Friends(client).GetApplyList())->AsSpan());
    }
    void Befriend(const KavraClient& one, const KavraClient& other) {
        ASSERT_EQ(Ask(one, other), 200);
        ASSERT_EQ(Result(Friends(other).AcceptApply(Applications(other))), 200);
    }
    // The state of the only friend, as the last push has told it.
    static PlayerState Seen(const KavraClient& client) { return (*Friends(client).friendList)[0]->State; }

    const KavraClient& ann_ = Join("ann");
    const KavraClient& bea_ = Join("bea");
};

TEST_F(FriendModuleThreads, FriendsSeeEachOtherComeAndGo) {
    EXPECT_FALSE(Friends(ann_).IsExistFriend(Id(bea_)));
    int updates = 0;
    clients_[0]->Register(EventConstants::OnUpdateFriend, EventHandle0([&] { ++updates; }));
    Befriend(ann_, bea_);
    EXPECT_TRUE(Friends(bea_).IsExistFriend(Id(ann_))) << "the list comes before the answer";
    Until([&] { return updates == 1; });
    EXPECT_EQ((*Friends(ann_).friendList)[0]->RoleSnap->name, "bea");
    EXPECT_EQ(Seen(ann_), PlayerState::Empty);
    EXPECT_EQ(Applications(bea_)->Count(), 0);

    WithPlayer(bea_, [](Player& bea) { Gate::Server::Friends::SetState(bea, PlayerState::Team); });
    Until([&] { return Seen(ann_) == PlayerState::Team; });
    clients_[1]->Dispose();
    Until([&] { return Seen(ann_) == PlayerState::Offline; });
    const KavraClient& beaAgain = Join("bea");
    Until([&] { return Seen(ann_) == PlayerState::Empty; });

    EXPECT_EQ(Result(Friends(ann_).DelFriend(Id(beaAgain), "")), 200);
    EXPECT_EQ(Friends(ann_).friendList->Count(), 0);
    Until([&] {
        return Friends(beaAgain).friendList != nullptr && Friends(beaAgain).friendList->Count() == 0;
    });
    EXPECT_EQ(Result(Friends(ann_).DelFriend(Id(beaAgain), "")), 500) << "no friend any more";

    Befriend(ann_, beaAgain);
    Until([&] { return Friends(ann_).IsExistFriend(Id(beaAgain)); });
    WithPlayer(beaAgain,
               [](Player& bea) { bea.Lobby().On<Gate::Server::RoleEnds>()(bea, Gate::Server::RoleEnds{}); });
    Until([&] { return Friends(ann_).friendList->Count() == 0; });
}

TEST_F(FriendModuleThreads, FriendsSeeANewNameMottoPictureAndColour) {
    constexpr std::int32_t kDiamonds = 3, kInk = 8001;
    Befriend(ann_, bea_);
    Until([&] { return Friends(ann_).IsExistFriend(Id(bea_)); });
    const auto seen = [&] { return (*Friends(ann_).friendList)[0]; };
    Modules::CharacterModule& bea = *bea_.CharacterModule;
    Give(bea_, kDiamonds, 60);
    EXPECT_EQ(Result(bea.ChangeNameRequest("Bee")).Code(), 200);
    Until([&] { return seen()->RoleSnap->name == "Bee"; });
    EXPECT_TRUE(Result(bea.ChangeSignRequest("Hop!")));
    Until([&] { return seen()->QuenRoleInfo->role_sign == "Hop!"; });
    EXPECT_TRUE(Result(bea.ChangeIconRequest(3001, 4001)));
    Until([&] { return seen()->QuenRoleInfo->iconId == 3001; });
    Give(bea_, kInk, 1);
    Result(bea_.BagModule->C2S_UseItem(kInk, 1));
    Until([&] { return seen()->QuenRoleInfo->nameColorId == kInk; });
}

TEST_F(FriendModuleThreads, ApplicationsAreAnsweredOnce) {
    const KavraClient& cyd = Join("cyd");
    EXPECT_EQ(Ask(ann_, ann_), 500);
    EXPECT_EQ(Result(Friends(ann_).AddFriend("nobody")), 500);
    EXPECT_EQ(Ask(ann_, bea_), 200);
    EXPECT_EQ(Ask(ann_, bea_), CL_AddFriendRsp::CODE_ALREADY_ASKED);
    EXPECT_EQ(Ask(cyd, bea_), 200);

    const auto mails = Applications(bea_);
    ASSERT_EQ(mails->Count(), 2);
    const auto annex = (*mails)[0]->content.Cast<MailAnnexFriendApplyData>();
    EXPECT_EQ(annex->FriendInfo->RoleSnap->name, "ann");
    EXPECT_EQ(annex->FriendInfo->RoleId, Id(ann_));
    const auto first = ArrayOf<Ref<FriendModule::Mail>>({(*mails)[0]});
    EXPECT_EQ(Result(Friends(cyd).AcceptApply(first)), CL_AcceptApplyRsp::CODE_GONE) << "not hers";
    EXPECT_EQ(Applications(bea_)->Count(), 2);
    EXPECT_EQ(Result(Friends(bea_).RefuseApply(first)), 200);
    EXPECT_EQ(Result(Friends(bea_).AcceptApply(first)), CL_AcceptApplyRsp::CODE_GONE);
    EXPECT_EQ(Result(Friends(bea_).AcceptApply(Applications(bea_))), 200);
    EXPECT_EQ(Result(Friends(bea_).GetFriendList(true))->Count(), 1);
    EXPECT_EQ(Ask(cyd, bea_), CL_AddFriendRsp::CODE_ALREADY_FRIENDS);
}

// Otherwise thirty players could fill somebody's list for good.
TEST_F(FriendModuleThreads, WhoeverWasRefusedAsksAgainTomorrow) {
    const auto refuse = [&] {
        EXPECT_EQ(Ask(ann_, bea_), 200);
        EXPECT_EQ(Result(Friends(bea_).RefuseApply(Applications(bea_))), 200);
        EXPECT_EQ(Ask(ann_, bea_), CL_AddFriendRsp::CODE_ALREADY_ASKED);
    };
    refuse();
    server_.Advance(TimeSpan::FromDays(1));
    refuse();
    EXPECT_EQ(Ask(bea_, ann_), 200);
    EXPECT_EQ(Result(Friends(ann_).RefuseApply(Applications(ann_))), 200);
    EXPECT_EQ(Ask(ann_, bea_), 200) << "bea has changed her mind";
}

TEST_F(FriendModuleThreads, TwoWhoAskEachOtherAreFriends) {
    ASSERT_EQ(Ask(ann_, bea_), 200);
    EXPECT_EQ(Ask(bea_, ann_), 200);
    EXPECT_TRUE(Friends(bea_).IsExistFriend(Id(ann_)));
    Until([&] { return Friends(ann_).IsExistFriend(Id(bea_)); });
    for (const KavraClient* const one : {&ann_, &bea_}) EXPECT_EQ(Applications(*one)->Count(), 0);
}

// When one applicant is gone, the others get their answer all the same.
TEST_F(FriendModuleThreads, WhatIsGoneKeepsNobodyFromRefusingTheOthers) {
    const KavraClient& cyd = Join("cyd");
    ASSERT_EQ(Ask(ann_, bea_), 200);
    ASSERT_EQ(Ask(cyd, bea_), 200);
    const auto seen = Applications(bea_);
    WithPlayer(bea_, [&](Player& bea) {
        Gate::Server::Friends::Befriend(bea, *bea.Lobby().Players.Find(Id(ann_)));
    });
    EXPECT_EQ(Result(Friends(bea_).RefuseApply(seen)), 200);
    EXPECT_EQ(Applications(bea_)->Count(), 0);
    EXPECT_EQ(Result(Friends(bea_).GetFriendList(true))->Count(), 1) << "ann stays";
}

TEST_F(FriendModuleThreads, ABadgeTellsOfNewApplications) {
    const auto hasBadge = [&] {
        const std::string key(Gate::Server::Friends::kBadge);
        return Result(bea_.CharacterModule->GetFlag(ArrayOf<Text>({key})))->Get(key) == 1;
    };
    EXPECT_FALSE(hasBadge());
    ASSERT_EQ(Ask(ann_, bea_), 200);
    EXPECT_TRUE(hasBadge());
    Applications(bea_);
    EXPECT_FALSE(hasBadge()) << "seen";
    ASSERT_EQ(Ask(Join("cyd"), bea_), 200);
    EXPECT_TRUE(hasBadge());
    WithPlayer(bea_, [](Player& bea) {
        for (const auto& one : Gate::Server::Friends::ApplicationsTo(bea))
            Gate::Server::Friends::Forget(bea, *one.From);
    });
    EXPECT_FALSE(hasBadge()) << "nobody wants anything any more";
}

// The player's own list is full before the other one's, and only then the applications of the day are
// counted.
TEST_F(FriendModuleThreads, FriendshipHasLimits) {
    const auto fill = [](Player& player, int count) {
        auto& friends = *player.Get<QuenFriendInfo>().FriendList;
        friends.Clear();
        for (int i = 0; i < count; ++i) {
            auto info = MakeRef<FriendInfo>();
            auto& account = player.Lobby().Players.GetOrAdd("crowd");
            while (account.Roles->Count() <= i) player.Lobby().Players.AddRole(account, "one of many", 0);
            info->RoleId = (*account.Roles)[i]->Info->uuid;
            friends.Add(info);
        }
    };
    WithPlayer(bea_, [&](Player& bea) { fill(bea, 50); });
    EXPECT_EQ(Ask(ann_, bea_), 1002);
    WithPlayer(ann_, [&](Player& ann) { fill(ann, 50); });
    EXPECT_EQ(Ask(ann_, bea_), 1001);
    WithPlayer(bea_, [&](Player& bea) { fill(bea, 0); });
    EXPECT_EQ(Ask(bea_, ann_), 1002);
    WithPlayer(ann_, [&](Player& ann) { fill(ann, 49); });
    EXPECT_EQ(Ask(bea_, ann_), 200);
    WithPlayer(bea_, [&](Player& bea) { fill(bea, 50); });
    EXPECT_EQ(Result(Friends(ann_).AcceptApply(Applications(ann_))), 1002);
    WithPlayer(bea_, [&](Player& bea) { fill(bea, 0); });
    const KavraClient& cyd = Join("cyd");
    EXPECT_EQ(Ask(cyd, ann_), 200);
    EXPECT_EQ(Result(Friends(ann_).AcceptApply(Applications(ann_))), 1001) << "one too many";
    EXPECT_EQ(Result(Friends(ann_).AcceptApply(ArrayOf<Ref<FriendModule::Mail>>({(*Applications(ann_))[0]}))),
              200);

    std::vector<Text> crowd;
    WithPlayer(bea_, [&](Player& bea) {
        for (const auto& role : *bea.Lobby().Players.GetOrAdd("crowd").Roles)
            crowd.push_back(role->Info->uuid);
    });
    for (int i = 0; i < 19; ++i) EXPECT_EQ(Result(Friends(bea_).AddFriend(crowd[i])), 200);
    EXPECT_EQ(Result(Friends(bea_).AddFriend(crowd[19])), 1003) << "20 a day";
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Result(Friends(bea_).AddFriend(crowd[19])), 200);
    WithPlayer(bea_, [&](Player& bea) {
        Player& popular = *bea.Lobby().Players.Find(crowd[20]);
        for (int i = 0; i < 30; ++i) {
            auto mail = MakeRef<Gate::Data::MailData>();
            auto annex = MakeRef<MailAnnexFriendApplyData>();
            annex->FriendInfo = MakeRef<FriendInfo>();
            annex->FriendInfo->RoleId = crowd[i];
            mail->content = annex;
            Gate::Server::Mails::Send(popular, mail);
        }
    });
    EXPECT_EQ(Result(Friends(bea_).AddFriend(crowd[20])), 1000);
}

TEST_F(FriendModuleThreads, OthersAreFound) {
    Join("cyd");
    const auto names = [&](const Task<Ref<FriendModule::FriendList>>& task) {
        std::set<std::string> found;
        const auto list = Result(task);
        for (const auto& info : *list) found.emplace(info->RoleSnap->name);
        return found;
    };
    using Names = std::set<std::string>;
    EXPECT_EQ(names(Friends(ann_).GetRecommendList()), (Names{"bea", "cyd"}));
    EXPECT_EQ(names(Friends(ann_).SearchPlayer("a")), Names{"bea"}) << "never oneself";
    EXPECT_EQ(names(Friends(ann_).SearchPlayer("EA")), Names{"bea"});
    EXPECT_EQ(names(Friends(ann_).SearchPlayer(bea_.CharacterModule->GetDigitId())), Names{"bea"});
    EXPECT_EQ(Result(Friends(ann_).SearchPlayer("")), nullptr);
    Befriend(ann_, bea_);
    EXPECT_EQ(names(Friends(ann_).GetRecommendList()), Names{"cyd"});

    EXPECT_EQ(names(Friends(ann_).GetLastMatchMembers()), Names{});
    WithPlayer(ann_, [&](Player& ann) {
        ann.Lobby().On<Gate::Server::RaceBegan>()(
            ann, Gate::Server::RaceBegan{.Maps = {}, .Racers = {Id(ann_), Id(bea_)}});
    });
    EXPECT_EQ(names(Friends(ann_).GetLastMatchMembers()), Names{"bea"});
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.FriendModule.Get()->*Operation)(args...); };
}

INSTANTIATE_TEST_SUITE_P(Friend, EveryCallThreads,
                         testing::Values(Calls{
                             {"GetFriendList", Ask<&FriendModule::GetFriendList>(true)},
                             {"GetFriendListReq", Ask<&FriendModule::GetFriendListReq>()},
                             {"GetRecommendList", Ask<&FriendModule::GetRecommendList>()},
                             {"SearchPlayer", Ask<&FriendModule::SearchPlayer>("a")},
                             {"GetLastMatchMembers", Ask<&FriendModule::GetLastMatchMembers>()},
                             {"GetApplyList", Ask<&FriendModule::GetApplyList>()},
                             {"AddFriend", Ask<&FriendModule::AddFriend>("a")},
                             {"AcceptApply", Ask<&FriendModule::AcceptApply>(nullptr)},
                             {"RefuseApply", Ask<&FriendModule::RefuseApply>(nullptr)},
                             {"DelFriend", Ask<&FriendModule::DelFriend>("a", "b")},
                         }));

}  // namespace
}  // namespace Kavra::Client
