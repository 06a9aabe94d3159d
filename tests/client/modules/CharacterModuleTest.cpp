#include "client/modules/CharacterModule.h"
#include "client/modules/RaceModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/News.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/EveryCall.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::SeasonInfoEnum;

namespace Kavra::Client {
namespace {

using Modules::CharacterModule;

class CharacterModuleThreads : public LobbyFixture {
protected:
    template <class T>
    static Ref<ArrayList<T>> ListOf(std::initializer_list<T> items) {
        return MakeRef<ArrayList<T>>(items);
    }

    KavraClient& ann_ = Join("ann");
    CharacterModule& character_ = *ann_.CharacterModule;
};

TEST_F(CharacterModuleThreads, NewPlayersGetALetter) {
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        const auto& mails = *player.Get<Gate::Server::MailBox>().Mails;
        ASSERT_EQ(mails.Count(), 1);
        const Gate::Data::MailData& letter = **mails.Values().begin();
        EXPECT_TRUE(letter.text.View().starts_with("Hello ann!\n")) << letter.text.View();
        const auto annex = letter.content.Cast<MessageDataEx>()->annex.Cast<MailAnnexData>();
        EXPECT_EQ((*annex->AnnexList)[0]->num, 500);
    });
}

// A refused change has changed nothing, and a granted one is there before the answer.
TEST_F(CharacterModuleThreads, TheProfileFollowsItsRules) {
    CharacterModule& it = character_;
    Give(ann_, 3, 60);
    Give(ann_, 6002, 1);
    for (std::int32_t id = 104001; id <= 104009; ++id) Give(ann_, id, 1);
    const auto expect = [&](const char* what, const Task<bool>& change, const auto& answer,
                            std::int32_t code) {
        const bool isDone = Result(change);
        EXPECT_EQ(answer->s2c_code, code) << what;
        EXPECT_EQ(isDone, code == 200) << what;
    };
    using Code = KavraResponse;
    const auto rename = [&](const char* name) { return Result(it.ChangeNameRequest(name)).Code(); };
    EXPECT_EQ(rename("  "), Code::CODE_ERROR_NEW_NAME);
    EXPECT_EQ(rename("123456789"), Code::CODE_ERROR_NEW_NAME) << "too long";
    EXPECT_EQ(rename("王 八羔子"), Code::CODE_ERROR_NEW_NAME) << "unkind";
    EXPECT_EQ(rename("ann"), Code::CODE_ERROR_NAME_EXIST) << "her own";
    EXPECT_EQ(rename(" ann "), Code::CODE_ERROR_NAME_EXIST) << "it looks the same";
    EXPECT_EQ(rename(" Bea "), 200);
    EXPECT_EQ(rename("Cyd"), Code::CODE_ERROR_ItemNotEnough) << "without diamonds";
    EXPECT_EQ(it.GetRoleName(), "Bea");

    const auto& sign = it.last_ClientUpdateSignResponse;
    expect("a long sign", it.ChangeSignRequest(std::string(31, 'a')), sign, Code::CODE_ERROR_NEW_SIGN);
    expect("an unkind sign", it.ChangeSignRequest("A Jolly DickHead"), sign, Code::CODE_ERROR_NEW_SIGN);
    expect("a sign", it.ChangeSignRequest("Hop!"), sign, 200);
    EXPECT_EQ(it.RoleInfo->role_sign, "Hop!");

    const auto& icon = it.last_ClientUpdateIconResponse;
    expect("the first picture", it.ChangeIconRequest(3002, 4001), icon, Code::CODE_HEAD_NO_CHANGE);
    expect("a picture", it.ChangeIconRequest(3001, 4001), icon, 200);
    expect("not her picture", it.ChangeIconRequest(3003, 4001), icon, Code::CODE_ERROR_ItemNotEnough);
    expect("a card as a picture", it.ChangeIconRequest(6002, 4001), icon, Code::CODE_ERROR_ItemNotEnough);
    EXPECT_EQ(it.RoleInfo->iconId, 3001u);

    const auto& tags = it.last_ClientUpdateTagResponse;
    expect("tags", it.ChangeTagRequest(ListOf<std::uint32_t>({1, 2, 3})), tags, 200);
    expect("four tags", it.ChangeTagRequest(ListOf<std::uint32_t>({1, 2, 3, 4})), tags,
           Code::CODE_TAG_OVERPLUS);
    expect("no tag", it.ChangeTagRequest(ListOf<std::uint32_t>({99})), tags, Code::CODE_ERROR_TEMPLATE);
    expect("a tag twice", it.ChangeTagRequest(ListOf<std::uint32_t>({1, 1})), tags,
           Code::CODE_ERROR_TEMPLATE);
    EXPECT_EQ(it.RoleInfo->tags->Count(), 3);

    const auto& card = it.last_ClientUpdateShowBgResponse;
    expect("a card", it.ChangeShowBgRequest(6002), card, 200);
    expect("the same card", it.ChangeShowBgRequest(6002), card, Code::CODE_BG_NO_CHANGE);
    expect("not her card", it.ChangeShowBgRequest(6003), card, Code::CODE_ERROR_ItemNotEnough);
    const auto& title = it.last_ClientUpdateShowTitleResponse;
    expect("a title", it.ChangeShowTitleRequest(5001), title, 200);
    expect("the same title", it.ChangeShowTitleRequest(5001), title, Code::CODE_TITLE_NO_CHANGE);

    const auto& shown = it.last_ClientUpdateShowAvatarResponse;
    expect("clothes", it.ChangeShowAvatarRequest(104001, true), shown, 200);
    expect("clothes again", it.ChangeShowAvatarRequest(104001, true), shown, Code::CODE_SHOWED_AVATAR);
    expect("hair", it.ChangeShowAvatarRequest(100001, true), shown, Code::CODE_ERROR_ItemNotEnough);
    expect("clothes away", it.ChangeShowAvatarRequest(104001, false), shown, 200);
    expect("clothes away again", it.ChangeShowAvatarRequest(104001, false), shown,
           Code::CODE_SHOW_OUT_AVATAR);

    EXPECT_FALSE(Result(it.ChangeHideDataRequest(false)));
    EXPECT_EQ(it.last_ClientUpdateHideDataResponse, nullptr) << "it was so, and nobody was asked";
    EXPECT_TRUE(Result(it.ChangeHideDataRequest(true)));
    EXPECT_TRUE(it.RoleInfo->is_hide_data);
}

