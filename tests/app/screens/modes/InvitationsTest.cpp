#include "app/battle/session/MatchManager.h"
#include "app/headless/Other.h"
#include "app/ui/InvitePopArgs.h"
#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/InviteModule.h"
#include "gate/server/Clubs.h"
#include "gate/server/Friends.h"
#include "gate/server/GameTeams.h"
#include "gate/server/MatchWait.schema.h"
#include "gate/server/Matches.h"
#include "tables/sheets/KnownNumbers.h"
#include "tests/app/game/Evening.h"

namespace Quen {
namespace {

namespace Clubs = Gate::Server::Clubs;
namespace Teams = Kavra::Data::Teams;
using Gate::Server::GameTeams;
using Gate::Server::Player;
using Gate::Server::Matches::TeamOf;
using Kavra::Client::EventConstants;
using Kavra::Data::Info::CLInviteNty;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::GameTeam;
using Kavra::Data::Info::GameTeamState;
using Kavra::Data::Info::PlayerNumMode;
using Kavra::Data::Info::PlayerState;
using Varnis::MakeRef;
using Varnis::Ref;

// Others invite Bob.
class InvitationsTest : public Evening {
protected:
    InvitationsTest() {
        LogIn("Bob");
        // Opens all modes, until the server tells Bob's real level.
        GameGlobal::CharacterModule()->RoleInfo->exp = 10'000'000;
    }

    template <class F>
    void With(const std::string& name, F action) {
        home.Server().WithPlayers([&](Gate::Server::Players& players) {
            for (Player* const player : players.All())
                if (player->Role->name == name) action(*player);
        });
    }

