#include <fstream>
#include <iterator>

#include "client/modules/ActivityModule.h"
#include "client/modules/ClubModule.h"
#include "client/modules/FriendModule.h"
#include "client/modules/GachaModule.h"
#include "client/modules/MailModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/RedPointModule.h"
#include "client/modules/StoreModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Clubs.h"
#include "gate/server/Flags.h"
#include "gate/server/MailBox.schema.h"
#include "gate/server/Mails.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/mail/Mails.schema.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tests/client/modules/LobbyFixture.h"

using namespace Varnis;
using namespace Kavra::Data::Info;

namespace Kavra::Client {
namespace {

class KeptLobbyThreads : public LobbyFixture {
protected:
    static std::filesystem::path File() {
        static const TempFolder folder;
        return folder / "players.json";
    }
    static LobbyServer::Settings WithFile() {
        LobbyServer::Settings settings = Settings();
        settings.Players = std::make_shared<Gate::Server::Players>(File());
        return settings;
    }

    KeptLobbyThreads() : LobbyFixture(WithFile()) {}
};

TEST_F(KeptLobbyThreads, WhatPlayersDoIsKeptWhileTheServerRuns) {
    KavraClient& ann = Join("ann");
    const Text id = ann.CharacterModule->GetRoleId();
    EXPECT_TRUE(Result(ann.CharacterModule->ChangeSignRequest("Hop!")));
    Until([&] {
        const Gate::Server::Players kept(File());
        const Gate::Server::Player* const player = kept.Find(id);
        return player != nullptr && player->Role->role_sign == "Hop!";
    });
}

// Half of a character cannot stand in JSON. One such text would make the file of all players unreadable.
TEST_F(KeptLobbyThreads, NoTextOfAPlayerSpoilsTheFile) {
    KavraClient& ann = Join("ann");
    for (const std::string& text : {std::string("\xED\xA0\x80"), std::string("\xED\xA0\xBD\xED\xB8\x80"),
                                    std::string("a\0\"", 3), std::string("\xFF\\")}) {
        EXPECT_TRUE(Result(ann.CharacterModule->ChangeSignRequest(text)));
        server_.WithPlayers([&](Gate::Server::Players& players) {
            players.Save();
            EXPECT_EQ(Gate::Server::Players(File()).All().size(), players.All().size())
                << testing::PrintToString(text);
        });
    }
}

// Letters may have any content, and clubs do not belong to a role.
TEST_F(KeptLobbyThreads, MailsAndClubsAreReadAgain) {
    KavraClient& ann = Join("ann");
    KavraClient& bea = Join("bea");
    const Text id = ann.CharacterModule->GetRoleId();
    Give(ann, 2, 1000);
    Result(ann.ClubModule->CreateClubRequest("Toads", 1, 1, 204, 103, "安徽"));
    WithPlayer(ann, [](Gate::Server::Player& player) {
        Gate::Server::Bags::Give(player, {9, 30}, Data::ItemSourceEnum::GAME_REWARD);
    });
    EXPECT_EQ(Result(bea.FriendModule->AddFriend(id)), 200);
    Until([&] {
        const Gate::Server::Players kept(File());
        const Gate::Server::Player* const player = kept.Find(id);
        if (player == nullptr || player->Role->club_uuid.IsNullOrEmpty()) return false;
        const auto mails = player->Look<Gate::Server::MailBox>().Mails->Values();
        const auto club = kept.Clubs.Get(player->Role->club_uuid);
        if (mails.Count() < 2) return false;
        const auto letter = (*mails.begin())->content.Cast<MessageDataEx>()->annex.Cast<MailAnnexData>();
        const auto application = (*std::next(mails.begin()))->content.Cast<MailAnnexFriendApplyData>();
        EXPECT_EQ((*letter->AnnexList)[0]->num, 500);
        EXPECT_EQ(application->FriendInfo->RoleId, bea.CharacterModule->GetRoleId());
        EXPECT_EQ(club->Data->MemberData->Get(id)->Power, ClubPositions::Leader);
        EXPECT_EQ(club->Data->MemberData->Get(id)->WeekGamePoint, 30u);
        EXPECT_EQ(club->Data->WeekScore, 30u);
        EXPECT_EQ(club->Data->Logo, 204);
        EXPECT_EQ(club->Data->LogoBg, 103);
        return true;
    });
}

TEST_F(KeptLobbyThreads, ATimeIsTheSameWhenTheServerStartsAnew) {
    KavraClient& ann = Join("ann");
    constexpr std::int32_t course = 1003;
    Modules::MatchModule& match = *ann.MatchModule;
    ASSERT_EQ(Result(match.C2S_ClientSingleGameRequest(true, course, 0)), 200);
    server_.Advance(TimeSpan::FromMilliseconds(30'120));
    ASSERT_EQ(Result(match.C2S_ClientSingleGameRequest(false, course, 5)), 200);
    EXPECT_GT(match.CostTime, 0);
    const Text id = ann.CharacterModule->GetRoleId();
    Until([&] {
        const Gate::Server::Players kept(File());
        const Gate::Server::Player* const player = kept.Find(id);
        return player && player->Look<Kavra::Data::Proto::QuenRaceInfo>().TimeTrial->TimeTrialResult->Get(
                             course) == match.CostTime;
    });
}

// One damaged bit costs a player. Clubs, friends and letters must still work without the player.
TEST_F(KeptLobbyThreads, WhoIsLostInTheFileIsNowhereElse) {
    KavraClient& ann = Join("Ann");
    KavraClient& bea = Join("Bea");
    KavraClient& cid = Join("Cid");
    const Text annId = ann.CharacterModule->GetRoleId(), beaId = bea.CharacterModule->GetRoleId();
    Result(ann.FriendModule->AddFriend(beaId));
    ASSERT_EQ(Result(bea.FriendModule->AddFriend(annId)), 200);
    Result(ann.FriendModule->AddFriend(cid.CharacterModule->GetRoleId()));
    WithPlayer(ann, [&](Gate::Server::Player& player) {
        Gate::Server::Clubs::Found(player, MakeRef<ClubData>());
        Gate::Server::Clubs::Join(*player.Lobby().Players.Find(beaId), *Gate::Server::Clubs::Of(player));
        // In a new file, each player has a record of his own.
        std::filesystem::remove(File());
        player.Lobby().Players.Save();
    });
    std::string text;
    {
        std::ifstream file(File(), std::ios::binary);
        text = {std::istreambuf_iterator<char>(file), {}};
    }
    for (std::size_t at = 0; (at = text.find("\"name\":\"Ann\"", at)) != text.npos; ++at) text[at + 10] ^= 1;
    folder_.Write("damaged", text);

    const LobbyServer next(Settings(folder_ / "damaged"));
    GoTo(next);
    KavraClient& back = Join("Bea");
    EXPECT_EQ(back.CharacterModule->GetRoleId(), beaId);
    Until([&] { return back.ClubModule->ClubData != nullptr; });
    EXPECT_EQ(back.ClubModule->ClubData->CaptainID, beaId);
    EXPECT_EQ(back.ClubModule->ClubData->Member->Count(), 1);
    EXPECT_EQ(back.FriendModule->friendList->Count(), 0);
    EXPECT_EQ(Result(Join("Cid").FriendModule->GetApplyList())->Count(), 0);
}

// One damaged bit brings back a former text of a club. Bea had been in it, and Cid had applied.
TEST_F(KeptLobbyThreads, AClubThatIsAsItWasTakesNobodyFromAnotherOne) {
    using Gate::Server::Player;
    namespace Clubs = Gate::Server::Clubs;
    KavraClient& ann = Join("Ann");
    KavraClient& bea = Join("Bea");
    KavraClient& cid = Join("Cid");
    const Text annId = ann.CharacterModule->GetRoleId(), beaId = bea.CharacterModule->GetRoleId(),
               cidId = cid.CharacterModule->GetRoleId();
    const std::filesystem::path damaged = folder_ / "damaged";
    Text toads, frogs;
    server_.WithPlayers([&](Gate::Server::Players& players) {
        Player &leader = *players.Find(annId), &member = *players.Find(beaId);
        Clubs::Found(leader, MakeRef<ClubData>());
        const Ref<Gate::Server::KeptClub> club = Clubs::Of(leader);
        toads = club->Data->uuid;
        Clubs::Join(member, *club);
        club->Applicants->Add(cidId);
        const std::string former = JsonUtil::ToOwnJson(Value(club));
        Clubs::Leave(member);
        Clubs::Found(member, MakeRef<ClubData>());
        frogs = member.Role->club_uuid;
        Clubs::Join(*players.Find(cidId), *Clubs::Of(member));
        players.Save();
        std::filesystem::copy_file(File(), damaged);
        Gate::Server::Journal journal(damaged);
        journal.Read();
        journal.Write({{"club/" + toads.Str(), former},
                       {"club/nobody", R"({"Data":{"Member":[],"MemberData":{}},"Applicants":[]})"}});
    });

    LobbyServer next(Settings(damaged));
    GoTo(next);
    KavraClient& back = Join("Bea");
    Until([&] { return back.ClubModule->ClubData != nullptr; });
    EXPECT_EQ(back.ClubModule->ClubData->uuid, frogs);
    EXPECT_EQ(back.ClubModule->ClubData->CaptainID, beaId);
    EXPECT_EQ(back.ClubModule->ClubData->Member->Count(), 2);
    EXPECT_NE(Result(back.ClubModule->ClientGetClubListRequest(0, 0)), nullptr);
    next.WithPlayers([&](Gate::Server::Players& players) {
        EXPECT_FALSE(players.Clubs.ContainsKey("nobody"));
        const auto club = players.Clubs.Get(toads);
        EXPECT_EQ(club->Data->Member->Count(), 1);
        EXPECT_EQ(club->Applicants->Count(), 0);
    });
}

// Ann's club was the first one. Cid's has taken its place, and is behind Bea's when the lobby starts anew.
TEST_F(KeptLobbyThreads, ClubsWithTheSamePointsKeepTheirPlacesAndPrizes) {
    namespace Clubs = Gate::Server::Clubs;
    for (const bool isNew : {true, false}) {
        LobbyServer server(Settings(folder_ / "equals"));
        GoTo(server);
        std::vector<Text> ids;
        for (const char* const name : {"Ann", "Bea", "Cid"})
            ids.push_back(Join(name).CharacterModule->GetRoleId());
        server.WithPlayers([&](Gate::Server::Players& players) {
            if (!isNew) return;
            for (const Text& id : ids) {
                Gate::Server::Player& leader = *players.Find(id);
                Clubs::Found(leader, MakeRef<ClubData>());
                Gate::Server::Bags::Give(leader, {9, 30}, Data::ItemSourceEnum::GAME_REWARD);
                if (id == ids[1]) Clubs::Leave(*players.Find(ids[0]));
            }
        });
        Modules::ClubModule& module = *clients_[1]->ClubModule;
        Result(module.GetClubPointWeekRankAndLastWeekChampoin());
        ASSERT_EQ(module.CurrentWeekRank->Count(), 2);
        EXPECT_EQ((*module.CurrentWeekRank)[0]->CaptainID, ids[1]) << (isNew ? "before" : "after");

        if (!isNew) server.Advance(TimeSpan::FromDays(7));
        const auto prizeOf = [&](const Text& id) {
            std::int64_t prize = 0;
            server.WithPlayers([&](Gate::Server::Players& players) {
                for (const auto& mail : players.Find(id)->Look<Gate::Server::MailBox>().Mails->Values())
                    if (mail->alias == "4") prize = Gate::Server::Mails::AttachedTo(*mail).Count(3);
            });
            return prize;
        };
        EXPECT_EQ(prizeOf(ids[1]), isNew ? 0 : 60);
        EXPECT_EQ(prizeOf(ids[2]), isNew ? 0 : 40);
        GoTo(server_);
    }
}

// The clock of the tests stands on a Wednesday.
TEST_F(KeptLobbyThreads, AWeekThatHasBegunDoesNotBeginAgain) {
    const std::filesystem::path file = folder_ / "weeks";
    const auto pointsAt = [&](const DateTime& moment) {
        LobbyServer::Settings settings = Settings(file);
        settings.Lobby.StandsAt = moment;
        LobbyServer server(settings);
        GoTo(server);
        const Text id = Join("Ann").CharacterModule->GetRoleId();
        std::int64_t points = 0;
        server.WithPlayers([&](Gate::Server::Players& players) {
            Gate::Server::Player& ann = *players.Find(id);
            points = Gate::Server::Bags::Count(ann, 6);
            Gate::Server::Bags::Give(ann, {6, 1}, Data::ItemSourceEnum::GM);
        });
        GoTo(server_);
        return points;
    };
    const DateTime monday(2024, 5, 20, 4);
    EXPECT_EQ(pointsAt(monday), 0);
    EXPECT_EQ(pointsAt(monday - TimeSpan::FromDays(1)), 1) << "somebody has set back the clock";
    EXPECT_EQ(pointsAt(monday), 2);
    EXPECT_EQ(pointsAt(monday + TimeSpan::FromDays(7)), 0);
}

// Without this, no day would begin for the lobby until 2025.
TEST_F(KeptLobbyThreads, AClockThatWasFarAheadIsForgottenAtTheNextStart) {
    const std::filesystem::path file = folder_ / "ahead";
    const DateTime today(2024, 5, 15, 4);
    // What somebody can do once a day, or on its own day.
    struct Day {
        std::int32_t Likes = 0, Eggs = 0, Flag = 0, Letters = 0, Sign = 0;
    };
    const auto visit = [&](LobbyServer& server, bool acts) {
        KavraClient& ann = Join("Ann");
        const Text bea = Join("Bea").CharacterModule->GetRoleId();
        const auto task = MakeRef<ArrayList<std::int32_t>>();
        task->Add(5101);
        Day day;
        server.WithPlayers([&](Gate::Server::Players& players) {
            Gate::Server::Player& player = *players.Find(ann.CharacterModule->GetRoleId());
            if (acts) Gate::Server::Flags::Set(player, "dTest", 1);
            if (acts) Gate::Server::Bags::Give(player, {4, 1}, Data::ItemSourceEnum::GM);
            if (acts)
                players.Lobby().On<Gate::Server::OrderPaid>()(
                    player, Gate::Server::OrderPaid{*players.Lobby().Tables().GetRecharge("2001")});
            day.Flag = Gate::Server::Flags::Get(player, "dTest");
            day.Letters = player.Get<Gate::Server::MailBox>().Mails->Count();
        });
        if (acts) EXPECT_NE(Result(ann.GachaModule->GachaponOnce(1)), nullptr);
        day.Eggs = Result(ann.GachaModule->GetGachaInfo(1))->LeftGachaCount;
        day.Likes = Result(ann.CharacterModule->DoLikeReq(bea));
        day.Sign = Result(ann.ActivityModule->C2S_ClaimActivityTask(101, task));
        return day;
    };
    const auto serverAt = [&](const DateTime& moment) {
        LobbyServer::Settings settings = Settings(file);
        settings.Lobby.StandsAt = moment;
        auto server = std::make_unique<LobbyServer>(settings);
        GoTo(*server);
        return server;
    };
    Day ahead;
    {
        const auto server = serverAt(today + TimeSpan::FromDays(300));
        ahead = visit(*server, true);
        EXPECT_EQ(ahead.Likes, 200);
        EXPECT_EQ(ahead.Sign, 200);
        EXPECT_EQ(ahead.Eggs, 1);
        GoTo(server_);
    }
    testing::internal::CaptureStdout();
    const auto server = serverAt(today);
    EXPECT_NE(testing::internal::GetCapturedStdout().find("It goes on from this machine's date, 2024-05-15."),
              std::string::npos);
    const Day again = visit(*server, false);
    EXPECT_EQ(again.Likes, 500) << "this day does not begin anew";
    EXPECT_EQ(again.Sign, KavraResponse::CODE_ERROR_HaveClaim);
    EXPECT_EQ(again.Eggs, 1);
    EXPECT_EQ(again.Flag, 1);
    EXPECT_EQ(again.Letters, ahead.Letters);
    server->Advance(TimeSpan::FromDays(1));
    const Day next = visit(*server, false);
    EXPECT_EQ(next.Likes, 200) << "the next one does";
    EXPECT_EQ(next.Eggs, 0);
    EXPECT_EQ(next.Flag, 0);
    EXPECT_EQ(next.Sign, KavraResponse::CODE_ERROR_HaveClaim) << "the week of the role goes on";
    const auto buyCard = [&] { return Result(Join("Ann").StoreModule->RequestBuyDiamond("2001", 1)).Code(); };
    EXPECT_EQ(buyCard(), KavraResponse::MonthCardAlreadyBuy);
    server->Advance(TimeSpan::FromDays(31));
    EXPECT_EQ(buyCard(), 200) << "it has not lasted until 2025";
    GoTo(server_);
}

using ReturnThreads = LobbyFixture;

TEST_F(ReturnThreads, WhoComesBackSeesWhatOthersHaveChanged) {
    using Gate::Server::Player;
    KavraClient& ann = Join("ann");
    KavraClient& bea = Join("bea");
    Result(ann.FriendModule->AddFriend(bea.CharacterModule->GetRoleId()));
    const auto applications = Result(bea.FriendModule->GetApplyList());
    ASSERT_EQ(Result(bea.FriendModule->AcceptApply(ArrayOf(applications->AsSpan()))), 200);
    WithPlayer(ann,
               [](Gate::Server::Player& player) { Gate::Server::Clubs::Found(player, MakeRef<ClubData>()); });
    WithPlayer(bea, [](Player& player) {
        Gate::Server::Clubs::Join(player, *Gate::Server::Clubs::All(player.Lobby())[0]);
    });
    const auto hasMail = [&] {
        const auto row = Tables()->GetRedPointByTypeAndTag(Modules::RedPointModule::Condition, "Email");
        return bea.RedPointModule->IsExistRedPoint(row->Id);
    };
    Result(bea.MailModule->QueryMails(0));
    ASSERT_TRUE(Result(bea.MailModule->ReadAllMail()));
    Until([&] { return bea.ClubModule->ClubData != nullptr && !hasMail(); });

    bea.GameSession().Disconnect();
    Until([&] {
        bool isGone = false;
        WithPlayer(bea, [&](Player& player) { isGone = !player.IsInGame(); });
        return isGone;
    });
    ASSERT_EQ(Result(ann.FriendModule->DelFriend(bea.CharacterModule->GetRoleId(), "")), 200);
    WithPlayer(bea, [](Player& player) {
        Gate::Server::Clubs::Leave(player);
        Gate::Server::Mails::Send(player, 7);
    });
    Enter(bea, "bea");
    EXPECT_EQ(bea.FriendModule->friendList->Count(), 0);
    EXPECT_EQ(bea.ClubModule->ClubData, nullptr);
    Until(hasMail);
}

TEST_F(ReturnThreads, WhoWritesWithoutPauseIsReadSlowly) {
    KavraClient& ann = Join("ann");
    KavraClient& bea = Join("bea");
    int heard = 0;
    bea.GameSession().Listen<LCChatNoticeNtf>([&](const Ref<LCChatNoticeNtf>&) { ++heard; });
    const auto begun = std::chrono::steady_clock::now();
    constexpr int lines = 3'000;
    for (int i = 0; i < lines; ++i) {
        const auto line = MakeRef<CLChatNoticeReq>();
        line->notice = "Hop!";
        ann.GameSession().Notify(line);
    }
    Until([&] { return heard >= 105; });
    // A client may send a hundred requests at once, and five a second.
    const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begun;
    EXPECT_LE(heard, 102 + 5 * time.count());
    EXPECT_TRUE(Result(bea.CharacterModule->ChangeSignRequest("Hop!")));
}

}  // namespace
}  // namespace Kavra::Client