TEST_F(CharacterModuleThreads, PlayersSeeAndLikeEachOther) {
    const KavraClient& bea = Join("bea");
    const Text id = bea.CharacterModule->GetRoleId();
    const auto likes = [&] { return Result(character_.GetOtherPlayerDetailInfo(id)); };
    EXPECT_FALSE(likes()->IsLike);
    EXPECT_EQ(Result(character_.DoLikeReq(id)), 200);
    EXPECT_EQ(Result(character_.DoLikeReq(id)), 500) << "once a day";
    EXPECT_EQ(Result(character_.DoLikeReq(character_.GetRoleId())), 500);
    EXPECT_EQ(Result(character_.DoLikeReq("nobody")), 500);
    EXPECT_TRUE(likes()->IsLike);
    EXPECT_EQ(Result(character_.GetRankInfo(""))->LikedRoleList->Count(), 1);
    server_.Advance(TimeSpan::FromDays(1));
    EXPECT_EQ(Result(character_.DoLikeReq(id)), 200);
    EXPECT_EQ(likes()->LikeCount, 2);
    EXPECT_EQ(Result(character_.GetRankInfo(id))->LikeWeek, 2);
    server_.Advance(TimeSpan::FromDays(7));
    EXPECT_EQ(Result(character_.GetRankInfo(id))->LikeWeek, 0);

    EXPECT_EQ(Result(character_.GetOtherPlayerInfo(id))->name, "bea");
    EXPECT_EQ(Result(character_.GetOtherPlayerInfo("nobody")), nullptr);
    const auto snaps = Result(character_.GetMultiplayerSnap(ArrayOf<Text>({id, character_.GetRoleId(), id})));
    ASSERT_EQ(snaps->Count(), 3);
    EXPECT_EQ((*snaps)[1]->name, "ann");
    WithPlayer(bea, [](Gate::Server::Player& player) {
        player.Lobby().On<Gate::Server::ItemUsed>()(player, Gate::Server::ItemUsed{8001});
    });
    EXPECT_EQ(Result(character_.GetRoleNameWithColor(id)), "[color=#C93050]bea[/color]");
    EXPECT_EQ(Result(character_.GetRoleNameWithColor(character_.GetRoleId())), "ann");
    EXPECT_THROW(Result(character_.GetRoleNameWithColor("nobody")), NullReferenceException);
}

