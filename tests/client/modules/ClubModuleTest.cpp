#include "client/modules/ClubModule.h"
#include "client/modules/MailModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

using Gate::Server::Player;
using Modules::ClubDetail;
using Modules::ClubModule;
using Code = KavraResponse;

class ClubModuleThreads : public LobbyFixture {
protected:
    static ClubModule& Club(const KavraClient& client) { return *client.ClubModule; }
    static Text Id(const KavraClient& client) { return client.CharacterModule->GetRoleId(); }

    // Founds a club in which applicants of any rank below 20 wait until they are let in.
    std::int32_t Found(const KavraClient& client, const char* name, std::int32_t rank = 1,
                       std::int32_t autoRank = 20) {
        Result(Club(client).CreateClubRequest(name, rank, autoRank, 201, 101, "安徽"));
        return Club(client).last_ClientCreateClubResponse->s2c_code;
    }
    std::int32_t Apply(const KavraClient& client, const Text& club) {
        return Result(Club(client).RequestServerJoinClub(club)).Code();
    }
    std::int32_t Answer(const KavraClient& client, bool isIn, std::initializer_list<Text> applicants) {
        return Result(Club(client).RequestServerLookRequestOperateList(isIn, ArrayOf(applicants))).Code();
    }
    std::int32_t Quit(const KavraClient& client) {
        Result(Club(client).QuitClubRequest());
        return Club(client).last_ClientQuitClubResponse->s2c_code;
    }
    // Sends a request without the checks of the module.
    template <class RSP, class REQ>
    std::int32_t Send(KavraClient& client, const Ref<REQ>& request) {
        return Result(client.GameSession().RequestAsync<RSP>(request))->s2c_code;
    }
    std::int32_t PutOut(KavraClient& client, const KavraClient& member) {
        const auto request = MakeRef<ClientKickMemberRequest>();
        request->RoleID = Id(member);
        return Send<ClientKickMemberResponse>(client, request);
    }
    std::int32_t SetPosition(KavraClient& client, const KavraClient& member, ClubPositions position) {
        const auto request = MakeRef<ClientAdjustClubPositionsRequest>();
        request->roleID = Id(member);
        request->pos = position;
        return Send<ClientAdjustClubPositionsResponse>(client, request);
    }
    void JoinClubOf(const KavraClient& leader, const KavraClient& member) {
        ASSERT_EQ(Apply(member, Club(leader).ClubData->uuid), 200);
        ASSERT_EQ(Answer(leader, true, {Id(member)}), 200);
        Until([&] { return Club(member).ClubData != nullptr; });
    }
    std::string LastLetter(const KavraClient& client) {
        std::string title;
        WithPlayer(client, [&](Player& player) {
            for (const auto& mail : player.Get<Gate::Server::MailBox>().Mails->Values())
                title = mail->title.Str();
        });
        return title;
    }

    KavraClient& ann_ = Join("ann");
    KavraClient& bea_ = Join("bea");
};