    // An invitation from a room that the player with this name has opened.
    Ref<CLInviteNty> RoomOf(const std::string& name, GameMode mode = GameMode::RANK) {
        home.GiveRole(name);
        const auto invitation = MakeRef<CLInviteNty>();
        With(name, [&](Player& player) {
            const auto team = MakeRef<GameTeam>();
            team->Type = team->GameTeamTemplateId = invitation->GameTeamType =
                invitation->GameTeamTemplateId = mode == GameMode::CURLING ? Teams::kCurling : Teams::kRace;
            team->MinCount = 1;
            team->MaxCount = 4;
            team->GameMode = invitation->GameMode = mode;
            team->PlayerNumMode = PlayerNumMode::MULTIPLE;
            player.Lobby().Get<GameTeams>().Open(team, player);
            invitation->TeamId = team->Teamid;
            invitation->PlayerName = player.Role->name;
        });
        return invitation;
    }
    void Send(const Ref<CLInviteNty>& invitation) {
        auto& last = GameGlobal::Client()->InviteModule->InviteInfo;
        last = nullptr;
        home.Server().Push(invitation);
        Until([&] { return last != nullptr; });
    }
    // Waits while the other one plays, too.
    template <class Condition>
    void UntilWith(Other& other, Condition condition) {
        Until([&] {
            other.Update();
            return condition();
        });
    }
    void Enter(Other& other) {
        const auto entered = other.Enter();
        UntilWith(other, [&] { return entered.IsCompleted(); });
    }
    void Seconds(double seconds) {
        const double end = application.Loop().GameSeconds() + seconds;
        Until([&] { return application.Loop().GameSeconds() >= end; });
    }
    static std::int64_t Notices() {
        return std::ranges::count_if(UIManager::Instance().OpenWindows(),
                                     [](const auto& wnd) { return wnd->Info->Tag == UITag::InvitePop; });
    }
    static Varnis::Text RoomNumber() {
        const auto team = GameGlobal::Client()->GameTeamModule->GameTeam();
        return team ? team->Teamid : Varnis::Text();
    }
};

TEST_F(InvitationsTest, EachLeadsToWhoSentIt) {
    const auto ann = RoomOf("Ann");
    for (int i = 0; i < 10; ++i) Send(ann);
    EXPECT_EQ(Notices(), 1);
    Send(RoomOf("Cyd"));
    EXPECT_EQ(Notices(), 2);
    Tap("cancelBtn");
    TapTo("acceptBtn", UITag::OrganizeRoom);
    Until([&] { return RoomNumber() == ann->TeamId; });
    EXPECT_EQ(GameGlobal::GameDataModule()->GameMode, GameMode::RANK);
}

TEST_F(InvitationsTest, StayAwayForAWhileAfterANo) {
    Send(RoomOf("Ann"));
    Tap("cancelBtn");
    EXPECT_TRUE(ShowsTip("No invitations from Ann for five minutes."));
    Send(RoomOf("Ann"));
    EXPECT_EQ(Notices(), 0) << "from another room";
    Send(RoomOf("Cyd"));
    EXPECT_EQ(Notices(), 1) << "from somebody else";
    Tap("cancelBtn");
    application.Loop().Step(std::chrono::minutes(5));
    Send(RoomOf("Ann"));
    EXPECT_EQ(Notices(), 1);
}

// Who leaves a room makes the others move up.
TEST_F(InvitationsTest, ARoomSendsAwayWhomeverOneSaw) {
    for (const char* const button : {"btn_battle", "RestBtn"}) Tap(button);
    TapTo("GroupBtn", UITag::OrganizeRoom);
    Until([] { return !RoomNumber().IsNullOrEmpty(); });
    for (const char* const name : {"Cyd", "Dan"}) {
        home.GiveRole(name);
        With(name, [&](Player& player) {
            auto& teams = player.Lobby().Get<GameTeams>();
            const auto team = teams.Find(RoomNumber());
            teams.Join(team, player);
            teams.Push(team);
        });
    }
    const auto shows = [&](const std::string& row, const std::string& name) {
        const std::string cell = "teamMemberList/" + row;
        return CanTap(cell + "/kickBtn") && player->Find(cell + "/playerNameTxt")->Text() == name;
    };
    Until([&] { return shows("1", "Cyd") && shows("2", "Dan"); });
    const auto button = player->Find("teamMemberList/1/kickBtn");
    const Kui::Vector2 pixel = button->ToScreen(button->Size() / 2);
    player->Pause();
    player->Touch(Window::FingerPhase::Began, pixel);
    With("Cyd", [](Player& cyd) { cyd.Lobby().Get<GameTeams>().Leave(cyd.Id()); });
    Until([&] { return shows("1", "Dan"); });
    player->Touch(Window::FingerPhase::Ended, pixel);
    UntilAllIsAnswered();
    With("Dan", [](Player& dan) { EXPECT_TRUE(TeamOf(dan)); });
}

TEST_F(InvitationsTest, LeadToATeamWhoseClockGoesWhenNobodyStarts) {
    const auto ann = RoomOf("Ann");
    Send(ann);
    TapTo("acceptBtn", UITag::OrganizeRoom);
    Tap("prepareBtn");
    for (const char* const name : {"Cyd", "Dan"}) {
        home.GiveRole(name);
        With(name, [&](Player& player) {
            auto& teams = player.Lobby().Get<GameTeams>();
            const auto team = teams.Find(ann->TeamId);
            teams.Join(team, player);
            team->SetPrepare(player.Id(), true);
            teams.Push(team);
        });
    }
    const auto hasClock = [] {
        const auto room = UIManager::Instance().GetUI(UITag::OrganizeRoom);
        return room->View()->Controller("showTime")->Selected() == 1;
    };
    Until(hasClock);
    Seconds(15);
    EXPECT_TRUE(hasClock());
    Seconds(6);
    EXPECT_FALSE(hasClock());
    EXPECT_TRUE(IsOnTop(UITag::OrganizeRoom));
}

TEST_F(InvitationsTest, GoAloneWhenNobodyAnswers) {
    UIManager::Instance().OpenUI(UITag::RaceMode);
    Send(RoomOf("Ann"));
    Seconds(5);
    Send(RoomOf("Cyd"));
    UIManager::Instance().OpenUI(UITag::Setting);
    Seconds(13);
    EXPECT_EQ(Notices(), 2);
    Seconds(2);
    EXPECT_EQ(Notices(), 1);
    EXPECT_TRUE(IsOnTop(UITag::Setting));
    // The invitation does not begin anew when the window above it has closed.
    UIManager::Instance().CloseUI(UITag::Setting);
    Seconds(5);
    EXPECT_EQ(Notices(), 0);
    EXPECT_TRUE(IsOnTop(UITag::RaceMode));
}

TEST_F(InvitationsTest, CoverNoRaceButItsResults) {
    const auto ann = RoomOf("Ann");
    Send(ann);
    EXPECT_EQ(Notices(), 1);
    GameGlobal::GameDataModule()->GameMode = GameMode::TIMING;
    MatchManager::Instance().StartSingleGame(1003, nullptr, MatchState::TimeSingle);
    Frame();
    EXPECT_EQ(Notices(), 0);
    Send(ann);
    EXPECT_EQ(Notices(), 0);
    GameGlobal::Fire(EventConstants::OnPlayerActiveExit);
    UIManager::Instance().OpenUI(UITag::GameChampion);
    Send(ann);
    TapTo("acceptBtn", UITag::OrganizeRoom);
    Until([&] { return RoomNumber() == ann->TeamId; });
}

TEST_F(InvitationsTest, MakeSenseOrStayAway) {
    const auto ann = RoomOf("Ann");
    const auto changed = [&](auto change) {
        const auto copy = MakeRef<CLInviteNty>(*ann);
        change(*copy);
        return copy;
    };
    Send(changed([](CLInviteNty& one) { one.GameMode = static_cast<GameMode>(99); }));
    Send(changed([](CLInviteNty& one) { one.GameMode = GameMode::STORY; }));
    Send(changed([](CLInviteNty& one) { one.GameTeamTemplateId = 99; }));
    EXPECT_EQ(Notices(), 0);
    Send(changed([](CLInviteNty& one) { one.PlayerName = "[b]Ann[/b]\n" + std::string(10'000, 'x'); }));
    const std::string text = player->Find("Info0Txt")->Text();
    EXPECT_EQ(text.find("[b]Ann[/b] xxx"), 0);
    EXPECT_LT(text.size(), 100);
}

TEST_F(InvitationsTest, SayWhatOneIsInvitedTo) {
    constexpr std::int32_t kCurling = 2, kClubRace = 3, kClubCurling = 4;
    const auto ann = RoomOf("Ann");
    const std::tuple<std::int32_t, GameMode, const char*> kinds[] = {
        {1, GameMode::REST, "a casual race, as a team"},
        {1, GameMode::RANK, "a ranked race, as a team"},
        {kCurling, GameMode::CURLING, "a match on the ice"},
        {kClubRace, GameMode::CLUB, "a race for your club"},
        {kClubCurling, GameMode::CLUBCURLING, "a match on the ice, for your club"},
    };
    for (const auto& [team, mode, words] : kinds) {
        const auto invitation = MakeRef<CLInviteNty>(*ann);
        invitation->GameTeamTemplateId = invitation->GameTeamType = team;
        invitation->GameMode = mode;
        invitation->PlayerName = words;  // somebody else each time
        Send(invitation);
        EXPECT_EQ(player->Find("Info1Txt")->Text(), words);
        Tap("cancelBtn");
    }
}

// Bob is cut off after he has said that he is ready.
TEST_F(InvitationsTest, LeadToARoomInWhichOneIsAgainAfterALostConnection) {
    const auto ann = RoomOf("Ann");
    Send(ann);
    TapTo("acceptBtn", UITag::OrganizeRoom);
    Tap("prepareBtn");
    const auto isReady = [&] {
        bool isReady = false;
        With("Bob", [&](Player& bob) { isReady = TeamOf(bob) && TeamOf(bob)->IsAllReady(); });
        return isReady;
    };
    Until(isReady);
    home.Server().Cut("Bob");
    ComeBack();
    EXPECT_TRUE(IsOnTop(UITag::OrganizeRoom));
    EXPECT_EQ(RoomNumber(), ann->TeamId);
    EXPECT_TRUE(isReady());
    Tap("prepareCancelBtn");

    // A player who stays away for long is no longer in the room.
    home.Server().Change([](auto& rules) { rules.RefusesConnections = true; });
    home.Server().Cut("Bob");
    Until([&] {
        bool isGone = false;
        With("Bob", [&](const Player& bob) { isGone = !bob.IsInGame(); });
        return isGone;
    });
    home.Server().Advance(Varnis::TimeSpan::FromMinutes(1));
    home.Server().Change([](auto& rules) { rules.RefusesConnections = false; });
    ComeBack();
    Until([] { return !IsOpen(UITag::OrganizeRoom); });
    EXPECT_TRUE(RoomNumber().IsNullOrEmpty());
    EXPECT_TRUE(ShowsTip(Lang("match_place_lost")));
    EXPECT_FALSE(ShowsTip(Lang("room_sent_away")));
}

// Only the leader can end a search. Bob's line was dead as she did, but the lobby had not noticed.
TEST_F(InvitationsTest, LeadToASearchThatAlsoEndsForWhoWasCutOff) {
    Other ann(home, "Ann");
    Enter(ann);
    // On the ice, one searches in the room.
    const auto isSearching = [] {
        const auto room = UIManager::Instance().GetUI(UITag::OrganizeRoom);
        return IsOnTop(UITag::Match) || (room && room->View()->Controller("showToptime")->Selected() == 1);
    };
    for (const GameMode mode : {GameMode::RANK, GameMode::CURLING}) {
        Send(RoomOf("Ann", mode));
        TapTo("acceptBtn", UITag::OrganizeRoom);
        Tap("prepareBtn");
        UntilAllIsAnswered();
        static_cast<void>(ann.Game->GameTeamModule->StartGameTeamMatch());
        UntilWith(ann, isSearching);
        home.Server().Change([](auto& rules) { rules.RefusesConnections = true; });
        home.Server().Cut("Bob");
        const auto left = ann.Game->GameMatchModule->LeaveMatch();
        UntilWith(ann, [&] { return left.IsCompleted(); });
        With("Bob", [](Player& bob) { bob.Get<Gate::Server::MatchWait>().IsWaiting = false; });
        home.Server().Change([](auto& rules) { rules.RefusesConnections = false; });
        ComeBack();
        Until([&] { return IsOnTop(UITag::OrganizeRoom) && !isSearching(); });
    }
}

TEST_F(InvitationsTest, LeadToARoomFromWhichTheLeaderCanSendHimAway) {
    Other ann(home, "Ann");
    Enter(ann);
    const auto room = RoomOf("Ann");
    for (const bool isSentAway : {false, true}) {
        Send(room);
        TapTo("acceptBtn", UITag::OrganizeRoom);
        Until([&] { return RoomNumber() == room->TeamId; });
        if (isSentAway)
            static_cast<void>(
                ann.Game->GameTeamModule->LeaveGameTeam(GameGlobal::CharacterModule()->GetRoleId()));
        else
            Tap("backBtn");
        UntilWith(ann, [] { return RoomNumber().IsNullOrEmpty(); });
        EXPECT_FALSE(IsOpen(UITag::OrganizeRoom));
        EXPECT_EQ(ShowsTip("You were sent out of the room."), isSentAway);
    }
}

// A search closes the chat, but what Bob has begun to write is still there afterwards.
TEST_F(InvitationsTest, LeadToARoomInWhichOneCanTalk) {
    Other ann(home, "Ann");
    Enter(ann);
    const auto reads = [&](const char* words) {
        UntilWith(ann, [&] { return player->Find("chatBar/chatContent/content")->Text() == words; });
    };
    UntilWith(ann, [&] { return ann.IsThere; });
    Send(RoomOf("Ann"));
    TapTo("acceptBtn", UITag::OrganizeRoom);
    Tap("prepareBtn");
    UntilAllIsAnswered();
    ann.Say("Ready?");
    reads("Ann: Ready?");
    TapTo("chatBar/btn_chat", UITag::Chat);
    Tap("chat_text");
    player->Type("Yes");
    static_cast<void>(ann.Game->GameTeamModule->StartGameTeamMatch());
    UntilWith(ann, [] { return IsOnTop(UITag::Match); });
    static_cast<void>(ann.Game->GameMatchModule->LeaveMatch());
    UntilWith(ann, [] { return IsOnTop(UITag::OrganizeRoom); });
    TapTo("chatBar/btn_chat", UITag::Chat);
    Tap("btn_send_chat");
    TapTo("btn_close", UITag::OrganizeRoom);
    reads("Bob: Yes");
}

TEST_F(InvitationsTest, ShowWhoIsInvitedUntilSheComesOrTheTimeIsOver) {
    Other ann(home, "Ann");
    Enter(ann);
    With("Bob", [&](Player& bob) {
        for (Player* const other : bob.Lobby().Players.All())
            if (other != &bob) Gate::Server::Friends::Befriend(bob, *other);
    });
    for (const char* const button : {"btn_battle", "RestBtn", "GroupBtn", "inviteBtn"}) Tap(button);
    const std::string row = "playerList/0", invite = row + "/inviteBtn";
    const auto isInvited = [&] {
        return player->Find(row).As<Kui::Component>()->Controller("isInvited")->Selected() == 1;
    };
    for (const bool comes : {false, true}) {
        Tap(invite);
        Until(isInvited);
        EXPECT_FALSE(CanTap(invite));
        if (comes)
            With("Ann", [&](Player& guest) {
                auto& teams = guest.Lobby().Get<GameTeams>();
                teams.Join(teams.Find(RoomNumber()), guest);
            });
        else
            Seconds(19);
        EXPECT_TRUE(comes || isInvited());
        Until([&] { return !isInvited(); });
        home.Server().Advance(Varnis::TimeSpan::FromSeconds(20));  // the lobby counts them, too
    }
    EXPECT_FALSE(CanTap(invite)) << "she is here";
}

// Bob is in his club's room, and its members are those whom he may invite. Then he is put out of the club.
TEST_F(InvitationsTest, GoToTheClubFromItsRoomWhichOnlyMembersStayIn) {
    home.GiveRole("Ann");
    With("Bob", [](Player& bob) {
        bob.Role->exp = 10'000'000;
        const auto data = MakeRef<Clubs::ClubData>();
        data->Name = "Toads";
        Clubs::Found(bob, data);
    });
    With("Ann", [](Player& ann) { Clubs::Join(ann, *Clubs::All(ann.Lobby())[0]); });
    for (const char* const button : {"btn_club", "clubMatchBtn"}) Tap(button);
    Until([&] { return !player->Find("ClubMatch/GameCountTxt")->Text().empty(); });
    for (const char* const button : {"startmatchBtn", "inviteBtn"}) Tap(button);
    Until([] { return Shows("Ann", *UIManager::Instance().GetUI(UITag::InvitePop)->View()); });
    Tap("bg/closeDialogBtn");
    With("Bob", Clubs::Leave);
    Until([] { return IsOnTop(UITag::Club) && RoomNumber().IsNullOrEmpty(); });
    const auto window = UIManager::Instance().GetUI(UITag::Club)->View();
    Until([&] { return window->Controller("page_controller")->SelectedPage() == "list"; });
}

struct Obstacle {
    const char* Name;
    void (*Close)(Player& leader);
    const char* Reason = "You could not join the room. Try again?";
};

class ClosedRoomTest : public InvitationsTest, public testing::WithParamInterface<Obstacle> {};

// Bob must not stay in his own team, which would draw him into its next match.
TEST_P(ClosedRoomTest, LeavesWhoAcceptsInTheLobbyWithoutATeam) {
    RoomOf("Bob");
    Until([] { return !RoomNumber().IsNullOrEmpty(); });
    Send(RoomOf("Ann"));
    With("Ann", GetParam().Close);
    Tap("acceptBtn");
    Until([] { return ShowsTip(GetParam().Reason); });
    Until([&] { return IsOnTop(UITag::HUD) && RoomNumber().IsNullOrEmpty(); });
    With("Bob",
         [](const Player& player) { EXPECT_EQ(Gate::Server::Matches::StateOf(player), PlayerState::Empty); });
}

INSTANTIATE_TEST_SUITE_P(
    Invitations, ClosedRoomTest,
    testing::Values(
        Obstacle{"Full", [](Player& leader) { TeamOf(leader)->MaxCount = 1; }},
        Obstacle{"Started", [](Player& leader) { TeamOf(leader)->GameTeamState = GameTeamState::MATCH; }},
        Obstacle{"Gone", [](Player& leader) { leader.Lobby().Get<GameTeams>().Leave(leader.Id()); }},
        Obstacle{"SentAwayTwice",
                 [](Player& leader) {
                     for (const Player* const player : leader.Lobby().Players.All())
                         for (int i = 0; i < 2; ++i) TeamOf(leader)->SentAway.insert(player->Id());
                 },
                 "You were sent away from this room twice."}),
    [](const auto& info) { return info.param.Name; });

}  // namespace
}  // namespace Quen