TEST_F(CharacterModuleThreads, FlagsAreEarnedAndEnd) {
    using Flags = CharacterModule::Flags;
    const auto set = [&](const char* key, std::int32_t value) {
        return Result(character_.SetFlag(MakeRef<Flags>(Flags{{key, value}})));
    };
    EXPECT_TRUE(set("dRedPrixGame", 2));
    EXPECT_FALSE(set("dRedPrixGame", 3));
    EXPECT_FALSE(set("fCount_skills", 2));
    EXPECT_FALSE(Result(character_.SetFlag(MakeRef<Flags>(Flags{{"redTicket", 2}, {"fCount_skills", 2}}))));
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        for (const char* key : {"wCount_clubStars", "fCount_skills"})
            Gate::Server::Flags::Add(player, key, 5);
    });
    const auto flags = [&] {
        const auto keys =
            ArrayOf<Text>({"dRedPrixGame", nullptr, "redTicket", "wCount_clubStars", "fCount_skills"});
        std::string text;
        for (const auto& [key, value] : *Result(character_.GetFlag(keys))) text += std::to_string(value);
        return text;
    };
    EXPECT_EQ(flags(), "2055");
    server_.Advance(TimeSpan::FromHours(11));
    EXPECT_EQ(flags(), "2055") << "an hour before midnight";
    server_.Advance(TimeSpan::FromHours(1));
    EXPECT_EQ(flags(), "0055");
    server_.Advance(TimeSpan::FromDays(4));
    EXPECT_EQ(flags(), "0005") << "Monday";
    Until([&] { return character_.RoleInfo->loginDayNum == 6; });
    EXPECT_EQ(Join("bea").CharacterModule->RoleInfo->loginDayNum, 1u) << "from her first minute on";
}

TEST_F(CharacterModuleThreads, TheSeasonCountsRaces) {
    const auto race = [&](std::int32_t kind, std::int32_t rank) {
        Data::Proto::CLSubmitGameEndDataReq report;
        report.GamePlayMode = kind;
        report.forwardDistance = 700;
        report.raceItem = MakeRef<Data::Proto::SeasonRaceItem>();
        report.raceItem->rank = rank;
        report.raceItem->isWin = rank < 10;
        report.raceItem->isChampion = rank == 1;
        WithPlayer(ann_, [&](Gate::Server::Player& player) {
            player.Lobby().On<Gate::Server::Raced>()(player, Gate::Server::Raced{report, 3});
        });
    };
    EXPECT_TRUE(character_.IsNew());
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 900;
    });
    race(1, 1);
    race(1, 4);
    race(3, 20);
    race(4, 5);
    const auto season = Result(character_.MatchDetailInfoRequest(3, character_.GetAccountUuid()));
    const std::pair<SeasonInfoEnum, std::int32_t> expected[] = {
        {SeasonInfoEnum::avgRank, 75000},      {SeasonInfoEnum::winRate, 7500},
        {SeasonInfoEnum::speedAvgRank, 25000}, {SeasonInfoEnum::survivalRaceCount, 1},
        {SeasonInfoEnum::teamRaceCount, 0},    {SeasonInfoEnum::forwardDistance, 2800},
        {SeasonInfoEnum::championCount, 1},    {SeasonInfoEnum::speedRaceChampionCount, 1},
    };
    for (const auto& [key, value] : expected) EXPECT_EQ(season->Get(key), value);
    const auto next = Result(character_.MatchDetailInfoRequest(4, character_.GetRoleId()));
    EXPECT_EQ(next->Get(SeasonInfoEnum::winRate), 0);
    EXPECT_EQ(next->Get(SeasonInfoEnum::segmentScore), 900) << "points carry over";
    EXPECT_EQ(Result(character_.GetOtherPlayerDetailInfo(character_.GetRoleId()))->TotalMatchCount, 4);
    EXPECT_FALSE(character_.IsNew());

    CharacterModule& bea = *Join("bea").CharacterModule;
    EXPECT_NE(Result(bea.MatchDetailInfoRequest(3, character_.GetRoleId())), nullptr);
    EXPECT_TRUE(Result(character_.ChangeHideDataRequest(true)));
    EXPECT_EQ(Result(bea.MatchDetailInfoRequest(3, character_.GetRoleId())), nullptr);
}