TEST_F(ClubModuleThreads, AClubIsPaidForAndItsNameIsItsOwn) {
    const auto coins = [&] {
        std::int64_t count = 0;
        WithPlayer(ann_, [&](Player& player) { count = Gate::Server::Bags::Count(player, 2); });
        return count;
    };
    EXPECT_EQ(Found(ann_, "Toads"), Code::CODE_ERROR_ItemNotEnough);
    Give(ann_, 2, 3000);
    Give(bea_, 2, 3000);
    const std::int64_t before = coins();
    EXPECT_EQ(Found(ann_, "T"), Code::CODE_ERROR_NEW_NAME);
    EXPECT_EQ(Found(ann_, "Toadstool"), Code::CODE_ERROR_NEW_NAME);
    EXPECT_EQ(Found(ann_, "Toads", 21), Code::CODE_ERROR_TEMPLATE);
    EXPECT_EQ(coins(), before);
    EXPECT_EQ(Club(ann_).ClubData, nullptr);
    int changes = 0;
    const Subscription subscription = Club(ann_).OnClubStateChanged.Subscribe([&] { ++changes; });
    EXPECT_EQ(Found(ann_, " Toads "), 200);
    EXPECT_EQ(Club(ann_).ClubData->Name, "Toads");
    EXPECT_EQ(coins(), before - 1000);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(ann_.CharacterModule->RoleInfo->club_uuid, Club(ann_).ClubData->uuid);
    EXPECT_EQ(Club(ann_).ClubLog->FileName, Club(ann_).ClubData->uuid);
    EXPECT_EQ(Found(ann_, "Frogs"), Code::CODE_ERROR_AlreadyJoinedAClub);
    EXPECT_EQ(Found(bea_, "Toads "), Code::CODE_ERROR_ClubNameIsAlreadyInUsed);
    EXPECT_EQ(Found(bea_, "Frogs"), 200);

    EXPECT_EQ(Club(ann_).Search("o")->Count(), 0) << "nobody has asked for the list";
    EXPECT_EQ(Result(Club(ann_).GetClubSnapByClubUid(Club(bea_).ClubData->uuid))->Captain->name, "bea");
    const auto found = [&](const char* text) {
        std::string names;
        const auto clubs = Club(ann_).Search(text);
        for (const auto& club : *clubs) names += club->name.Str() + " ";
        return names;
    };
    EXPECT_EQ(found("o"), "Toads Frogs ");
    EXPECT_EQ(found("1002"), "Frogs ");
    EXPECT_EQ(found("toad"), "");
    EXPECT_EQ(Result(Club(ann_).ClientGetClubDetail("no club")), nullptr);

    EXPECT_EQ(Quit(ann_), 200) << "the last one closes the club";
    EXPECT_EQ(Club(ann_).ClubData, nullptr);
    EXPECT_EQ(Result(Club(ann_).GetSelfClub()), nullptr);
    EXPECT_EQ(Result(Club(ann_).ClientGetClubListRequest(0, 0))->Count(), 1);
}

TEST_F(ClubModuleThreads, ApplicantsComeInByTheRules) {
    Give(ann_, 2, 3000);
    ASSERT_EQ(Found(ann_, "Toads", 2), 200);
    const Text club = Club(ann_).ClubData->uuid;
    EXPECT_EQ(Apply(bea_, club), Code::CODE_ERROR_LessThenConditions);
    EXPECT_EQ(Apply(bea_, "no club"), Code::CODE_ERROR_ClubNotFind);
    EXPECT_TRUE(Result(Club(ann_).ModifyClubRequest("Toads", 201, 102, "", 1, 20, "")));
    EXPECT_EQ(Club(ann_).ClubData->LogoBg, 102);

    int asked = 0;
    Club(ann_).OnClubApplyChanged.Add(EventHandle0([&] { ++asked; }));
    EXPECT_EQ(Apply(bea_, club), 200);
    Until([&] { return asked == 1; });
    EXPECT_EQ(Apply(bea_, club), Code::CODE_ERROR_DuplicateApply);
    EXPECT_EQ(Answer(bea_, true, {Id(bea_)}), Code::CODE_ERROR_ClubNotFind);
    EXPECT_EQ((*Result(Club(ann_).ClientGetApplyList()))[0]->name, "bea");
    EXPECT_EQ(Answer(ann_, true, {Id(bea_), Id(bea_)}), Code::CODE_ERROR_MemberNotFound);
    EXPECT_EQ(Answer(ann_, false, {Id(bea_)}), 200);
    EXPECT_EQ(Answer(ann_, true, {Id(bea_)}), Code::CODE_ERROR_MemberNotFound);
    const auto applicants = [&](auto change) {
        WithPlayer(ann_, [&](Player& player) { change(*Gate::Server::Clubs::Of(player)->Applicants); });
    };
    applicants([](auto& all) {
        for (int i = 0; i < 30; ++i) all.Add(std::to_string(i));
    });
    EXPECT_EQ(Apply(bea_, club), ClientApplyClubResponse::CODE_ERROR_TooManyApplicants);
    applicants([](auto& all) { all.Clear(); });
    EXPECT_EQ(Apply(bea_, club), 200);
    EXPECT_EQ(Answer(ann_, true, {Id(bea_)}), 200);
    Until([&] { return Club(bea_).ClubData != nullptr; });
    EXPECT_EQ(bea_.CharacterModule->RoleInfo->club_uuid, club);
    EXPECT_EQ(LastLetter(bea_), "You are in!");
    EXPECT_EQ(Club(ann_).ClubData->Member->Count(), 2);
    ASSERT_EQ(Club(ann_).ClubLog->List->Count(), 1);
    EXPECT_EQ((*Club(ann_).ClubLog->List)[0]->PlayerName, "bea");
    EXPECT_TRUE(Result(Club(ann_).IsClubMember(Id(bea_))));

    EXPECT_TRUE(Result(Club(ann_).ModifyClubRequest("", 201, 102, "", 1, 1, "")));
    KavraClient& cyd = Join("cyd");
    EXPECT_EQ(Apply(cyd, club), 200);
    EXPECT_EQ(Club(cyd).ClubData->Member->Count(), 3) << "high enough to come in at once";
    WithPlayer(ann_, [&](Player& player) {
        auto& account = player.Lobby().Players.GetOrAdd("crowd");
        for (int i = 3; i < 25; ++i)
            Gate::Server::Clubs::Join(player.Lobby().Players.AddRole(account, "one of many", 0),
                                      *Gate::Server::Clubs::Of(player));
    });
    EXPECT_EQ(Apply(Join("dan"), club), Code::CODE_ERROR_ClubMembershipIsFull);
}

// A member can do nothing to another one of the same rank.
TEST_F(ClubModuleThreads, RanksSayWhoMayDoWhat) {
    KavraClient& cyd = Join("cyd");
    Give(ann_, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    JoinClubOf(ann_, bea_);
    JoinClubOf(ann_, cyd);
    constexpr std::int32_t denied = Code::CODE_ERROR_Insufficient_Permissions;
    EXPECT_EQ(PutOut(bea_, cyd), denied);
    EXPECT_EQ(PutOut(bea_, ann_), denied);
    EXPECT_EQ(PutOut(ann_, ann_), denied);
    EXPECT_EQ(SetPosition(bea_, bea_, ClubPositions::Leader), denied);
    EXPECT_EQ(SetPosition(ann_, ann_, ClubPositions::Member), denied);
    EXPECT_EQ(SetPosition(ann_, bea_, static_cast<ClubPositions>(3)), 500);
    EXPECT_EQ(Answer(bea_, true, {}), denied);
    EXPECT_FALSE(Result(Club(bea_).ModityClubNotice("Mine now")));
    EXPECT_FALSE(Result(Club(bea_).ModifyClubRequest("Frogs", 201, 101, "", 1, 1, "")));
    Result(Club(bea_).RequestServerKickOutClub(Id(cyd)));
    EXPECT_EQ(Club(bea_).last_ClientKickMemberResponse, nullptr) << "was not even asked";

    Result(Club(ann_).AdjustMemberPosition(Id(bea_), ClubPositions::Manager));
    Until([&] { return Club(bea_).GetClubMemberInfo(Id(bea_))->Power == ClubPositions::Manager; });
    Result(Club(bea_).RequestServerKickOutClub(Id(cyd)));
    Until([&] { return Club(cyd).ClubData == nullptr && Club(ann_).ClubData->Member->Count() == 2; });
    EXPECT_TRUE(cyd.CharacterModule->RoleInfo->club_uuid.IsNullOrEmpty());
    EXPECT_EQ(Club(cyd).Detail, nullptr);
    EXPECT_EQ(LastLetter(cyd), "A letter from your club");
    EXPECT_EQ(PutOut(bea_, cyd), Code::CODE_ERROR_MemberNotFound);

    EXPECT_EQ(SetPosition(ann_, bea_, ClubPositions::Leader), 200);
    EXPECT_EQ(Club(ann_).ClubData->CaptainID, Id(bea_));
    EXPECT_EQ(SetPosition(ann_, bea_, ClubPositions::Member), denied);
    EXPECT_EQ(Quit(bea_), 200) << "a manager is there to lead it";
    Until([&] { return Club(ann_).ClubData->CaptainID == Id(ann_); });
    EXPECT_EQ(Quit(ann_), 200);
    EXPECT_EQ(PutOut(ann_, bea_), Code::CODE_ERROR_ClubNotFind);
}

TEST_F(ClubModuleThreads, TheNoticeChangesThreeTimesAWeek) {
    Give(ann_, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    const auto change = [&](const Text& notice) { return Result(Club(ann_).ModityClubNotice(notice)); };
    EXPECT_FALSE(change(std::string(61, 'a')));
    EXPECT_FALSE(change("What a Dickhead"));
    for (const char* notice : {"One", "Two", "Three", "Three"}) EXPECT_TRUE(change(notice));
    EXPECT_FALSE(change("Four"));
    EXPECT_EQ(Club(ann_).ClubData->Notice, "Three");
    server_.Advance(TimeSpan::FromDays(5));
    EXPECT_TRUE(change("Four"));
    Result(Club(ann_).RequestServerModifyClubNotice(4, "", 0, 108, 0, 0));
    EXPECT_EQ(Club(ann_).ClubData->LogoBg, 108);
    Result(Club(ann_).RequestServerModifyClubNotice(1, "", 108, 0, 0, 0));
    EXPECT_EQ(Club(ann_).last_ClientChangeAllianceInfoResponse->s2c_code, Code::CODE_ERROR_TEMPLATE);
}

TEST_F(ClubModuleThreads, MembersEarnPointsTogether) {
    KavraClient& cyd = Join("cyd");
    for (const KavraClient* const client : {&ann_, &cyd}) Give(*client, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    ASSERT_EQ(Found(cyd, "Frogs"), 200);
    JoinClubOf(ann_, bea_);
    const auto earn = [&](const KavraClient& client, std::int64_t stars, Data::ItemSourceEnum source) {
        WithPlayer(client, [&](Player& player) { Gate::Server::Bags::Give(player, {9, stars}, source); });
    };
    earn(ann_, 1500, Data::ItemSourceEnum::TASK_REWARD);
    earn(ann_, 30, Data::ItemSourceEnum::EMAIL);  // of an earlier week
    earn(bea_, 600, Data::ItemSourceEnum::GAME_REWARD);
    earn(cyd, 20, Data::ItemSourceEnum::GAME_REWARD);
    Until([&] { return Club(ann_).ClubData->TotalScore == 2130; });
    EXPECT_EQ(Club(ann_).ClubData->Level, 2);
    EXPECT_EQ(Club(ann_).ClubData->WeekGamePoints, 600u);
    EXPECT_EQ(Club(ann_).GetClubCurLvTemplate()->max_member, 28);
    EXPECT_EQ(Club(ann_).GetMemberRank(Id(ann_)), 1);
    EXPECT_EQ(Club(ann_).GetMemberRank(Id(bea_)), 2);
    EXPECT_EQ(Result(Club(ann_).GetClubMemberByGamePointRank(1)), Id(bea_));
    EXPECT_EQ(Result(Club(ann_).GetClubMemberByGamePointRank(3)), nullptr);
    EXPECT_EQ(Club(cyd).GetMyClubRank(), 0) << "nobody has asked for the ranking";
    EXPECT_EQ(Result(Club(cyd).GetClubPointWeekRankAndLastWeekChampoin()), nullptr);
    EXPECT_EQ(Club(cyd).GetMyClubRank(), 2);
    WithPlayer(bea_,
               [](Player& player) { EXPECT_EQ(Gate::Server::Flags::Get(player, "wCount_clubStars"), 2100); });

    earn(bea_, 4000, Data::ItemSourceEnum::GAME_REWARD);
    Until([&] { return Club(ann_).GetMemberRank(Id(ann_)) == 2; });
    EXPECT_EQ(Quit(bea_), 200);
    Until([&] { return Club(ann_).GetMemberRank(Id(ann_)) == 1; });
    EXPECT_EQ(Result(Club(ann_).GetClubMemberByGamePointRank(1)), Id(ann_));

    server_.Advance(TimeSpan::FromDays(5));
    Until([&] { return Club(ann_).ClubData->WeekScore == 0; });
    EXPECT_EQ(Club(ann_).ClubData->LastWeekScore, 6100u);
    EXPECT_EQ(Result(Club(cyd).GetClubPointWeekRankAndLastWeekChampoin())->name, "Toads");
    EXPECT_EQ(Club(cyd).GetMyClubRank(), 1) << "nobody has points yet";
    for (const KavraClient* const client : {&ann_, &cyd}) EXPECT_EQ(Letters(*client, 4), 1);
    Result(ann_.MailModule->QueryTotalMails());
    for (const auto& [letter, mail] : HashMap(*ann_.MailModule->Mails))
        if (mail->alias == "4") Result(ann_.MailModule->ReceivedMailAnnex(ArrayOf<Text>({letter})));
    Until([&] { return Club(ann_).ClubData->TotalScore == 6430; });
    EXPECT_EQ(Club(ann_).ClubData->WeekScore, 0u) << "the stars of a letter finish no chests";
    server_.Advance(TimeSpan::FromDays(7));
    EXPECT_EQ(Result(Club(cyd).GetClubPointWeekRankAndLastWeekChampoin()), nullptr);
}

TEST_F(ClubModuleThreads, ChestsThatAreFilledWhileAMemberIsAwayComeByLetter) {
    constexpr std::int32_t letter = 14, inSecond = 4, inFourth = 2025;
    Give(ann_, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    JoinClubOf(ann_, bea_);
    bea_.Disconnect();
    WaitForLoss(bea_);
    WithPlayer(ann_, [](Player& player) {
        Gate::Server::Bags::Give(player, {9, 250}, Data::ItemSourceEnum::GAME_REWARD);
    });
    server_.Advance(TimeSpan::FromDays(7));
    Enter(bea_, "bea");
    EXPECT_EQ(InLetters(bea_, letter).Count(inSecond), 1);
    EXPECT_EQ(InLetters(bea_, letter).Count(inFourth), 0) << "it was not full";
}

TEST_F(ClubModuleThreads, TheGameOfTheDayIsOneThatIsLeft) {
    const auto race = [&](GameMode mode, int times) {
        WithPlayer(ann_, [&](Player& player) {
            const Gate::Server::RaceBegan news{.GameMode = mode, .Maps = {}};
            for (int i = 0; i < times; ++i) player.Lobby().On<Gate::Server::RaceBegan>()(player, news);
        });
        return Result(Club(ann_).GetClubGameType());
    };
    EXPECT_EQ(race(GameMode::CLUB, 4), ClubGameType::normalMode);
    EXPECT_EQ(race(GameMode::RANK, 1), ClubGameType::normalMode);
    EXPECT_EQ(race(GameMode::CLUB, 1), ClubGameType::oneturnMode);
    EXPECT_EQ(race(GameMode::CLUBCURLING, 3), ClubGameType::normalMode);

    const auto check = [&](GameMode mode) {
        std::int32_t code = 200;
        WithPlayer(ann_, [&](Player& player) {
            player.Lobby().On<Gate::Server::MatchWanted>()(player, Gate::Server::MatchWanted{mode, 1, code});
        });
        return code;
    };
    EXPECT_EQ(check(GameMode::CLUB), Code::CODE_ERROR_ClubNotFind);
    EXPECT_EQ(check(GameMode::RANK), 200);
    Give(ann_, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    EXPECT_EQ(check(GameMode::CLUB), Code::CODE_ERROR_GameCountNotEnough);
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(check(GameMode::CLUB), 200);
}

// Members stay while they are away, and a role that is deleted leaves the club to another one.
TEST_F(ClubModuleThreads, MembersComeGoAndEnd) {
    Give(ann_, 2, 1000);
    ASSERT_EQ(Found(ann_, "Toads"), 200);
    JoinClubOf(ann_, bea_);
    Result(Result(Club(bea_).GetSelfClub())->Members(*bea_.CharacterModule));
    const Text ann = Id(ann_);
    const auto state = [&] { return Club(bea_).Detail->members->Get(ann)->onlineState; };
    EXPECT_EQ(state(), 1);
    clients_[0]->Dispose();
    Until([&] { return state() == 2; });
    server_.WithPlayers([&](Gate::Server::Players& players) {
        Player& player = *players.Find(ann);
        players.Lobby().On<Gate::Server::RoleEnds>()(player, Gate::Server::RoleEnds{});
        players.DeleteRole(players.GetOrAdd("ann"), ann);
    });
    Until([&] { return Club(bea_).ClubData->CaptainID == Id(bea_); });
    EXPECT_EQ(Result(Club(bea_).Detail->Members(*bea_.CharacterModule))->Count(), 1);
}

TEST_F(ClubModuleThreads, ADetailAsksAgainWhenItMayHaveChanged) {
    const auto detail = MakeRef<ClubDetail>();
    detail->Data = MakeRef<ClubData>();
    detail->Data->Member = MakeRef<ArrayList<Text>>();
    detail->Data->Member->AddRange(std::vector<Text>{Id(ann_), Id(bea_)});
    detail->Data->CaptainID = Id(ann_);
    Modules::CharacterModule& character = *ann_.CharacterModule;
    const auto members = [&] { return Result(detail->Members(character)); };
    EXPECT_EQ(members()->Count(), 2);
    detail->Data->Member->RemoveAt(0);
    EXPECT_EQ(members()->Count(), 2);
    detail->SetDirty();
    EXPECT_EQ(members()->Count(), 1);

    EXPECT_EQ(Result(detail->CaptainInfo(character)), character.RoleInfo);
    EXPECT_EQ(character.last_ClientGetPlayerInfoResponse, nullptr) << "the own record is here";
    detail->Data->CaptainID = Id(bea_);
    EXPECT_EQ(Result(detail->CaptainInfo(character))->name, "bea");
    EXPECT_EQ(Result(detail->CaptainSnap(character))->name, "bea");
    const auto last = character.last_ClientGetPlayerSnapResponse;
    EXPECT_EQ(Result(detail->CaptainSnap(character))->name, "bea");
    EXPECT_EQ(character.last_ClientGetPlayerSnapResponse, last);

    detail->Data->Member->Add(Id(bea_));
    detail->SetDirty();
    EXPECT_EQ(members()->Count(), 1) << "who is listed twice is there once";
}

// Gives the player a made-up club with one more member, which the player leads.
template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) {
        ClubModule& module = *client.ClubModule;
        const Text& own = client.CharacterModule->GetRoleId();
        client.CharacterModule->RoleInfo->club_uuid = "club";
        module.ClubData = MakeRef<ClubData>();
        module.ClubData->uuid = "club";
        module.ClubData->MemberData = MakeRef<HashMap<Text, Ref<ClubMemberData>>>();
        for (const Text& id : {own, Text("a")})
            module.ClubData->MemberData->Add(id, MakeRef<ClubMemberData>());
        module.ClubData->MemberData->Get(own)->Power = ClubPositions::Leader;
        module.Detail = MakeRef<ClubDetail>();
        module.Detail->Data = module.ClubData;
        module.last_ClientQueryClubListResponse = nullptr;
        return (module.*Operation)(args...);
    };
}

INSTANTIATE_TEST_SUITE_P(
    Club, EveryCallThreads,
    testing::Values(Calls{
        {"GetSelfClub", Ask<&ClubModule::GetSelfClub>()},
        {"IsClubMember", Ask<&ClubModule::IsClubMember>("a")},
        {"Quit", Ask<&ClubModule::QuitClubRequest>()},
        {"Modify", Ask<&ClubModule::ModifyClubRequest>("a", 1, 1, "", 1, 1, "")},
        {"ModifyNotice", Ask<&ClubModule::ModityClubNotice>("a")},
        {"ModifySetting", Ask<&ClubModule::RequestServerModifyClubNotice>(0, "a", 0, 0, 0, 0)},
        {"KickOut", Ask<&ClubModule::RequestServerKickOutClub>("a")},
        {"AdjustPosition", Ask<&ClubModule::AdjustMemberPosition>("a", ClubPositions::Manager)},
        {"GetApplyList", Ask<&ClubModule::ClientGetApplyList>()},
        {"OperateList", Ask<&ClubModule::RequestServerLookRequestOperateList>(true, nullptr)},
        {"GetClubList", Ask<&ClubModule::ClientGetClubListRequest>(0, 0)},
        {"GetClubSnap", Ask<&ClubModule::GetClubSnapByClubUid>("a")},
        {"GetClubDetail", Ask<&ClubModule::ClientGetClubDetail>("a")},
        {"JoinClub", Ask<&ClubModule::RequestServerJoinClub>("a")},
        {"CreateClub", Ask<&ClubModule::CreateClubRequest>("a", 1, 1, 1, 1, "")},
        {"GetGameType", Ask<&ClubModule::GetClubGameType>()},
        {"GetWeekRank", Ask<&ClubModule::GetClubPointWeekRankAndLastWeekChampoin>()},
    }));

}  // namespace
}  // namespace Kavra::Client