TEST_F(CharacterModuleThreads, OthersSeeTheCardAlone) {
    const Text id = character_.GetRoleId();
    WithPlayer(ann_, [](Gate::Server::Player& player) {
        player.Role->role_sign = "Hello!";
        player.Role->exp = 500;
        player.Role->location = "Anhui";
        player.Get<Data::Proto::QuenRaceInfo>().segmentScore = 70;
        player.Get<Data::Proto::QuenRaceInfo>().RaceList->Add(MakeRef<Data::Proto::SeasonRaceItem>());
    });
    const KavraClient& bea = Join("bea");
    const auto isCard = [](const Data::Info::QuenRoleInfo& role) {
        return role.role_sign == "Hello!" && role.exp == 0 && role.location.IsNullOrEmpty() &&
               role.Avatar->avatar->Count() > 0 && role.Avatar->OutfitSaving == nullptr;
    };
    const auto racesFor = [&](const KavraClient& client) {
        const auto details = Result(client.CharacterModule->GetOtherPlayerDetailInfo(id));
        const auto profiles = Result(client.RaceModule->C2S_GetRaceInfoByUid(ArrayOf<Text>({id})));
        EXPECT_EQ(details->CurrentSegment, 70);
        EXPECT_EQ((*profiles)[0]->segmentScore, 70);
        return std::pair(details->RaceList->Count(), (*profiles)[0]->RaceList->Count());
    };
    EXPECT_TRUE(isCard(*Result(bea.CharacterModule->GetOtherPlayerInfo(id))));
    EXPECT_TRUE(isCard(*Result(bea.CharacterModule->GetOtherPlayerDetailInfo(id))->RoleSnap));
    EXPECT_EQ(Result(character_.GetOtherPlayerDetailInfo(id))->RoleSnap->exp, 500);
    EXPECT_EQ(racesFor(bea), std::pair(1, 0));
    EXPECT_TRUE(Result(character_.ChangeHideDataRequest(true)));
    EXPECT_EQ(racesFor(bea), std::pair(0, 0));
    EXPECT_EQ(racesFor(ann_), std::pair(1, 1));
}

template <auto Operation, class... Args>
auto Ask(Args... args) {
    return [=](KavraClient& client) { return (client.CharacterModule.Get()->*Operation)(args...); };
}
Text Own(KavraClient& client) {
    return client.CharacterModule->GetRoleId();
}

INSTANTIATE_TEST_SUITE_P(
    Character, EveryCallThreads,
    testing::Values(Calls{
        {"GetCharacter", Ask<&CharacterModule::C2S_GetCharacterRequest>()},
        {"CreateCharacter", Ask<&CharacterModule::C2S_CreateCharacterRequest>("", nullptr)},
        {"EnterGame",
         [](KavraClient& client) {
             return client.CharacterModule->C2S_CharacterEnterGameRequest(Own(client), "");
         }},
        {"ChangeName", Ask<&CharacterModule::ChangeNameRequest>("a")},
        {"ChangeSign", Ask<&CharacterModule::ChangeSignRequest>("a")},
        {"ChangeShowAvatar", Ask<&CharacterModule::ChangeShowAvatarRequest>(1, true)},
        {"ChangeIcon", Ask<&CharacterModule::ChangeIconRequest>(1, 2)},
        {"ChangeTag", Ask<&CharacterModule::ChangeTagRequest>(nullptr)},
        {"ChangeShowBg", Ask<&CharacterModule::ChangeShowBgRequest>(1)},
        {"ChangeShowTitle", Ask<&CharacterModule::ChangeShowTitleRequest>(1)},
        {"ChangeHideData",
         [](KavraClient& client) {
             return client.CharacterModule->ChangeHideDataRequest(
                 !client.CharacterModule->RoleInfo->is_hide_data);
         }},
        {"BuyMonthCard", Ask<&CharacterModule::BuyMonthCardRequest>()},
        {"ClaimMonthCard", Ask<&CharacterModule::ClaimMonthCardRequest>()},
        {"GetRoleNameWithColor",
         [](KavraClient& client) {
             return client.CharacterModule->GetRoleNameWithColor(EveryCallThreads::SomebodyElse);
         }},
        {"GetOtherPlayerInfo", Ask<&CharacterModule::GetOtherPlayerInfo>("a")},
        {"GetOtherPlayerSnap", Ask<&CharacterModule::GetOtherPlayerSnap>("a")},
        {"GetMultiplayerSnap", Ask<&CharacterModule::GetMultiplayerSnap>(nullptr)},
        {"GetOtherPlayerDetailInfo", Ask<&CharacterModule::GetOtherPlayerDetailInfo>("a")},
        {"MatchDetailInfo", Ask<&CharacterModule::MatchDetailInfoRequest>(1, "a")},
        {"GetRankInfo", Ask<&CharacterModule::GetRankInfo>("")},
        {"DoLike", Ask<&CharacterModule::DoLikeReq>("a")},
        {"GetFlag", Ask<&CharacterModule::GetFlag>(nullptr)},
        {"SetFlag", Ask<&CharacterModule::SetFlag>(nullptr)},
    }));

}  // namespace
}  // namespace Kavra::Client
